/*
 * Runs sines through the state variable filter and compares the result with the direct form of the
 * same sections, with the unfiltered sine, or with a run without saturation. The helper feeds two
 * channels in blocks of 100 frames and returns the first. Coefficients set before any processing
 * apply from the first sample, while a change after that glides, and the tests depend on this
 * difference.
 */
#include "DSP/Primitives/Filter/SVFIIRFilter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

using namespace DSP;

namespace {

// A bell of 12 dB, and a low-pass.
constexpr FilterSection bell{1.1178, -1.8478, 0.7622, 1, -1.8478, 0.88};
// The fourth coefficient, a0, is 2 here, so the filter has to normalise the section.
constexpr FilterSection lowPass{0.02, 0.04, 0.02, 2, -3, 1.16};

// The number of frames must be a multiple of 100, or the last block would run past the vectors.
// The phase starts at 0 in every call, while the filter keeps its state between calls.
std::vector<double> process(SVFIIRFilter& filter, std::size_t frames, double amplitude, double step = 0.1) {
    std::vector<double> left(frames), right(frames);
    for (std::size_t i = 0; i < frames; ++i) {
        left[i] = amplitude * std::sin(step * i);
        right[i] = -left[i];
    }
    for (std::size_t i = 0; i < frames; i += 100) {
        double* const channels[] = {&left[i], &right[i]};
        filter.Process(100, channels);
    }
    return left;
}

TEST(SVFIIRFilter, EqualsTheSectionsItIsGiven) {
    SVFIIRFilter filter(2, 6, 48000);
    filter.SetCoefficients(std::vector{bell, lowPass});
    const auto output = process(filter, 2000, 1);

    std::vector<double> expected(2000);
    for (std::size_t i = 0; i < expected.size(); ++i)
        expected[i] = std::sin(0.1 * i);
    for (const auto& s : {bell, lowPass}) {
        // Direct form with the order b0, b1, b2, a0, a1, a2. The output of one section is the
        // input of the next.
        double x1 = 0, x2 = 0, y1 = 0, y2 = 0;
        for (double& sample : expected) {
            const double y = (s[0] * sample + s[1] * x1 + s[2] * x2 - s[4] * y1 - s[5] * y2) / s[3];
            x2 = std::exchange(x1, sample);
            y2 = std::exchange(y1, y);
            sample = y;
        }
    }
    for (std::size_t i = 0; i < expected.size(); ++i)
        ASSERT_NEAR(output[i], expected[i], 1e-9) << i;
}

TEST(SVFIIRFilter, GlidesWithoutClicksAndRestsTransparent) {
    SVFIIRFilter filter(2, 6, 48000);
    // The filter has to have run once, or the coefficients below would apply at once instead of
    // gliding.
    process(filter, 100, 1);
    const auto largestStep = [](const std::vector<double>& samples) {
        double largest = 0;
        for (std::size_t i = 1; i < samples.size(); ++i)
            largest = std::max(largest, std::fabs(samples[i] - samples[i - 1]));
        return largest;
    };
    // 800 whole periods keep the phase from call to call.
    const double step = 2 * M_PI / 100;
    // No section is set yet, so this is the largest step of the plain sine, about 0.063.
    const auto settled = largestStep(process(filter, 1000, 1, step));
    filter.SetCoefficients(std::vector{bell});
    const auto rising = process(filter, 80000, 1, step);
    EXPECT_NEAR(rising[0], 0, 1e-3);
    // A gain of 12 dB is a factor of 3.98, so a settled bell can enlarge the steps by nearly 4.
    // The limit of 4.2 leaves little room for a click.
    EXPECT_LT(largestStep(rising), 4.2 * settled);
    filter.SetCoefficients({});
    // The first sample after the change has to join the last one before it. The 480000 frames, 10
    // s, then give the filter time to come to rest.
    EXPECT_NEAR(process(filter, 480000, 1, step)[0], rising.back(), 4.2 * settled);
    const auto output = process(filter, 1000, 1, step);
    for (std::size_t i = 0; i < output.size(); ++i)
        ASSERT_EQ(output[i], std::sin(step * i));
}

TEST(SVFIIRFilter, SaturatesEachHalfOfTheWaveByItself) {
    const auto process1 = [](double positive, double negative, double amplitude) {
        SVFIIRFilter filter(2, 1, 48000);
        filter.SetCoefficients(std::vector{lowPass});
        filter.SetSaturation(positive, negative);
        auto samples = process(filter, 6300, amplitude);
        // Drops the transient. The remaining 3300 frames hold about 52 periods, enough to meet
        // both peaks closely.
        samples.erase(samples.begin(), samples.begin() + 3000);
        return std::pair(std::ranges::max(samples) / amplitude, -std::ranges::min(samples) / amplitude);
    };
    const auto [high, low] = process1(0, 0, 1);
    // At an amplitude of 1e-6 the saturation has next to no effect, so the gain has to equal the
    // linear one.
    const auto [quietHigh, quietLow] = process1(10, 10, 1e-6);
    EXPECT_NEAR(quietHigh, high, 1e-4 * high);
    const auto [drivenHigh, drivenLow] = process1(10, 10, 1);
    EXPECT_GT(std::fabs(drivenHigh - high), 0.1 * high);
    EXPECT_NEAR(drivenHigh, drivenLow, 0.01 * high);
    // Only the negative half is driven, so the two peaks have to differ.
    const auto [unevenHigh, unevenLow] = process1(0, 10, 1);
    EXPECT_GT(std::fabs(unevenHigh - unevenLow), 0.05 * high);
}

} // namespace
