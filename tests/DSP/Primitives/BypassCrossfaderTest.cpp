/*
 * Fades between a dry signal of 0 and a wet one of 1, so that each output sample is itself the wet
 * share. The fader keeps its place between blocks, and the first block or a Reset makes it jump.
 */
#include "DSP/Primitives/BypassCrossfader.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

// Dry is 0, wet is 1.
std::vector<float> mix(DSP::BypassCrossfader& fader, std::uint32_t frames) {
    const std::vector<float> dry(frames, 0);
    std::vector<float> wet(frames, 1);
    const float* const dryChannels[] = {dry.data()};
    // The wet buffer is also the output.
    float* const wetChannels[] = {wet.data()};
    fader.Process(frames, dryChannels, wetChannels);
    return wet;
}

TEST(BypassCrossfader, FadesOverItsLengthAndJumpsAfterAReset) {
    DSP::BypassCrossfader fader(1, 100);
    fader.SetBypassed(true);
    EXPECT_EQ(mix(fader, 1)[0], 0) << "in the first block there is nothing to fade from";

    fader.SetBypassed(false);
    auto output = mix(fader, 150);
    EXPECT_EQ(output[0], 0);
    // The fade moves by 1/100 a frame, so frame 50 is halfway.
    EXPECT_NEAR(output[50], 0.5, 1e-6);
    EXPECT_LT(output[99], 1);
    EXPECT_EQ(output[100], 1);

    fader.Reset(true);
    EXPECT_EQ(mix(fader, 1)[0], 0);
}

TEST(BypassCrossfader, TurnsBackWhereItIs) {
    DSP::BypassCrossfader fader(1, 100);
    mix(fader, 1);
    fader.SetBypassed(true);
    const float before = mix(fader, 30).back();
    fader.SetBypassed(false);
    // Thirty frames brought the share down to about 0.7, so the way back takes about 31 frames and
    // not the full 100.
    const auto output = mix(fader, 40);
    EXPECT_NEAR(output[0], before, 0.03) << "no jump";
    EXPECT_LT(output[30], 1);
    EXPECT_EQ(output[31], 1);
}

} // namespace
