/*
 * Feeds the spectral subtractor small made-up spectra and compares the subtracted source and the
 * estimated gain with known values. The gain is state that lasts from one Process call to the
 * next. The long test therefore drives one instance through convergence, silence, a broken
 * spectrum and a wrong size before it resets it. The order of those steps matters, since each
 * expects the gain that the earlier ones left.
 */
#include "DSP/Meter/SpectralSubtractor.h"

#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

namespace {

using DSP::SpectralSubtractor;
using Mode = DSP::SpectralSubtractionMode;

TEST(SpectralSubtractor, SubtractsInThreeWays) {
    const struct {
        Mode mode;
        // The values are powers. Linear squares the difference of the roots, so 0 and 0.25 give (0
        // - 0.5)^2 = 0.25. With the threshold, 1 and 0.81 give (1 - 0.9)^2 = 0.01, but a masker
        // above the source gives 0.
        float source, masker, expected;
    } cases[] = {
        {Mode::Power, 0.5f, 0.2f, 0.3f},
        {Mode::Power, 0.2f, 0.5f, 0},
        {Mode::Power, 3, 0.5f, 1},
        {Mode::Linear, 0, 0.25f, 0.25f},
        {Mode::Linear, 1, 0.25f, 0.25f},
        {Mode::LinearWithThreshold, 1, 0.81f, 0.01f},
        {Mode::LinearWithThreshold, 1, 0.25f, 0.5071f},
        {Mode::LinearWithThreshold, 0.25f, 1, 0},
    };

    for (const auto& test : cases) {
        SpectralSubtractor subtractor(4, 48000, 10);
        subtractor.SetGainEstimation(false);
        subtractor.SetMode(test.mode);
        // A transform of 4 has 4 / 2 + 1 = 3 bins.
        const std::vector<float> source(3, test.source), masker(3, test.masker);
        const auto result = subtractor.Process(source, masker);
        EXPECT_NEAR(result.source[1], test.expected, 1e-4) << &test - cases;
        EXPECT_EQ(result.masker[1], test.masker);
        EXPECT_EQ(subtractor.GetGain(), 1);
    }
}

TEST(SpectralSubtractor, KnowsItsModesByNumber) {
    EXPECT_EQ(DSP::ToSpectralSubtractionMode(2), Mode::LinearWithThreshold);
    EXPECT_THROW(DSP::ToSpectralSubtractionMode(3), std::runtime_error);
}

TEST(SpectralSubtractor, FindsTheMaskerByItsHighestPeaks) {
    constexpr std::size_t bins = 2049;
    std::vector<float> source(bins), masker(bins);
    for (std::size_t i = 0; i < 11; ++i) {
        masker[10 + 20 * i] = 0.1f + 0.01f * float(i);
        // A quarter of the power is half the amplitude, hence the gain of 0.5 that the loop
        // approaches.
        source[10 + 20 * i] = 0.25f * masker[10 + 20 * i];
    }
    source[10] = 100; // beside the lowest of eleven peaks, which doesn't count

    SpectralSubtractor subtractor(4096, 48000, 10);
    for (int i = 0; i < 3000; ++i) {
        TestSupport::RealtimeGuard guard;
        subtractor.Process(source, masker);
        EXPECT_STREQ(guard.Violation(), nullptr);
        if (i == 0) {
            // One step covers 4096 / 48000 s of the 10 s time constant, and 1 - exp(-0.008533) =
            // 0.008497 of the way from 1 to 0.5.
            EXPECT_NEAR(subtractor.GetGain(), 1 - 0.008497 * 0.5, 1e-5);
        }
    }
    EXPECT_NEAR(subtractor.GetGain(), 0.5, 1e-4);

    // Without peaks the gain stays.
    const std::vector<float> silence(bins);
    subtractor.Process(source, silence);
    EXPECT_NEAR(subtractor.GetGain(), 0.5, 1e-4);

    // A broken spectrum doesn't move it either.
    auto broken = masker;
    broken[10] = INFINITY;
    subtractor.Process(silence, broken);
    EXPECT_NEAR(subtractor.GetGain(), 0.5, 1e-4);

    // A spectrum of another size changes nothing.
    const auto before = subtractor.Process(source, masker).source[30];
    EXPECT_EQ(subtractor.Process(std::vector<float>(5, 1.0f), masker).source[30], before);

    subtractor.Reset();
    // Silence has no peaks to learn from, so this shows the gain Reset left.
    subtractor.Process(source, silence);
    EXPECT_EQ(subtractor.GetGain(), 1);
}

} // namespace
