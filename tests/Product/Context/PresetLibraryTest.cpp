/*
 * Checks how presets are saved, loaded, listed and compared with the current sound, using real
 * files in temporary folders. The fixture starts a ProductHost whose install folder is temporary
 * and reaches the library as the editor would, through the actions and values under
 * "loadedPreset". Most checks look at the file state, which says whether the sound is custom,
 * equal to a named preset, or modified since. Values travel between the main and the audio side
 * with blocks and idle passes, so the tests decide exactly when either happens.
 */
#include "Product/Context/PresetLibrary.h"

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "DSP/Element/Element.h"
#include "DSP/Element/Params/ElementDispatcherParamEnum.h"
#include "DSP/Set/Transform/TransformBase.h"
#include "Product/Context/DSPKeyPaths.h"
#include "Product/Context/ProductHost.h"
#include "VyxBase/Util/ConfigFile.h"
#include "support/FullDisk.h"
#include "support/ReadOnlyFolder.h"
#include "support/TemporaryFolder.h"
#include "support/TemporaryHome.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <string_view>

namespace OrvelReverb {

namespace {

using Scrivane::LoadedFileState;
namespace Actions = Scrivane::LoadedFileActions;

// The preset with every number replaced by this one.
std::string ReplaceNumbers(std::string preset, std::string_view number) {
    constexpr std::string_view type = R"("Type" : "Float")", value = R"("Value" : )";
    // Continues one character after the last match, so the same entry isn't found again. A
    // replacement happens behind that position and can't shift it.
    for (auto at = preset.find(type); at != std::string::npos; at = preset.find(type, at + 1)) {
        // Relies on the value coming after its type in each entry, with exactly this spacing. The
        // old number ends at the next space or line break.
        const auto begin = preset.find(value, at) + value.size();
        preset.replace(begin, preset.find_first_of(" \n", begin) - begin, number);
    }
    return preset;
}

class PresetLibraryTest : public testing::Test {
protected:
    PresetLibraryTest() {
        ProductHost::Idle(); // from now on only when a test says so
        // Set before the host's call 5, so that the folder is known when the plugin starts.
        SetInstallPath(String(install.GetPath()));
        host.Call(5, ProductHost::ui);
    }

    // The setting and the home folder outlast the fixture. Without this, the next test would find
    // the presets of the last one.
    ~PresetLibraryTest() override {
        SetInstallPath("");
        std::filesystem::remove_all(TestSupport::GetTemporaryHome() / "Documents");
    }

    void SetInstallPath(const String& path) {
        host.GetPlugin().GetProductSettings().SetString("InstallPath", path);
    }

    template <typename Action, typename... Args>
    typename Action::result_type Call(const char* key, const Args&... args) {
        // The map holds a pointer to the action. The cast needs exactly that type and throws for
        // any other.
        return (*std::any_cast<Action*>(values.ValueForKeyPath(std::string("loadedPreset.") + key)))(args...);
    }

    // The tests ignore this result and look at the file state instead, which is what the user
    // sees.
    bool Save(const VyxBase::Hierarchy::LeafPath& path) {
        return Call<Actions::SaveDataAsFile>("saveDataAsFile", path).IsOk();
    }

    bool Load(const VyxBase::Hierarchy::LeafPath& path) {
        return Call<Actions::LoadFile>("loadFile", path).IsOk();
    }

    LoadedFileState GetState() {
        return Controller::GetKVCObject<Controller::ValueReporter<LoadedFileState>>(
                   values.ValueForKeyPath("loadedPreset.fileState"))
            ->GetValue();
    }

    VyxBase::Hierarchy::EntryList List(const Actions::DirectoryPath& directory) {
        const auto hierarchy = values.ValueForKeyPath("loadedPreset.hierarchyProvider");
        return std::any_cast<VyxBase::Hierarchy::Provider*>(hierarchy)->GetEntries(directory).value();
    }

