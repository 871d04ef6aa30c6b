/*
 * Sends ramps and short inputs through the delays, where each output value tells which input frame
 * it came from. ChannelDelay takes its first length at once but crossfades to a later one while it
 * runs. The smoothed gain and the fixed delay line are checked on their own.
 */
#include "DSP/Primitives/ChannelDelay.h"

#include "DSP/Primitives/DelayLine.h"
#include "DSP/Primitives/DryWetMixState.h"

#include <gtest/gtest.h>

#include <numeric>
#include <vector>

namespace {

// Sends the ramp from, from + 1, ... through.
std::vector<float> run(DSP::ChannelDelay& delay, float from, std::uint32_t frames) {
    // The -1 would show any frame that Process didn't write.
    std::vector<float> input(frames), output(frames, -1);
    std::iota(input.begin(), input.end(), from);
    delay.Process(frames, input.data(), output.data());
    return output;
}

TEST(ChannelDelay, DelaysBlocksOfAnyLength) {
    for (const std::uint32_t length : {0u, 1u, 37u, 100u}) {
        DSP::ChannelDelay delay(100);
        delay.SetDelay(length); // takes effect at once
        std::uint32_t position = 0;
        for (const std::uint32_t frames : {10u, 250u, 101u, 1u, 99u, 200u}) {
            // The ramp starts at 1, so 0 can only mean that nothing has arrived yet. With a delay
            // of 37, position 37 is the first to give 1.
            const auto output = run(delay, 1 + float(position), frames);
            for (std::uint32_t i = 0; i < frames; ++i, ++position)
                ASSERT_EQ(output[i], position < length ? 0 : float(position - length + 1))
                    << "delay " << length << " at " << position;
        }
    }
}

TEST(ChannelDelay, FadesToAnotherDelayWhileItRuns) {
    DSP::ChannelDelay delay(300);
    delay.SetDelay(100);
    run(delay, 1, 1000);
    delay.SetDelay(300);
    delay.SetDelay(301); // more than there is room for
    // The request for 301 is ignored and the 300 before it stands.
    EXPECT_EQ(delay.GetDelay(), 300u);

    const auto output = run(delay, 1001, 500);
    // The fade lasts 128 frames. Frame 0 is 1/128 of the way from 901 (delay 100) to 701 (delay
    // 300), frame 63 is halfway from 964 to 764, and frame 127 has only the new delay.
    EXPECT_FLOAT_EQ(output[0], 901 - 200.0f / 128);
    EXPECT_FLOAT_EQ(output[63], 964 - 100);
    EXPECT_EQ(output[127], 1001 + 127 - 300);
    EXPECT_EQ(output[499], 1001 + 499 - 300);

    delay.Reset();
    EXPECT_EQ(delay.GetDelay(), 300u);
    // The first input arrives at index 300, so a value at 299 would be left from before the Reset.
    EXPECT_EQ(run(delay, 1, 301)[299], 0);
}

TEST(SmoothedGain, ReachesItsTarget) {
    DSP::SmoothedGain gain{.target = 0.7f, .current = 0, .coefficient = 0.01f};
    EXPECT_FLOAT_EQ(gain.Advance(), 0.007f);
    for (int i = 0; i < 10000; ++i)
        gain.Advance();
    // Exact equality is meant: steps of a hundredth of the rest alone would round away shortly
    // before the target.
    EXPECT_EQ(gain.current, 0.7f);
}

TEST(DelayLine, DelaysByItsTime) {
    EXPECT_EQ(DSP::DelayLine(44100, 10).GetLength(), 441u);
    EXPECT_EQ(DSP::DelayLine(44100, 0).GetLength(), 0u);
    // 2.5 ms are 2.5 frames here and become 3 whole ones.
    DSP::DelayLine line(1000, 2.5f);
    const float input[] = {1, 2, 3, 4, 5};
    float output[5];
    line.Process(5, input, output);
    EXPECT_EQ(std::vector(output, output + 5), (std::vector<float>{0, 0, 0, 1, 2}));
}

} // namespace
