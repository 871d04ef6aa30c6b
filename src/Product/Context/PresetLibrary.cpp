/*
 * Connects a preset manager, which reads and sets the parameters, with a file manager that finds
 * presets in a writable user folder and a read-only factory folder. The constructor builds the
 * parameter delegates first, hands the manager to the file side, and then hooks into the manager's
 * signals: values are synchronised before a read or an apply, and learned bands are dropped after
 * an apply. A saved state keeps only the current preset's path, from which the preset is read
 * again on restoring.
 */
#include "Product/Context/PresetLibrary.h"

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "DSP/Element/Element.h"
#include "DSP/Set/DSPSetBase.h"
#include "Presets/FileSystemHierarchyDriver.h"
#include "Presets/Preset/KVCParamDelegates.h"
#include "Presets/Preset/PresetManagerDelegate.h"
#include "Presets/Preset/Serializer.h"
#include "Product/Context/DSPKeyPaths.h"
#include "Product/Context/EndLearning.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/SpecialFolders.h"

namespace OrvelReverb {

namespace {

constexpr char extension[] = "preset";
constexpr char productPresets[] = "Quellmark/Halvern/Presets";

FilePath GetFactoryPresetsFolder(const Util::ConfigFile& settings) {
    // A configured path wins: "/A" leads to the "Presets" folder inside "/A". Only an empty
    // setting starts the search for an installed folder.
    const String installPath = settings.GetString("InstallPath", "");
    return installPath.IsEmpty() ? Util::FindInstalledFolder(productPresets)
                                 : FilePath::Append(FilePath::AsFolderPath(installPath), "Presets");
}

FilePath GetUserPresetsFolder() {
    const FilePath folder = Util::FindDocumentsSubfolder(productPresets);
    // Without a documents folder, the same subpath is used below the application support folder.
    return folder.IsNull() ? FilePath::Append(Util::GetUserApplicationSupportFolder(), productPresets)
                           : folder;
}

std::shared_ptr<PresetLibrary::Router> MakeRouter(const Util::ConfigFile& settings) {
    using Router = PresetLibrary::Router;
    // Looked up once, because both hierarchies need the same folder: the user's own as its root,
    // and the factory's, which isn't writable, as the place named in its save information.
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

// What was learned from the former sound doesn't suit another preset.
void ForgetLearnedBands(Controller::KeyValueCoding& values, const DSP::DSPSetBase& elements) {
    constexpr const char* equalizer = "PostEqualizer";
    // The parameters and the element are dereferenced without a check, so they must exist under
    // these names before a preset is applied.
    values.GetBoolParam(GetDSPKeyPath(equalizer, "LearnedBandsEnabled"))->Set(false);
    EndLearning(*values.GetEnumParam(GetDSPKeyPath(equalizer, "LearnState")),
                *elements.GetElement(equalizer));
}

} // namespace

PresetLibrary::PresetLibrary(Controller::KeyValueCodingMap& values, DSP::DSPSetBase& elements,
                             const Util::ConfigFile& settings)
    : presets(MakeParamDelegates(values)),
      files(Scrivane::Preset::MakeSerializer(), MakeRouter(settings),
            std::make_shared<Scrivane::Preset::PresetManagerDelegate<Router::Error>>(presets)) {
    values["loadedPreset"] = Controller::MakeKVCAny(&files.GetKeyValueCoding());
    // Fetches the latest automation, too: the next idle pass would come too late.
    for (auto* signal : {&presets.GetWillReadSignal(), &presets.GetWillApplySignal()})
        signal->Connect(tracker, [&elements] { elements.SyncParamsFromDSP(); });
    // Connected to the signal after applying, so that the reset comes on top of the preset's
    // values and isn't overwritten by them.
    presets.GetDidApplySignal().Connect(tracker,
                                        [&values, &elements] { ForgetLearnedBands(values, elements); });
}

std::optional<PresetLibrary::LeafPath> PresetLibrary::GetCurrentPreset() {
    // The local copy keeps the state alive while its path, which is reached through a pointer, is
    // copied into the result.
    const auto state = presets.GetState().GetValue();
    return state.GetPath() ? std::optional(*state.GetPath()) : std::nullopt;
}

void PresetLibrary::RestoreCurrentPreset(const std::optional<LeafPath>& path) {
    // A path whose file can't be read is treated like no path at all: the manager then gets
    // neither path nor values, so a vanished file isn't shown as the current preset.
    const auto preset = path ? files.ReadFile(*path) : std::nullopt;
    presets.RestorePresetState(preset ? path : std::nullopt, preset.value_or(Util::TypedDictionary()));
}

} // namespace OrvelReverb
