#include "Product/Context/PresetLibrary.h"

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "DSP/Element/Element.h"
#include "DSP/Element/Params/ElementDispatcherParamEnum.h"
#include "Product/Context/DSPKeyPaths.h"
#include "Product/DSP/Transform.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "support/FullDisk.h"
#include "support/ReadOnlyFolder.h"
#include "support/RecordingElementHost.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace OrvelReverb {

namespace {

using Scrivane::LoadedFileState;
namespace Actions = Scrivane::LoadedFileActions;

class PresetLibraryTest : public testing::Test {
protected:
    PresetLibraryTest() {
        values.Add("dsp", &transform.GetDSPSet());
        settings.SetString("InstallPath", String(install.GetPath()));
        library.emplace(values, settings);
    }

    ~PresetLibraryTest() override {
        std::filesystem::remove_all(std::getenv("HOME") + std::string("/Documents"));
    }

    template <typename Action, typename... Args>
    typename Action::result_type Call(const char* key, const Args&... args) {
        return (*std::any_cast<Action*>(values.ValueForKeyPath(std::string("loadedPreset.") + key)))(args...);
    }

    void Save(const VyxBase::Hierarchy::LeafPath& path) {
        Call<Actions::SaveDataAsFile>("saveDataAsFile", path);
    }

    void Load(const VyxBase::Hierarchy::LeafPath& path) { Call<Actions::LoadFile>("loadFile", path); }

    LoadedFileState GetState() {
        return Controller::GetKVCObject<Controller::ValueReporter<LoadedFileState>>(
                   values.ValueForKeyPath("loadedPreset.fileState"))
            ->GetValue();
    }

    VyxBase::Hierarchy::EntryList List(const Actions::DirectoryPath& directory) {
        const auto hierarchy = values.ValueForKeyPath("loadedPreset.hierarchyProvider");
        return std::any_cast<VyxBase::Hierarchy::Provider*>(hierarchy)->GetEntries(directory).value();
    }

    const std::filesystem::path userFolder =
        std::getenv("HOME") + std::string("/Documents/Quellmark/Halvern/Presets");
    const VyxBase::Hierarchy::LeafPath own{{"User Presets"}, "Own"};
    const TemporaryFolder install;
    TestSupport::RecordingElementHost host;
    Transform transform{&host, DSP::ChannelConfig::Stereo, 48000};
    Controller::KeyValueCodingMap values;
    Util::ConfigFile settings{"com.quellmark.test"};
    std::optional<PresetLibrary> library;
};

TEST_F(PresetLibraryTest, SavesAndLoadsTheWholeSound) {
    auto& size = *values.GetFloatParam("dsp.Reverb.ReverbTailOneReverbSize");
    auto& type = *values.GetEnumParam("dsp.Reverb.ReverbTailOneReverbType");
    auto& mix = *values.GetFloatParam("dsp.OutputElement.DryWetMix");
    size.Set(12);
    type.Set(2);
    mix.Set(70);
    EXPECT_EQ(GetState(), LoadedFileState::CustomData());
    Save({{}, "Factory"}); // not there
    EXPECT_EQ(GetState(), LoadedFileState::CustomData());
    Save(own);
    EXPECT_EQ(GetState(), LoadedFileState::Loaded{own});

    size.Set(5);
    type.Set(0);
    mix.Set(30);
    transform.GetDSPSet().SyncParamsFromDSP();
    EXPECT_EQ(GetState(), LoadedFileState::Modified{own});
    host.processingActive = true; // the values are on their way until the next block
    Load(own);
    transform.GetDSPSet().SyncParamsFromDSP();
    EXPECT_EQ(GetState(), LoadedFileState::Loaded{own});
    std::vector<float> samples(256);
    float* const channels[] = {samples.data(), samples.data() + 128};
    transform.Process(128, channels);
    transform.GetDSPSet().SyncParamsFromDSP();
    EXPECT_EQ(GetState(), LoadedFileState::Loaded{own});
    EXPECT_EQ(size.GetValue(), 12);
    EXPECT_EQ(type.GetValue(), 2u);
    EXPECT_EQ(mix.GetValue(), 30); // belongs to the track, not to the sound
}

TEST_F(PresetLibraryTest, ForgetsWhatWasLearnedBefore) {
    Save(own);
    for (const char* equalizer : {"PreEqualizer", "PostEqualizer"}) {
        values.GetBoolParam(GetDSPKeyPath(equalizer, "LearnedBandsEnabled"))->Set(true);
        values.GetEnumParam(GetDSPKeyPath(equalizer, "LearnState"))->Set(3);
    }
    Load(own);
    EXPECT_FALSE(values.GetBoolParam("dsp.PostEqualizer.LearnedBandsEnabled")->GetValue());
    EXPECT_EQ(values.GetEnumParam("dsp.PostEqualizer.LearnState")->GetValue(), 0u);
    EXPECT_TRUE(values.GetBoolParam("dsp.PreEqualizer.LearnedBandsEnabled")->GetValue());
    EXPECT_EQ(values.GetEnumParam("dsp.PreEqualizer.LearnState")->GetValue(), 3u);
}

TEST_F(PresetLibraryTest, ShowsBothFolders) {
    using VyxBase::Hierarchy::Directory;
    using VyxBase::Hierarchy::Leaf;
    Save(own);
    std::filesystem::create_directory(install / "Presets");
    std::filesystem::copy_file(userFolder / "Own.preset", install / "Presets/Hall.preset");
    EXPECT_EQ(List({}), (VyxBase::Hierarchy::EntryList{Leaf{"Hall"}, Directory{"User Presets"}}));
    EXPECT_EQ(List({"User Presets"}), VyxBase::Hierarchy::EntryList{Leaf{"Own"}});
    Load({{}, "Hall"});
    EXPECT_EQ(GetState(), (LoadedFileState::Loaded{{{}, "Hall"}}));
    EXPECT_EQ(Call<Actions::GetFileSaveInfoForPath>("getFileSaveInfoForPath", Actions::DirectoryPath()),
              Call<Actions::GetFileSaveInfoForPath>("getFileSaveInfoForPath", own.directories));
}

TEST_F(PresetLibraryTest, NeverCallsSavedWhatTheFolderHasRefused) {
    using VyxBase::Hierarchy::EntryList;
    const VyxBase::Hierarchy::LeafPath another{{"User Presets"}, "Another"};
    auto& size = *values.GetFloatParam("dsp.Reverb.ReverbTailOneReverbSize");
    EXPECT_EQ(List(own.directories), EntryList()); // there is no folder yet
    size.Set(12);
    Save(own);

    const auto expectRefusal = [&](const char* name, const auto& /* obstacle */) {
        SCOPED_TRACE(name);
        size.Set(5);
        transform.GetDSPSet().SyncParamsFromDSP();
        for (const auto& path : {own, another}) {
            Save(path);
            EXPECT_EQ(GetState(), LoadedFileState::Modified{own});
        }
        EXPECT_EQ(List(own.directories), EntryList{VyxBase::Hierarchy::Leaf{"Own"}});
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(userFolder), {}), 1);
        Load(own);
        EXPECT_EQ(size.GetValue(), 12);
    };
    expectRefusal("read-only", ReadOnlyFolder(userFolder));
    expectRefusal("full disk", FullDisk(1000));

    std::filesystem::remove_all(userFolder);
    std::ofstream(userFolder) << "a file in its place";
    Save(own);
    EXPECT_EQ(GetState(), LoadedFileState::CustomData());
    std::filesystem::remove(userFolder);
    Save(own);
    EXPECT_EQ(GetState(), LoadedFileState::Loaded{own});
}