    // Sets a parameter as the host does between two blocks.
    void Automate(const char* param, float value) {
        const auto& all = host.GetPlugin().GetTransform().GetHostParams();
        // The host addresses a parameter by its index in this list. The name has to exist: a
        // missing one would give an index just past the end.
        const auto found = std::ranges::find(all, String(param), &DSP::HostParamEntry::paramID);
        host.SetValue(ProductHost::audio, static_cast<std::uint32_t>(found - all.begin()), value);
    }

    // Plays until all values have arrived.
    void PlayOn() {
        for (int i = 0; i < 2; ++i) {
            // The block comes first because the idle pass is what fetches the values that the
            // audio side has taken on or changed.
            host.Play(0);
            ProductHost::Idle();
        }
    }

    const std::filesystem::path userFolder =
        TestSupport::GetTemporaryHome() / "Documents/Quellmark/Halvern/Presets";
    const VyxBase::Hierarchy::LeafPath own{{"User Presets"}, "Own"};
    // Declared before the host, so the folder is still there while the host is destroyed.
    const TemporaryFolder install;
    ProductHost host{false};
    Controller::KeyValueCodingMap& values = host.GetValues();
};

TEST_F(PresetLibraryTest, SavesAndLoadsTheWholeSound) {
    auto& size = *values.GetFloatParam("dsp.Reverb.ReverbTailOneReverbSize");
    auto& type = *values.GetEnumParam("dsp.Reverb.ReverbTailOneReverbType");
    auto& mix = *values.GetFloatParam("dsp.OutputElement.DryWetMix");
    size.Set(12);
    type.Set(2);
    mix.Set(70);
    EXPECT_EQ(GetState(), LoadedFileState::CustomData());
    // The root shows the installed presets and can't be written to, so the state must not name
    // "Factory".
    Save({{}, "Factory"}); // can't be saved there
    EXPECT_EQ(GetState(), LoadedFileState::CustomData());
    Save(own);
    EXPECT_EQ(GetState(), LoadedFileState::Loaded{own});

    host.Play(0); // from now on, new values arrive only with the next block
    size.Set(5);
    type.Set(0);
    mix.Set(30);
    EXPECT_EQ(GetState(), LoadedFileState::Modified{own});
    Load(own);
    // The loaded values are still waiting for the next block. The state must not compare the
    // preset with the old ones and report a change, neither now nor after they have arrived.
    EXPECT_EQ(GetState(), LoadedFileState::Loaded{own});
    PlayOn();
    EXPECT_EQ(GetState(), LoadedFileState::Loaded{own});
    EXPECT_EQ(size.GetValue(), 12);
    EXPECT_EQ(type.GetValue(), 2u);
    EXPECT_EQ(mix.GetValue(), 30); // belongs to the track, not to the sound
}

// No idle pass has fetched the host's values yet.
TEST_F(PresetLibraryTest, KnowsWhatTheHostHasJustAutomated) {
    constexpr const char* automated = "ReverbTailOneReverbSize";
    auto& size = *values.GetFloatParam("dsp.Reverb.ReverbTailOneReverbSize");
    size.Set(12);
    Save(own);
    host.Play(0);

    // The 5 is known only to the audio side when the preset is loaded. It is older than the load,
    // so it must not replace the preset's 12 when it arrives late.
    Automate(automated, 5);
    Load(own);
    PlayOn();
    EXPECT_EQ(size.GetValue(), 12);
    EXPECT_EQ(GetState(), LoadedFileState::Loaded{own});

    // Saving has to fetch the 7 first; otherwise the file would hold the 12 still shown here.
    // Loading after another change proves what was written.
    Automate(automated, 7);
    Save(own);
    size.Set(12);
    Load(own);
    PlayOn();
    EXPECT_EQ(size.GetValue(), 7);

    // A project compares its values with the preset that it names.
    const auto project = host.GetContext().GetState();
    // The state names the preset, which holds 7, but the host has just set 5. The comparison has
    // to use that 5 although no idle pass has fetched it.
    Automate(automated, 5);
    host.GetContext().SetState(project);
    EXPECT_EQ(GetState(), LoadedFileState::Modified{own});
}

TEST_F(PresetLibraryTest, ForgetsWhatWasLearnedBefore) {
    // Learning ends on the audio side: long before the preset is loaded, just before, in the running block,
    // or not at all.
    enum { Earlier, JustBefore, Meanwhile, Never };

    // Writes the state as the audio side does when learning ends, and makes sure that the learned
    // bands are switched on there at once, without waiting for a block.
    const auto finishLearning = [this](const char* equalizer) {
        const auto element = host.GetSet().GetElement(equalizer);
        element->SetParamByName(DSP::ElementThreadID::Audio, "LearnState", 3u);
        EXPECT_EQ(element->GetParamByName(DSP::ElementThreadID::Audio, "LearnedBandsEnabled"),
                  DSP::ParamValueVariant(true));
    };
    Save(own);
    for (const int moment : {Earlier, JustBefore, Meanwhile, Never}) {
        PlayOn();
        // Here learning has begun but doesn't end, so loading has to stop it.
        if (moment == Never)
            values.GetEnumParam("dsp.PostEqualizer.LearnState")->Set(1);
        else if (moment != Meanwhile)
            finishLearning("PostEqualizer");
        // The other equalizer finishes learning in every round. Loading must leave its result
        // alone, so the reset can't simply cover both.
        finishLearning("PreEqualizer");
        if (moment == Earlier || moment == Never)
            PlayOn();
        Load(own);
        // Comes after the load but before the block that carries it out, so the late result must
        // not bring the learned bands back.
        if (moment == Meanwhile)
            finishLearning("PostEqualizer");
        PlayOn();
        EXPECT_FALSE(values.GetBoolParam("dsp.PostEqualizer.LearnedBandsEnabled")->GetValue()) << moment;
        EXPECT_EQ(values.GetEnumParam("dsp.PostEqualizer.LearnState")->GetValue(), 0u) << moment;
        EXPECT_TRUE(values.GetBoolParam("dsp.PreEqualizer.LearnedBandsEnabled")->GetValue()) << moment;
        EXPECT_EQ(values.GetEnumParam("dsp.PreEqualizer.LearnState")->GetValue(), 3u) << moment;
    }
}

TEST_F(PresetLibraryTest, ShowsBothFolders) {
    using VyxBase::Hierarchy::Directory;
    using VyxBase::Hierarchy::Leaf;
    // Also creates the user's folder and the file that is copied below as an installed preset.
    Save(own);
    std::filesystem::create_directory(install / "Presets");
    std::filesystem::copy_file(userFolder / "Own.preset", install / "Presets/Hall.preset");
    EXPECT_EQ(List({}), (VyxBase::Hierarchy::EntryList{Leaf{"Hall"}, Directory{"User Presets"}}));
    EXPECT_EQ(List({"User Presets"}), VyxBase::Hierarchy::EntryList{Leaf{"Own"}});
    Load({{}, "Hall"});
    EXPECT_EQ(GetState(), (LoadedFileState::Loaded{{{}, "Hall"}}));
    // The root offers the user's folder for saving, since nothing can be saved among the installed
    // presets.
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

    // The unnamed obstacle is a temporary in the call. It lasts until the call returns, so it is
    // in force for the whole check and gone before the next one.
    const auto expectRefusal = [&](const char* name, const auto& /* obstacle */) {
        SCOPED_TRACE(name);
        size.Set(5);
        for (const auto& path : {own, another}) {
            Save(path);
            // The sound has 5 and the file still 12, so the last good preset stays named and
            // counts as modified, even after an attempt under another name.
            EXPECT_EQ(GetState(), LoadedFileState::Modified{own});
        }
        EXPECT_EQ(List(own.directories), EntryList{VyxBase::Hierarchy::Leaf{"Own"}});
        // A failed attempt must not leave a partial file behind, not even one that the list would
        // hide.
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(userFolder), {}), 1);
        // Shows that the old file is intact and that the refused 5 has not reached it.
        Load(own);
        EXPECT_EQ(size.GetValue(), 12);
    };
    expectRefusal("read-only", ReadOnlyFolder(userFolder));
    expectRefusal("full disk", FullDisk(1000));

