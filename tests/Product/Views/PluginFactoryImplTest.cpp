/*
 * Runs the plug-in the way a host does, through numbered calls, audio blocks and saved projects,
 * and checks what it tells about itself and what survives. Start replaces the host and the plug-in
 * in it, which stands for a new session: what is there afterwards has come from the project or is
 * a default. Values are read through the plug-in's context, so they have to be looked up again
 * after each start.
 */
#include "Product/Views/PluginFactoryImpl.h"

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "Platform/Base/MainLock.h"
#include "PluginCore/FakeHost.h"
#include "PluginCore/State/StateChunk.h"
#include "Presets/LoadedFileManager.h"
#include "Product/Context/OrvelReverbContext.h"
#include "VyxBase/Util/ResourceRegistry.h"

#include <gmock/gmock.h>

namespace OrvelReverb {

namespace {

using Scrivane::LoadedFileState;
using TestSupport::FakeHost;

class PluginFactoryImplTest : public testing::Test {
protected:
    PluginFactoryImplTest() {
        // Comes before the first start, so that the plug-in finds its resources from the
        // beginning.
        Util::ResourceRegistry::Instance().SetOverrideFolder(REVERB_RESOURCES);
        Start();
    }

    void Start() {
        host.reset();
        host.emplace();
        host->Call(5, FakeHost::ui);
    }

    void SetSampleRate(float rate) {
        HostRecords::AudioConfiguration configuration{};
        configuration.sampleRate = rate;
        configuration.channelConfig = 1;
        EXPECT_EQ(host->Call(17, FakeHost::ui, &configuration), HostStatusOk);
    }

    // The reference belongs to the current plug-in and ends with the next Start.
    Controller::KeyValueCodingMap& GetValues() {
        return static_cast<OrvelReverbContext&>(host->GetPlugin().GetContext()).GetValues();
    }

    Controller::FloatParam& GetSize() {
        return *GetValues().GetFloatParam("dsp.Reverb.ReverbTailOneReverbSize");
    }

    LoadedFileState GetPresetState() {
        return Controller::GetKVCObject<Controller::ValueReporter<LoadedFileState>>(
                   GetValues().ValueForKeyPath("loadedPreset.fileState"))
            ->GetValue();
    }

    std::optional<FakeHost> host;
};

TEST_F(PluginFactoryImplTest, TellsHostsWhatTheProductIs) {
    PluginStaticInfo info{};
    CoreStaticInfoParams params{};
    params.result = &info;
    // Needs no instance: the callback is called directly, without the fixture's host.
    EXPECT_EQ(PluginCoreCallback(PluginCoreMagic, 0, 0, nullptr, &params), HostStatusOk);
    EXPECT_STREQ(info.companyName, "Quellmark, Inc.");
    EXPECT_STREQ(info.productName, "Halvern");
    EXPECT_STREQ(info.versionText, "1.0.0");
    EXPECT_EQ(info.componentSubtype, 0x56555631u);

    // The answer comes back in the record of the request. An impossible size isn't refused but
    // replaced by one that is possible: 2000 by 100 becomes 1000 by 561.
    HostRecords::Editor size{};
    size.request = 10;
    size.width = 2000;
    size.height = 100;
    EXPECT_EQ(host->Call(29, FakeHost::ui, &size), HostStatusOk);
    EXPECT_EQ(size.width, 1000);
    EXPECT_EQ(size.height, 561);
}

// A project is saved, opened in another session, and played at other sample rates.
TEST_F(PluginFactoryImplTest, KeepsEverythingInTheHostsProject) {
    const std::lock_guard lock(Platform::MainLock::Get()); // for the values
    const VyxBase::Hierarchy::LeafPath preset{{"User Presets"}, "Mine"};
    GetSize().Set(12);
    using Save = Scrivane::LoadedFileActions::SaveDataAsFile;
    // The action is stored under the key path as a pointer to a function object, hence the cast
    // and the dereference.
    ASSERT_TRUE((*std::any_cast<Save*>(GetValues().ValueForKeyPath("loadedPreset.saveDataAsFile")))(preset));
    ASSERT_EQ(GetPresetState(), LoadedFileState::Loaded{preset});
    // The preset on disk holds 12, the project will hold 13. This difference shows later which of
    // them was restored, and it makes the preset a modified one.
    GetSize().Set(13);
    GetValues().GetEnumParam("Global UI.SelectedEQModule")->Set(1);
    const auto project = host->Save();
    ASSERT_FALSE(project.empty());

    Start();
    EXPECT_TRUE(host->Restore(project));
    // Neither a new sample rate nor processing may change a value or the preset's state, so each
    // pass has to save the same contents as the project.
    for (const float rate : {48000.0f, 96000.0f, 44100.0f}) {
        SetSampleRate(rate);
        host->Process(512);
        EXPECT_EQ(GetSize().GetValue(), 13); // the project's, not the preset's
        EXPECT_EQ(GetPresetState(), LoadedFileState::Modified{preset});
        EXPECT_EQ(GetValues().GetEnumParam("Global UI.SelectedEQModule")->GetValue(), 1u);
        // Compares what the chunks contain, not their bytes.
        EXPECT_EQ(DecodeStateChunk(host->Save()), DecodeStateChunk(project)) << rate;
    }
}

// The whole way: from the user's wish to the audio thread, back to the user, and into the project.
TEST_F(PluginFactoryImplTest, KeepsWhatItHasLearned) {
    const std::lock_guard lock(Platform::MainLock::Get());
    constexpr unsigned waiting = 1, learned = 3;
    // Both helpers look their parameter up at each call, because Start replaces the plug-in that
    // owns it.
    const auto isOn = [this] {
        return GetValues().GetBoolParam("dsp.PreEqualizer.LearnedBandsEnabled")->GetValue();
    };
    const auto getFrequency = [this] {
        return GetValues().GetFloatParam("dsp.PreEqualizer.Learned Band 0 Frequency")->GetValue();
    };
    host->Process(512);
    GetValues().GetEnumParam("dsp.PreEqualizer.LearnState")->Set(waiting);
    // 31 * 8192 = 253,952 frames, which has to be enough for the learning to finish.
    for (int i = 0; i < 31; ++i)
        host->Process(8192);
    const auto project = host->Save(); // brings over what the audio side has changed
    EXPECT_EQ(GetValues().GetEnumParam("dsp.PreEqualizer.LearnState")->GetValue(), learned);
    EXPECT_TRUE(isOn());
    const float frequency = getFrequency();
    EXPECT_NE(frequency, 1000);

    SetSampleRate(44100);
    EXPECT_TRUE(isOn());
    EXPECT_EQ(getFrequency(), frequency);
    // A fresh plug-in has no learned bands, which proves that the ones below come from the
    // project.
    Start();
    EXPECT_FALSE(isOn());
    EXPECT_TRUE(host->Restore(project));
    // The audio side runs once more, as it must not put its own state over the restored one.
    host->Process(512);
    EXPECT_TRUE(isOn());
    EXPECT_EQ(getFrequency(), frequency);
}

} // namespace

} // namespace OrvelReverb
