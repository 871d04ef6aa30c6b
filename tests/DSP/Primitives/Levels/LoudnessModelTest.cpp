/*
 * Runs the loudness model on one channel and one frame at a time. Two helpers lay a view over a
 * single float, build the model's parameters from one frequency and return what the model wrote,
 * so each table row below is one band on its own. Levels are listed in decibels and pass through
 * power() first, because the model takes power. The last test checks the piecewise linear table
 * separately.
 */
#include "DSP/Primitives/Levels/LoudnessModel.h"

#include "DSP/Primitives/Levels/PiecewiseLinearTable.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

float power(float decibels) { return std::pow(10.0f, decibels / 10); }

float specificLoudness(float frequency, float excitation) {
    // The view lies over the by-value parameter and is both input and output, so the loudness
    // replaces the excitation in the same float.
    float* const channel = &excitation;
    const DSP::MultichannelBufferView<float> view(1, 1, &channel);
    computeSpecificLoudness(DSP::LoudnessModelParameters(std::span(&frequency, 1)), view, view);
    return excitation;
}

float partialLoudness(float frequency, float signal, float masker) {
    float* const signalChannel = &signal;
    float* const maskerChannel = &masker;
    const DSP::MultichannelBufferView<float> view(1, 1, &signalChannel);
    // The signal's view is also the output, so the model must have finished reading a value before
    // it writes there; the masker has its own view.
    computePartialLoudness(DSP::LoudnessModelParameters(std::span(&frequency, 1)), view,
                           DSP::MultichannelBufferView<float>(1, 1, &maskerChannel), view);
    return signal;
}

// Expected numbers come from the published equations in double precision.

TEST(LoudnessModel, ComputesSpecificLoudness) {
    const struct {
        float frequency, decibels, sone;
    } cases[] = {{50, 40, 0.08974489f}, {50, 105, 16.34623f},    {224, 0, 0.0004160346f},
                 {224, 40, 0.4044954f}, {1000, 0, 0.002299677f}, {1000, 40, 0.4636662f},
                 {1000, 105, 16.34623f}};

    for (const auto& c : cases)
        EXPECT_NEAR(specificLoudness(c.frequency, power(c.decibels)), c.sone, 1e-5f * c.sone + 1e-7f)
            << c.frequency << " Hz, " << c.decibels << " dB";
    EXPECT_EQ(specificLoudness(50, 0), 0);
}

TEST(LoudnessModel, ComputesPartialLoudness) {
    const struct {
        float frequency, signal, masker, sone;
    } cases[] = {{50, 60, 50, 0.003817433f},   {224, 60, 65, 0.001282968f},   {1000, 60, 30, 1.330838f},
                 {1000, 40, 60, 1.967108e-6f}, {1000, 95, 102, 0.001962588f}, {1000, 104, 90, 13.75848f}};

    for (const auto& c : cases)
        EXPECT_NEAR(partialLoudness(c.frequency, power(c.signal), power(c.masker)), c.sone,
                    1e-4f * c.sone + 1e-7f)
            << c.frequency << " Hz, " << c.signal << " dB beside " << c.masker << " dB";
    EXPECT_EQ(partialLoudness(1000, 0, power(40)), 0);
}

TEST(LoudnessModel, LoudnessNeverFallsBelowSilence) {
    for (float masker = 20; masker <= 120; masker += 5) // just above the masked threshold
        EXPECT_GT(partialLoudness(1000, power(masker - 2.99f), power(masker)), 0) << masker << " dB";
}

TEST(PiecewiseLinearTable, GoesOnBeyondItsEnds) {
    // The points are given out of order on purpose, and the table has to sort them by x.
    const DSP::PiecewiseLinearTable table({{3, 30}, {1, 10}, {2, 40}});

    // Beyond the ends the outermost segments go on: at 0 the slope of 30 between x = 1 and 2 gives
    // 10 - 30 = -20, and at 5 the slope of -10 gives 30 - 20 = 10.
    const struct {
        float x, y;
    } cases[] = {{0, -20}, {1, 10}, {1.5f, 25}, {2, 40}, {3, 30}, {5, 10}};

    for (const auto& c : cases)
        EXPECT_FLOAT_EQ(table(c.x), c.y) << c.x;
}

} // namespace
