/*
 * Checks that a gain curve over frequency is turned into a few equalizer bands, each with a
 * frequency, a gain and a Q. Begin takes the curve and says whether there is anything to fit;
 * Continue is then called until it reports the end. The curves are sums of bumps, and the bands
 * are compared with known values or limits.
 */
#include "DSP/Meter/EqCurveFitter.h"

#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>

namespace {

constexpr std::size_t gridSize = DSP::EqCurveFitter::gridSize;

// A bell in decibels over logarithmic frequency, which falls to 1/e of its height at a distance of
// octaves.
struct Bump {
    double frequency, decibels, octaves;
};

std::array<float, gridSize> makeCurve(const std::vector<Bump>& bumps) {
    std::array<float, gridSize> curve;
    for (std::size_t k = 0; k < gridSize; ++k) {
        // Grid points lie about 10.77 Hz apart. The lower limit of 1 keeps the logarithm finite at
        // k = 0.
        const double frequency = std::max(1.0, double(k) * 44100 / 4096);
        double decibels = 0;
        for (const auto& bump : bumps)
            decibels +=
                bump.decibels * std::exp(-std::pow(std::log2(frequency / bump.frequency) / bump.octaves, 2));
        // Decibels of amplitude: -6 becomes about 0.501.
        curve[k] = static_cast<float>(std::pow(10, decibels / 20));
    }
    return curve;
}

// False means that Begin found nothing to fit; Continue isn't called then.
bool fit(DSP::EqCurveFitter& fitter, std::span<const float, gridSize> curve, DSP::UnmaskBands& bands) {
    if (!fitter.Begin(curve, bands))
        return false;
    while (!fitter.Continue(bands)) {
    }
    return true;
}

TEST(EqCurveFitter, PutsBandsWhereTheCurveDeviates) {
    // Expected bands from numpy, with the same rule for peaks and widths.
    const struct {
        std::vector<Bump> bumps;
        DSP::UnmaskBands expected;
    } cases[] = {
        {{{80, -5, 0.8}}, {{32.2998f, 86.1328f}, {-0.90073f, -3.2667f}, {1.3262f, 1.0643f}}},
        {{{100, -6, .5}, {400, -4, .4}, {1000, 3, .3}, {3000, -9, .5}, {9000, -1.2, .3}},
         {{107.666f, 398.364f, 1001.29f, 3003.88f},
          {-1.9595f, -2.4837f, 3.7124f, -5.9864f},
          {0.89488f, 0.72872f, 1.0648f, 0.87861f}}},
        {{{150, -3, .2},
          {300, -3, .2},
          {600, -3, .2},
          {1200, -3, .2},
          {2400, -3, .2},
          {4800, -3, .2},
          {9600, -3, .2}},
         {{150.732f, 301.465f, 602.93f, 1205.86f, 2400.95f, 4801.9f, 9593.04f},
          {-0.86426f, -0.81944f, -0.71596f, -0.70917f, -0.72734f, -0.74036f, -1.3571f},
          {1.9934f, 1.305f, 1.2909f, 1.2812f, 1.255f, 1.1666f, 1.5834f}}},
    };

    DSP::EqCurveFitter fitter(10);
    DSP::UnmaskBands bands;
    // Makes room for ten bands before the guard starts, enough for the two to seven that follow.
    bands.Assign(10, 0);
    for (const auto& test : cases) {
        const auto curve = makeCurve(test.bumps);
        {
            TestSupport::RealtimeGuard guard;
            ASSERT_TRUE(fit(fitter, curve, bands));
            EXPECT_STREQ(guard.Violation(), nullptr);
        }
        ASSERT_EQ(bands.frequencies.size(), test.expected.frequencies.size());
        for (std::size_t i = 0; i < bands.frequencies.size(); ++i) {
            EXPECT_NEAR(bands.frequencies[i], test.expected.frequencies[i], 0.01);
            EXPECT_NEAR(bands.gains[i], test.expected.gains[i], 0.005);
            EXPECT_NEAR(bands.qs[i], test.expected.qs[i], 0.002);
        }
    }
}

TEST(EqCurveFitter, KnowsWhenThereIsNothingToDo) {
    DSP::EqCurveFitter fitter(2);
    DSP::UnmaskBands bands;
    // Old contents, which have to be gone even when there is nothing to fit.
    bands.Assign(2, 1);
    EXPECT_FALSE(fit(fitter, makeCurve({}), bands));
    EXPECT_TRUE(bands.frequencies.empty());
    EXPECT_FALSE(fit(fitter, makeCurve({{1000, -0.9, 2}}), bands));
    // The dip is about 8.8 dB deep at the grid point of 21.5 Hz but has faded to less than 0.01 dB
    // at 32.3 Hz.
    EXPECT_FALSE(fit(fitter, makeCurve({{22, -9, 0.2}}), bands)); // below 30 Hz

    // No more bands than asked for, and none beyond 6 dB.
    EXPECT_TRUE(fit(fitter, makeCurve({{300, -20, 0.5}, {1200, -20, 0.5}, {4800, -20, 0.5}}), bands));
    EXPECT_EQ(bands.frequencies.size(), 2u);
    EXPECT_EQ(*std::min_element(bands.gains.begin(), bands.gains.end()), -6);
}

} // namespace