TEST_F(PresetLibraryTest, FindsItsPresetAgainInASavedProject) {
    auto& size = *values.GetFloatParam("dsp.Reverb.ReverbTailOneReverbSize");
    Save(own);
    size.Set(12);
    EXPECT_EQ(library->GetCurrentPreset(), own);

    library.emplace(values, settings);
    EXPECT_EQ(library->GetCurrentPreset(), std::nullopt);
    library->RestoreCurrentPreset(own);
    EXPECT_EQ(GetState(), LoadedFileState::Modified{own});
    EXPECT_EQ(size.GetValue(), 12); // the project's value, not the preset's
    library->RestoreCurrentPreset(VyxBase::Hierarchy::LeafPath{{"User Presets"}, "gone"});
    EXPECT_EQ(GetState(), LoadedFileState::CustomData());
}

// Hosts store the positions: this order has to stay for ever.
TEST_F(PresetLibraryTest, OffersEachPresetParameterToTheHostToo) {
    Util::ResourceRegistry::Instance().SetOverrideFolder(REVERB_RESOURCES);
    Transform withParams(&host, DSP::ChannelConfig::Stereo, 48000);
    const auto paths = GetPresetKeyPaths(values);
    EXPECT_EQ(paths.size(), 67u);

    std::vector<std::string> expected{"dsp.OutputElement.DryWetMix", "dsp.OutputElement.OutputGain",
                                      "dsp.OutputElement.GlobalBypass"};
    for (const char* name : {"Reverb", "PreEqualizer", "PostEqualizer", "Shaper"}) {
        std::map<std::uint32_t, std::string> ordered;
        for (const auto& [id, param] : withParams.GetDSPSet().GetElement(name)->GetParamTable())
            if (const auto path = GetDSPKeyPath(name, id.GetView()); std::ranges::count(paths, path))
                std::visit([&](const auto& typed) { ordered[typed->GetIndex()] = path; }, param);
        for (const auto& [index, path] : ordered)
            expected.push_back(path);
    }
    std::vector<std::string> offered;
    std::set<std::string> names;
    for (const auto& entry : withParams.GetHostParams()) {
        offered.push_back(GetDSPKeyPath(entry.elementName.GetView(), entry.paramID.GetView()));
        names.insert(std::visit([](const auto& descriptor) { return descriptor.name; }, entry.descriptor));
    }
    EXPECT_EQ(offered, expected);
    EXPECT_EQ(names.size(), offered.size());
}

} // namespace

} // namespace OrvelReverb
