#include "Product/Context/PresetLibrary.h"

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Presets/FileSystemHierarchyDriver.h"
#include "Presets/Preset/KVCParamDelegates.h"
#include "Presets/Preset/PresetManagerDelegate.h"
#include "Presets/Preset/Serializer.h"
#include "Product/Context/DSPKeyPaths.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/SpecialFolders.h"

namespace OrvelReverb {

namespace {

constexpr char extension[] = "preset";

FilePath GetProductPresetsFolder(const FilePath& folder) {
    return FilePath::Append(folder, "Quellmark/Halvern/Presets");
}

FilePath GetFactoryPresetsFolder(const Util::ConfigFile& settings) {
    const String installPath = settings.GetString("InstallPath", "");
    return installPath.IsEmpty() ? GetProductPresetsFolder(Util::GetSharedApplicationSupportFolder())
                                 : FilePath::Append(FilePath::AsFolderPath(installPath), "Presets");
}

FilePath GetUserPresetsFolder() {
    const FilePath documents = Util::GetUserDocumentsFolder();
    return GetProductPresetsFolder(documents.IsNull() ? Util::GetUserApplicationSupportFolder() : documents);
}

std::shared_ptr<PresetLibrary::Router> MakeRouter(const Util::ConfigFile& settings) {
    using Router = PresetLibrary::Router;
    const FilePath userFolder = GetUserPresetsFolder();
    return std::make_shared<Router>(
        Router::SubHierarchies{
            {"User Presets",
             {.driver = Scrivane::MakeFileSystemHierarchyDriver(userFolder, extension), .writable = true}}},
        Router::FileHierarchyWithMetadata{
            .driver = Scrivane::MakeFileSystemHierarchyDriver(GetFactoryPresetsFolder(settings), extension),
            .writable = false,
            .saveInfo = Scrivane::FileSaveInfo{userFolder, extension}});
}

Scrivane::Preset::ParamDelegateMap MakeParamDelegates(Controller::KeyValueCoding& values) {
    return Scrivane::Preset::MakeKVCParamDelegates(values, GetPresetKeyPaths(values)).value();
}

// What was learned from the sound before has no place in another preset.
void ForgetLearnedBands(Controller::KeyValueCoding& values) {
    if (auto* enabled = values.GetBoolParam(GetDSPKeyPath("PostEqualizer", "LearnedBandsEnabled")))
        enabled->Set(false);
    if (auto* state = values.GetEnumParam(GetDSPKeyPath("PostEqualizer", "LearnState")))
        state->Set(0);
}

} // namespace

PresetLibrary::PresetLibrary(Controller::KeyValueCodingMap& values, const Util::ConfigFile& settings)
    : presets(MakeParamDelegates(values)),
      files(Scrivane::Preset::MakeSerializer(), MakeRouter(settings),
            std::make_shared<Scrivane::Preset::PresetManagerDelegate<Router::Error>>(presets)) {
    values["loadedPreset"] = Controller::MakeKVCAny(&files.GetKeyValueCoding());
    presets.GetDidApplySignal().Connect(tracker, [&values] { ForgetLearnedBands(values); });
}

std::optional<PresetLibrary::LeafPath> PresetLibrary::GetCurrentPreset() {
    const auto state = presets.GetState().GetValue();
    return state.GetPath() ? std::optional(*state.GetPath()) : std::nullopt;
}

void PresetLibrary::RestoreCurrentPreset(const std::optional<LeafPath>& path) {
    const auto preset = path ? files.ReadFile(*path) : std::nullopt;
    presets.RestorePresetState(preset ? path : std::nullopt, preset.value_or(Util::TypedDictionary()));
}

} // namespace OrvelReverb