    std::filesystem::remove_all(userFolder);
    // A file with the folder's name keeps the folder from being created. The earlier preset is
    // gone by now, so there is none left to be named.
    std::ofstream(userFolder) << "a file in its place";
    Save(own);
    EXPECT_EQ(GetState(), LoadedFileState::CustomData());
    std::filesystem::remove(userFolder);
    Save(own);
    EXPECT_EQ(GetState(), LoadedFileState::Loaded{own});
}

// Presets come from elsewhere, too.
TEST_F(PresetLibraryTest, KeepsOddNumbersInTheirRanges) {
    Save(own);
    std::ifstream file(userFolder / "Own.preset");
    const std::string sound{std::istreambuf_iterator<char>(file), {}};
    // Each text is both the preset's name and its numbers. 1e39 is beyond the largest float, about
    // 3.4e38, so reading it may overflow.
    for (const std::string name : {"1e39", "-1e39"}) {
        const VyxBase::Hierarchy::LeafPath odd{{"User Presets"}, name};
        std::ofstream(userFolder / (name + ".preset")) << ReplaceNumbers(sound, name);
        Load(odd);
        PlayOn();
        // The values have been limited to their ranges, yet the preset must not count as modified
        // because of that.
        EXPECT_EQ(GetState(), LoadedFileState::Loaded{odd});
        for (const std::string& path : GetPresetKeyPaths(values)) {
            // Choices and flags give null here and are passed over; this checks the float
            // parameters.
            const auto* const param = values.GetFloatParam(path);
            EXPECT_TRUE(!param || param->GetRange().Contains(param->GetValue())) << path;
        }
    }
}

