/*
 * Sends blocks of audio through elements and checks how Process divides them, which offsets the
 * host is told, and what happens to side buses, to the dry signal and to state that a reset
 * clears. GainElement records the length of the blocks it gets and the number of its resets, and
 * the host records the offsets. Wrapper and Mixer add a nested element and extra buses with a
 * second path. The last tests cover a change of sample rate and channels, nested parameter changes
 * and the channel counts of the configuration codes.
 */
#include "support/GainElement.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

using DSP::ElementThreadID;
using TestSupport::Block;
using TestSupport::GainElement;

namespace {

struct ElementProcessing : testing::Test {
    TestSupport::RecordingElementHost host;

    // Writes on the audio side, so no queued command has to run before the next block sees the
    // change.
    void SetActive(GainElement& element, bool active) {
        element.SetParam(ElementThreadID::Audio, GainElement::Active, active);
    }
};

TEST_F(ElementProcessing, SplitsLongBlocksAndAnnouncesWhereItIs) {
    host.maxBlockSize = 256;
    GainElement element(&host);
    Block(2, 1000).Process(element);
    EXPECT_EQ(element.blocks, (std::vector<std::uint32_t>{256, 256, 256, 232}));
    // After a split the end, 1000, is announced too. A block that fits in one piece, as below,
    // gets just its 0.
    EXPECT_EQ(host.blockOffsets, (std::vector<std::uint32_t>{0, 256, 512, 768, 1000}));

    host.blockOffsets.clear();
    Block(2, 200).Process(element);
    EXPECT_EQ(host.blockOffsets, std::vector<std::uint32_t>{0});
}

// Runs an inner element on the whole of each of its own blocks.
class Wrapper : public DSP::ElementDispatcher {
public:
    explicit Wrapper(DSP::ElementHost* host)
        : ElementDispatcher(host, "Wrapper", DSP::ChannelConfig::Stereo, {}, 48000), inner(host) {
        AddChild(inner);
        CommitParamRegistrations();
    }

    GainElement inner;
    std::vector<std::uint32_t> offsetsAfterInner;

protected:
    // Reads the offset once inner is done. Inner announces offsets of its own, and the parent's
    // must be in force again by then.
    void ProcessImpl(std::uint32_t frames, float* const* channels) override {
        inner.Process(frames, channels);
        offsetsAfterInner.push_back(GetElementHost()->GetBlockOffset());
    }
};

TEST_F(ElementProcessing, InnerElementsKeepTheOffsetOfTheirParent) {
    host.maxBlockSize = 100;
    Wrapper wrapper(&host);
    wrapper.inner.EnableDryPath(true);
    EXPECT_EQ(wrapper.inner.GetProcessingMemorySize(), 0u) << "only outer elements have a dry path";

    wrapper.inner.SetFixedBlockSize(50);
    Block(2, 200).Process(wrapper);
    EXPECT_EQ(wrapper.offsetsAfterInner, (std::vector<std::uint32_t>{0, 100}));
    // The wrapper announces 0, then inner announces 0, 50 and its end, 100, and puts back 0. The
    // second half repeats this: 100 from the wrapper, 100, 150 and 200 from inner, and 100 put
    // back. The closing 200 is the wrapper's end.
    EXPECT_EQ(host.blockOffsets,
              (std::vector<std::uint32_t>{0, 0, 50, 100, 0, 100, 100, 150, 200, 100, 200}));
}

// Adds a side chain to its channels. The second path writes the sum to another output.
class Mixer : public DSP::ElementDispatcher {
public:
    explicit Mixer(DSP::ElementHost* host)
        : ElementDispatcher(host, "Mixer", DSP::ChannelConfig::Stereo,
                            {.extraInputBuses = 1, .extraOutputBuses = 1, .pathCount = 2}, 48000) {
        CommitParamRegistrations();
    }

    using ElementDispatcher::SetFixedBlockSize;

    // Null means that the bus is not connected, which is also the state at the start.
    float* const* side = nullptr;
    float* const* sideOutput = nullptr;

protected:
    float* const* GetAuxInputs() override { return side; }

    float* const* GetAuxOutputs() override { return sideOutput; }

