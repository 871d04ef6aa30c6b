/*
 * Checks how the assistant turns its few choices into reverb and equaliser parameters, how it runs
 * the two learners, and what a restored project does to both. The tests act through parameters, as
 * an editor would, and read the outcome from other parameters. Where learning is involved, blocks
 * have to be played and the audio side's values synchronised before the parameters show them. The
 * main lock is held throughout, so no test may wait for another thread that needs it.
 */
#include "Product/Context/ReverbAssistant.h"

#include "Controller/BoolParam.h"
#include "Controller/EnumParam.h"
#include "Controller/FloatParam.h"
#include "DSP/Element/Element.h"
#include "Platform/Base/MainLock.h"
#include "PluginCore/State/StateChunk.h"
#include "Product/Context/ProductHost.h"
#include "Product/DSP/Equalizer/LearnState.h"

#include <gtest/gtest.h>

#include <mutex>
#include <stdexcept>
#include <utility>

namespace OrvelReverb {
namespace {

using enum LearnState;

class ReverbAssistantTest : public testing::Test {
protected:
    // Closes the editor for tests that leave it open. It also runs after tests that have closed it
    // already, so closing twice has to be harmless.
    ~ReverbAssistantTest() override { host.GetContext().OnEditorClosed(); }

    void OpenEditor() { host.GetContext().OnEditorOpened(); }

    Controller::FloatParam& GetFloat(const char* path) { return *host.GetValues().GetFloatParam(path); }

    Controller::EnumParam& GetEnum(const char* path) { return *host.GetValues().GetEnumParam(path); }

    LearnState GetPreState() { return LearnState(GetEnum("dsp.PreEqualizer.LearnState").GetValue()); }

    LearnState GetPostState() { return LearnState(GetEnum("dsp.PostEqualizer.LearnState").GetValue()); }

    // Goes through Closed so that the assistant enters the given step anew, even if it was in it
    // before. The learners are set in between, because the assistant looks at them when the step
    // begins.
    void Learn(AssistantState state, LearnState pre, LearnState post) {
        GetEnum("assistant.state").Set(unsigned(AssistantState::Closed));
        GetEnum("dsp.PreEqualizer.LearnState").Set(unsigned(pre));
        GetEnum("dsp.PostEqualizer.LearnState").Set(unsigned(post));
        GetEnum("assistant.state").Set(unsigned(state));
    }

