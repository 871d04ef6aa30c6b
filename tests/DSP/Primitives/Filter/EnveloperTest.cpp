/*
 * Feeds sines of amplitude 0.5 through the enveloper and expects a steady 0.5, then compares one
 * long call with many short ones.
 */
#include "DSP/Primitives/Filter/Enveloper.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numbers>
#include <vector>

namespace {

std::vector<float> sine(double frequency) {
    std::vector<float> samples(24000);
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] = float(0.5 * std::sin(2 * std::numbers::pi * frequency * double(i) / 48000));
    return samples;
}

TEST(Enveloper, ShowsTheAmplitudeOfASine) {
    for (const double frequency : {50, 440, 5000, 15000, 20000}) {
        auto samples = sine(frequency);
        samples[10] = std::numeric_limits<float>::quiet_NaN(); // does no lasting harm
        DSP::Enveloper().Process(std::uint32_t(samples.size()), samples.data(), samples.data());
        // The first 12000 samples, 0.25 s, are left for settling and for forgetting the NaN.
        for (std::size_t i = 12000; i < samples.size(); ++i)
            ASSERT_NEAR(samples[i], 0.5, 0.005) << frequency << " Hz, sample " << i;
    }
}

TEST(Enveloper, DoesNotDependOnTheBlocks) {
    const auto samples = sine(3000);
    std::vector<float> whole(1000), pieces(1000);
    DSP::Enveloper enveloper;
    enveloper.Process(1000, samples.data(), whole.data());
    // Without this the pieces would start from the state that the whole run left behind.
    enveloper.Reset();
    // Sizes run from 0 to 5 and start over, so empty calls are covered too, and the state has to
    // carry over exactly.
    for (std::uint32_t start = 0, size = 0; start < 1000; start += size, size = (size + 1) % 6) {
        size = std::min(size, 1000 - start);
        enveloper.Process(size, samples.data() + start, pieces.data() + start);
    }
    EXPECT_EQ(whole, pieces);
}

} // namespace