    // Channels 0 and 1 are the element's own, and 2 and 3 are the side chain, whose pointers may
    // be null. Without separate outputs the sum goes back into the element's own channels,
    // whichever path runs.
    void ProcessPathImpl(std::uint32_t path, std::uint32_t frames, float* const* channels) override {
        float* const* const outputs = GetSubBlock().outputs;
        for (std::uint32_t c = 0; c < 2; ++c)
            for (std::uint32_t i = 0; i < frames; ++i) {
                // Taken before the outputs are cleared, so it stays right even if an output shares
                // its memory with an input.
                const float sum = channels[c][i] + (channels[2 + c] ? channels[2 + c][i] : 0);
                // Clears both buses, because the path fills just one of them: 2 * path + c gives
                // outputs 0 and 1 for path 0, and 2 and 3 for path 1.
                if (outputs)
                    outputs[c][i] = outputs[2 + c][i] = 0;
                (outputs ? outputs[2 * path + c] : channels[c])[i] = sum;
            }
    }
};

TEST_F(ElementProcessing, TakesAndFillsBusesBesideItsOwn) {
    Mixer mixer(&host);
    for (const std::uint32_t blockSize : {0, 4}) {
        mixer.SetFixedBlockSize(blockSize);
        const auto process = [&](std::uint32_t path) {
            Block block(2, 8, 1);
            mixer.ProcessPath(path, 8, block.GetChannels());
            return block[1][7];
        };
        // The 9 tells an output that was cleared from one that was left alone.
        Block side(2, 8, 2), output(2, 8, 9);
        mixer.side = mixer.sideOutput = nullptr;
        EXPECT_EQ(process(0), 1);
        mixer.side = side.GetChannels();
        EXPECT_EQ(process(0), 3);
        mixer.sideOutput = output.GetChannels();
        EXPECT_EQ(process(0), 3);
        EXPECT_EQ(output[1][7], 0);
        // Path 1 puts 1 + 2 = 3 on the extra bus and leaves silence on the element's own.
        EXPECT_EQ(process(1), 0);
        EXPECT_EQ(output[1][7], 3);
    }
}

TEST_F(ElementProcessing, FadesToTheDrySignalAndBack) {
    GainElement element(&host);
    element.EnableDryPath(true);
    element.SetParam(ElementThreadID::Audio, GainElement::Level, 2.0f);
    // An active block has to come first, or there would be nothing to fade from.
    Block(2, 10, 1).Process(element);

    SetActive(element, false);
    Block fading(2, 1000, 1);
    fading.Process(element);
    EXPECT_EQ(fading[0][0], 2);
    // At 48000 Hz the 10 ms take 480 samples, so sample 240 is half way between the processed 2
    // and the dry 1.
    EXPECT_NEAR(fading[1][240], 1.5, 1e-4);
    EXPECT_GT(fading[0][479], 1);
    EXPECT_EQ(fading[0][480], 1) << "10 ms later";

    element.ResetProcessingState();
    SetActive(element, true);
    Block jumping(2, 10, 1);
    jumping.Process(element);
    // A fade back would begin at the dry value, 1.
    EXPECT_EQ(jumping[0][0], 2) << "after a reset there is nothing to fade from";
}

TEST_F(ElementProcessing, AlignsTheDrySignalToTheLatency) {
    GainElement element(&host);
    element.EnableDryPath(true);
    element.latency = 3;
    // Switched off before the first block, so the dry signal is heard at once and without a fade.
    SetActive(element, false);
    Block block(2, 5);
    block[0] = {1, 2, 3, 4, 5};
    block.Process(element);
    // The dry signal is held back by the 3 samples that the element reports, so switching between
    // the two doesn't shift the sound in time.
    EXPECT_EQ(block[0], (std::vector<float>{0, 0, 0, 1, 2}));
    EXPECT_EQ(host.GetProcessingMemoryInUse(), 0u);

    element.latency = 1001; // above the greatest that it has promised
    Block next(2, 2);
    next.Process(element);
    // The delay stays at 3: the first block ended with 1 and 2, and 3 and 4 follow.
    EXPECT_EQ(next[0], (std::vector<float>{3, 4}));
}

TEST_F(ElementProcessing, LeavesSamplesAloneThatItOnlyReads) {
    GainElement element(&host);
    element.SetParam(ElementThreadID::Audio, GainElement::Level, 2.0f);
    element.writesOutput = false;
    element.SetFixedBlockSize(64);
    Block block(2, 128, 1);
    block.Process(element);
    EXPECT_EQ(element.blocks, (std::vector<std::uint32_t>{64, 64}));
    // The gain of 2 was applied to something else than the caller's samples. A result copied back
    // would show as 2, and a delayed one as 0.
    EXPECT_EQ(block[0][0], 1);
}

TEST_F(ElementProcessing, ResetsOnceUntilItHasProcessedAgain) {
    GainElement element(&host);
    element.ResetProcessingState();
    element.ResetProcessingState();
    Block(2, 0).Process(element); // no audio
    element.ResetProcessingState();
    // The first call resets. The second finds nothing processed since then, and a block without
    // samples doesn't count as processing either.
    EXPECT_EQ(element.resets, 1u);
    // Resets even though nothing was processed in between.
    element.ForceReset();
    EXPECT_EQ(element.resets, 2u);
    Block(2, 1).Process(element);
    element.ResetProcessingState();
    EXPECT_EQ(element.resets, 3u);
}

// Agrees to changes of its sample rate and channels. A plain GainElement keeps its own, as the end
// of the test below shows.
class Reconfigurable : public GainElement {
public:
    using GainElement::GainElement;