    // Declared before the host, so that the lock is held while the host is made and until it is
    // destroyed.
    const std::unique_lock<Platform::MainLock> main{Platform::MainLock::Get()};
    ProductHost host;
};

TEST_F(ReverbAssistantTest, TurnsChoicesIntoASound) {
    auto& tone = GetEnum("assistant.tone");
    auto& frequency = GetFloat("dsp.PreEqualizer.User Band 0 Frequency");
    tone.Set(1);
    EXPECT_EQ(frequency.GetValue(), frequency.GetDefault()); // there was no editor to choose it in

    OpenEditor();
    // Opening the editor doesn't apply the choice made before it. Only choices made from now on
    // change the sound.
    EXPECT_EQ(frequency.GetValue(), frequency.GetDefault());
    // Puts the tone back to 0 and applies all choices, which is why parameters of the reverb and
    // the equaliser have new values below.
    host.GetContext().GetAssistant().resetChoices();
    EXPECT_EQ(tone.GetValue(), 0u);
    EXPECT_FLOAT_EQ(GetFloat("dsp.Reverb.ReverbTailOneReverbLevel").GetValue(), -2.6f);
    EXPECT_EQ(GetEnum("dsp.Reverb.ReverbTailOneReverbType").GetValue(), 0u);
    EXPECT_FLOAT_EQ(GetFloat("dsp.Reverb.ReverbEarlyOneEarlyTime").GetValue(), 45);
    EXPECT_FLOAT_EQ(GetFloat("dsp.Reverb.ReverbTailTwoReverbTime").GetValue(), 3.1f);
    EXPECT_FLOAT_EQ(GetFloat("dsp.PreEqualizer.User Band 1 Frequency").GetValue(), 11000);

    // The space affects more than levels: at 0.25 the first tail also changes its type from 0 to
    // 1.
    GetFloat("assistant.space").Set(0.25f);
    EXPECT_FLOAT_EQ(GetFloat("dsp.Reverb.ReverbEarlyOneEarlyLevel").GetValue(), -0.45f);
    EXPECT_FLOAT_EQ(GetFloat("dsp.Reverb.ReverbTailOneReverbLevel").GetValue(), -36.3f);
    EXPECT_EQ(GetEnum("dsp.Reverb.ReverbTailOneReverbType").GetValue(), 1u);
    GetEnum("assistant.size").Set(unsigned(AutomaticJobSelectionSize::ExtraLarge));
    EXPECT_FLOAT_EQ(GetFloat("dsp.Reverb.ReverbTailOneReverbSize").GetValue(), 40);
    tone.Set(unsigned(GlobalToneControlTone::Bright));
    EXPECT_FLOAT_EQ(GetFloat("dsp.PreEqualizer.User Band 0 Gain").GetValue(), -16.9f);
    EXPECT_EQ(GetEnum("dsp.Reverb.ReverbTailTwoDampingFactor").GetValue(), 6u);
}

TEST_F(ReverbAssistantTest, LetsTheEqualisersLearnOneAfterTheOther) {
    OpenEditor();
    Learn(AssistantState::Learning, NotLearned, NotLearned);
    EXPECT_EQ(GetPreState(), WaitingForAudio);
    EXPECT_EQ(GetPostState(), NotLearned);
    host.GetContext().OnEditorClosed(); // the learners go on without an editor
    // A learner that fails hands over to the next just like one that succeeds. Otherwise the
    // second would wait for ever after silence.
    GetEnum("dsp.PreEqualizer.LearnState").Set(unsigned(CouldNotLearn));
    EXPECT_EQ(GetPostState(), WaitingForAudio);
    // If the second equaliser has already learned, entering the step starts nothing, not even the
    // first one.
    Learn(AssistantState::Learning, NotLearned, DidLearn);
    EXPECT_EQ(GetPreState(), NotLearned);
}

TEST_F(ReverbAssistantTest, LeavesARestoredSoundAsItWasSaved) {
    OpenEditor();
    // Parameters that the choices set as well, with values changed afterwards. If restoring a
    // project applied its choices again, these values would be lost.
    const std::pair<const char*, float> byHand[] = {{"dsp.Reverb.ReverbEarlyOneEarlyLevel", -12},
                                                    {"dsp.Reverb.ReverbTailOneReverbSize", 9},
                                                    {"dsp.PreEqualizer.User Band 0 Frequency", 222}};
    const auto choose = [this](float space, unsigned size, unsigned tone) {
        GetFloat("assistant.space").Set(space);
        GetEnum("assistant.size").Set(size);
        GetEnum("assistant.tone").Set(tone);
    };
    choose(0.8f, 1, 3);
    for (const auto& [path, value] : byHand)
        GetFloat(path).Set(value);
    const auto project = host.Save();
    // Other choices than the saved ones, so that the restored values can't be mere leftovers.
    choose(0.1f, 4, 1);
    EXPECT_TRUE(host.Restore(project));
    EXPECT_EQ(GetEnum("assistant.tone").GetValue(), 3u);
    for (const auto& [path, value] : byHand)
        EXPECT_EQ(GetFloat(path).GetValue(), value) << path;
    // Once the project is restored, choices work again: tone 1 replaces the 222 set by hand.
    choose(0.1f, 4, 1);
    EXPECT_EQ(GetFloat("dsp.PreEqualizer.User Band 0 Frequency").GetValue(), 340);
}

// Neither a learner at work nor the assistant's learning step may replace the bands of a project.
TEST_F(ReverbAssistantTest, EndsAllLearningForARestoredState) {
    constexpr const char* frequency = "dsp.PreEqualizer.Learned Band 0 Frequency";
    auto& isEnabled = *host.GetValues().GetBoolParam("dsp.PreEqualizer.LearnedBandsEnabled");
    OpenEditor();
    Learn(AssistantState::Learning, NotLearned, NotLearned);
    isEnabled.Set(true);
    GetFloat(frequency).Set(500);
    // Saved in the middle of the learning step, with learned bands of its own. Restoring it must
    // keep the bands but not take up the learning.
    const auto project = host.Save();
    std::int64_t position = 0;
    const auto play = [&](int blocks) {
        for (; blocks > 0; --blocks, position += 512)
            host.Play(position);
        // Brings what the audio side has changed, such as the state of a learner, to the
        // parameters that the test reads.
        host.GetSet().SyncParamsFromDSP();
    };
    for (const bool endsMeanwhile : {false, true}) {
        Learn(AssistantState::Learning, NotLearned, NotLearned);
        play(10);
        EXPECT_EQ(GetPreState(), Learning);
        EXPECT_TRUE(host.Restore(project));
        EXPECT_EQ(GetEnum("assistant.state").GetValue(), unsigned(AssistantState::Params));
        // Written as the audio thread would, after the restore and before the next block: the
        // learner's end then arrives when the project is already in place, and must not count.
        if (endsMeanwhile) // in the running block
            host.GetSet()
                .GetElement("PreEqualizer")
                ->SetParamByName(DSP::ElementThreadID::Audio, "LearnState", unsigned(DidLearn));
        // 600 blocks give a learner that was left running ample time to overwrite the bands. In
        // the second round one block is enough, as the end is already reported.
        play(endsMeanwhile ? 1 : 600);
        EXPECT_EQ(GetPreState(), NotLearned) << endsMeanwhile;
        EXPECT_EQ(GetPostState(), NotLearned) << endsMeanwhile;
        EXPECT_EQ(GetFloat(frequency).GetValue(), 500) << endsMeanwhile;
        const auto* const filters = host.GetSet().GetElement("PreEqualizer")->GetChild(0);
        // The parameter could be right while the sound is not, so the filter is asked too. The
        // learned band 0 is band 4 of the filters.
        const auto heard = filters->GetParamByName(DSP::ElementThreadID::Audio, "Band 4 Frequency");
        EXPECT_EQ(std::get<float>(heard), 500) << endsMeanwhile;
        EXPECT_TRUE(isEnabled.GetValue()) << endsMeanwhile;
    }

    // The editor opens with the step before, and waits.
    ProductHost other;
    EXPECT_TRUE(other.Restore(project));
    other.GetContext().OnEditorOpened();
    EXPECT_EQ(other.GetValues().GetEnumParam("assistant.state")->GetValue(),
              unsigned(AssistantState::Params));
    EXPECT_EQ(other.GetValues().GetEnumParam("dsp.PreEqualizer.LearnState")->GetValue(), 0u);
    other.GetContext().OnEditorClosed();
}

TEST_F(ReverbAssistantTest, LearnsOnWhenNoStateIsRestored) {
    OpenEditor();
    auto& space = GetFloat("assistant.space");
    space.Set(0.8f);
    const auto project = host.Save();
    space.Set(0.5f);
    const Tracker tracker;
    bool fails = true;
    // Makes a restore fail half-way, but only once: the exchange clears the flag before throwing,
    // so setting the old value back afterwards goes through.
    space.GetValueSignal().Connect(tracker, [&fails](float) {
        if (std::exchange(fails, false))
            throw std::runtime_error("Half-way");
    });
    const auto ofAnotherVersion = EncodeStateChunk("{\"Major Version\":{\"Type\":\"UInt\",\"Value\":2}}\n");

    Learn(AssistantState::Learning, NotLearned, NotLearned);
    std::int64_t position = 0;
    const auto play = [&] {
        for (int i = 0; i < 10; ++i, position += 512)
            host.Play(position);
        host.GetSet().SyncParamsFromDSP();
        return GetFloat("dsp.PreEqualizer.LearningProgress").GetValue();
    };
    float progress = play();
    // The order matters. The first state must be refused before it touches the space, or it would
    // use up the one exception that makes the second fail.
    for (const auto& state : {ofAnotherVersion, project}) {
        EXPECT_FALSE(host.Restore(state));
        EXPECT_EQ(GetEnum("assistant.state").GetValue(), unsigned(AssistantState::Learning));
        EXPECT_EQ(GetPreState(), Learning);
        // More progress than before shows that the learner went on from where it was and didn't
        // start again.
        EXPECT_GT(play(), progress);
        EXPECT_EQ(GetPreState(), Learning);
        progress = play();
    }
    // The project holds 0.8, so the failed restore has been undone.
    EXPECT_EQ(space.GetValue(), 0.5f);
}

} // namespace
} // namespace OrvelReverb
