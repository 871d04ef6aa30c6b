/*
 * Checks two smoothers with Hann weights, one that takes a value per tick and one that works on a
 * whole array. A half length of n gives 2n + 1 weights that add up to one, so a constant input
 * must come out unchanged once it fills the window.
 */
#include "DSP/Primitives/Spectral/RunningHann.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace {

TEST(RunningHann, RisesToAStepAlongTheWindow) {
    DSP::RunningHann smoother(6);
    float output[14];
    for (float& value : output)
        value = smoother.Tick(1);
    // Half length 6 gives 13 weights of (1 - cos(2 pi (e + 0.5) / 13)) / 13. The first is 0.00224;
    // output[6] has the first six, 0.4231, plus the middle one, 2 / 13.
    EXPECT_NEAR(output[0], 0.00224, 1e-5);
    EXPECT_NEAR(output[6], 0.5769, 1e-4);
    EXPECT_NEAR(output[11], 0.99776, 1e-5);
    EXPECT_NEAR(output[12], 1, 1e-6);
    EXPECT_NEAR(output[13], 1, 1e-6);
}

TEST(RunningHann, KeepsAccurateForEver) {
    DSP::RunningHanns<float> smoothers;
    smoothers.Setup(2, 10, 0.5f);
    EXPECT_NEAR(smoothers[1].Tick(0.5f), 0.5f, 1e-6);
    // Huge inputs leave rounding errors behind that must not stay.
    for (int i = 0; i < 100000; ++i)
        smoothers[1].Tick(i % 7 ? 1e6f : -3e6f);
    // 42 ticks are two windows of 2 * 10 + 1 values, so no huge input is left in the window and a
    // deviation could only be accumulated rounding.
    float output = 0;
    for (int i = 0; i < 42; ++i)
        output = smoothers[1].Tick(0.25f);
    EXPECT_NEAR(output, 0.25f, 1e-6);
    smoothers.Reset();
    EXPECT_NEAR(smoothers[1].Tick(0.5f), 0.5f, 1e-6);

    DSP::RunningHann none(0);
    EXPECT_EQ(none.Tick(3), 3);
    EXPECT_EQ(none.Tick(-1), -1);
}

TEST(HannSmoothAcross, WeighsTheNeighboursAndMirrorsTheEnds) {
    std::vector<float> input(30);
    for (std::size_t i = 0; i < input.size(); ++i)
        input[i] = float(i * i % 11);
    constexpr int half = 5, width = 2 * half + 1;
    std::vector<float> output(input.size());
    DSP::HannSmoothAcross<float>(input, half, output.data());
    for (int i = 0; i < 30; ++i) {
        double expected = 0;
        for (int e = 0; e < width; ++e) {
            int from = i - half + e;
            // Mirrors with the end value repeated: -1 reads 0 and -2 reads 1, while 30 reads 29
            // and 31 reads 28.
            from = from < 0 ? -from - 1 : from > 29 ? 59 - from : from;
            expected +=
                input[std::size_t(from)] * (1 - std::cos(2 * std::numbers::pi * (e + 0.5) / width)) / width;
        }
        EXPECT_NEAR(output[std::size_t(i)], expected, 1e-5) << i;
    }
    DSP::HannSmoothAcross<float>(input, 0, output.data());
    EXPECT_EQ(output, input);
}

} // namespace