TEST_F(PresetLibraryTest, FindsItsPresetAgainInASavedProject) {
    auto& size = *values.GetFloatParam("dsp.Reverb.ReverbTailOneReverbSize");
    Save(own);
    // Changed after saving, so the project holds a sound that differs from the preset it names.
    size.Set(12);
    const auto project = host.Save();

    ProductHost next;
    EXPECT_TRUE(next.Restore(project));
    const auto getState = [&next] {
        return Controller::GetKVCObject<Controller::ValueReporter<LoadedFileState>>(
                   next.GetValues().ValueForKeyPath("loadedPreset.fileState"))
            ->GetValue();
    };
    EXPECT_EQ(getState(), LoadedFileState::Modified{own});
    EXPECT_EQ(next.GetValues().GetFloatParam("dsp.Reverb.ReverbTailOneReverbSize")->GetValue(), 12);
    // The same project without the preset's file: there is nothing to compare with, so the sound
    // counts as custom.
    std::filesystem::remove_all(userFolder);
    EXPECT_TRUE(next.Restore(project));
    EXPECT_EQ(getState(), LoadedFileState::CustomData());
}

TEST_F(PresetLibraryTest, OffersEachPresetParameterToTheHostToo) {
    const auto paths = GetPresetKeyPaths(values);

    std::vector<std::string> offered;
    std::set<std::string> names;
    for (const auto& entry : host.GetPlugin().GetTransform().GetHostParams()) {
        offered.push_back(GetDSPKeyPath(entry.elementName.GetView(), entry.paramID.GetView()));
        names.insert(std::visit([](const auto& descriptor) { return descriptor.name; }, entry.descriptor));
    }
    // The host may be offered more than presets hold, but not less.
    EXPECT_THAT(offered, testing::IsSupersetOf(paths));
    // The set drops duplicates, so equal sizes mean that no two parameters share a name in the
    // host's list.
    EXPECT_EQ(names.size(), offered.size());
}

} // namespace

} // namespace OrvelReverb
