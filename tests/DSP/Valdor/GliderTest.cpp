/*
 * Checks how a coefficient moves to a new target, alone and in a bank. Set either jumps or plans a
 * number of steps from a time, the sample rate and the pace. Step then moves the value, and the
 * last one lands on the target itself, so the tests can ask for exact equality.
 */
#include "DSP/Valdor/CoefficientMultiGlider.h"

#include <gtest/gtest.h>

namespace DSP::Valdor {
namespace {

TEST(GliderTest, ReachesItsTargetExactlyOnTheLastStep) {
    // Blocks are counted at 48000 Hz, and there is always at least one step.
    struct {
        float seconds;
        Pace pace;
        // 0.05 s are 2400 samples, and 2400 / 75 makes 32 samples to a block; 4.8 samples still
        // take one step.
        unsigned steps;
    } const cases[] = {
        {0.05f, Pace::EveryBlock, 75}, {0.05f, Pace::EverySample, 2400}, {1e-4f, Pace::EveryBlock, 1}};

    for (const auto& [seconds, pace, steps] : cases) {
        CoefficientGlider glider(48000, 0.3f);
        glider.Set(false, 0.7f, seconds, pace);
        EXPECT_EQ(glider.GetStepsLeft(), steps);
        for (unsigned i = 1; i < steps; ++i)
            glider.Step();
        EXPECT_LT(glider.GetValue(), 0.7f);
        glider.Step();
        EXPECT_EQ(glider.GetValue(), 0.7f);
        EXPECT_TRUE(glider.IsResting());
    }
}

TEST(GliderTest, JumpsWhereThereIsNothingToGlide) {
    CoefficientGlider glider(48000);
    glider.Set(true, 1, 0.1f, Pace::EverySample);
    EXPECT_EQ(glider.GetValue(), 1);
    glider.Set(false, 2, 0, Pace::EverySample);
    EXPECT_EQ(glider.GetValue(), 2);
    glider.Set(false, 5, 0.1f, Pace::EverySample);
    // No Step has followed the line before, so the value is still 2.
    glider.Set(false, 2, 0.1f, Pace::EverySample); // back to where it still is
    EXPECT_TRUE(glider.IsResting());
    EXPECT_EQ(glider.GetTarget(), 2);
}

TEST(GliderTest, FillsABlockWithTheValuesBeforeEachStep) {
    CoefficientMultiGlider bank(2, 48000, 1);
    bank.Set(false, 0, 0, 0.0002f, Pace::EverySample); // ten steps
    float block[blockSize];
    bank.FillBlock(0, block);
    for (unsigned i = 0; i < blockSize; ++i)
        EXPECT_NEAR(block[i], i < 10 ? 1 - 0.1f * float(i) : 0, 1e-6f) << i;
    EXPECT_TRUE(bank.GetValue(0) == 0);
    EXPECT_EQ(bank.GetValue(1), 1);
}

} // namespace
} // namespace DSP::Valdor