    bool CanChangeAudioConfiguration() const override { return true; }

    unsigned changes = 0;

protected:
    void OnAudioConfigurationChanged() override { ++changes; }
};

TEST_F(ElementProcessing, FollowsAnotherAudioConfiguration) {
    Reconfigurable element(&host);
    element.EnableDryPath(true);
    element.SetAudioConfiguration(48000, DSP::ChannelConfig::Stereo);
    EXPECT_EQ(element.changes, 0u) << "nothing is new";

    const auto sixChannels = DSP::ChannelConfig(18);
    element.SetAudioConfiguration(96000, sixChannels);
    EXPECT_EQ(element.changes, 1u);
    // Has to hold before the block of six channels below can be passed in.
    ASSERT_EQ(element.GetChannelCount(), 6u);
    element.SetParam(ElementThreadID::Audio, GainElement::Level, 2.0f);
    SetActive(element, false);
    Block block(6, 10, 1);
    block.Process(element);
    // With Level at 2, a 1 in the last channel must be the dry signal, so the dry path has grown
    // along with the channels.
    EXPECT_EQ(block[5][9], 1);

    GainElement fixed(&host);
    fixed.SetAudioConfiguration(96000, sixChannels);
    EXPECT_EQ(fixed.GetSampleRate(), 48000);
}

TEST_F(ElementProcessing, BracketsNestAndReachInnerElements) {
    class Counter : public Wrapper {
    public:
        using Wrapper::Wrapper;
        int begins = 0, ends = 0;

    protected:
        void OnBeginParamChanges() override { ++begins; }

        void OnEndParamChanges() override { ++ends; }
    } element(&host);

    for (int i = 0; i < 3; ++i)
        element.BeginParamChanges();
    // The outermost bracket alone is passed on, so inner stands at 1 while the outer depth is 3.
    EXPECT_EQ(element.inner.GetParamChangeDepth(), 1u);
    for (int i = 0; i < 3; ++i)
        element.EndParamChanges();
    EXPECT_EQ(element.begins, 1);
    EXPECT_EQ(element.ends, 1);
    // One end too many must be ignored. The depth is unsigned and would wrap round to a huge
    // number below 0.
    element.EndParamChanges();
    EXPECT_EQ(element.GetParamChangeDepth(), 0u);
    EXPECT_EQ(element.inner.GetParamChangeDepth(), 0u);
}

TEST(ChannelConfig, CountsTheChannelsOfEveryCode) {
    // A code is not a count: 0 has one channel and 14 has ten. For 37, 47 and 50 the count is 0.
    const std::pair<unsigned, unsigned> cases[] = {{0, 1},   {1, 2},  {14, 10}, {15, 3}, {20, 8},
                                                   {36, 24}, {37, 0}, {46, 9},  {47, 0}, {50, 0}};
    for (const auto& [code, channels] : cases)
        EXPECT_EQ(DSP::GetChannelCount(DSP::ChannelConfig(code)), channels) << "code " << code;
}

} // namespace
