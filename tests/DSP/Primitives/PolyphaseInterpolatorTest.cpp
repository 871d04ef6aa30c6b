/*
 * Checks the Kaiser window against reference values, then the polyphase interpolator that is
 * designed with such a window. The interpolator's table has one set of taps for each fraction of a
 * sample, and an offset that says which tap falls on the sample at the whole position. One test
 * compares taps and offsets with known numbers, the other uses them to read a sine between its
 * samples.
 */
#include "DSP/Primitives/PolyphaseInterpolator.h"

#include "DSP/Primitives/KaiserWindow.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>

namespace {

TEST(KaiserWindow, HasNumpysValues) {
    const float expected[] = {0.036710892f, 0.23054433f, 0.55285177f, 0.86801716f, 1};
    // Starting from 2 rather than 1 shows that the window is multiplied into the data and does not
    // overwrite it.
    std::vector<float> window(9, 2.0f);
    DSP::ApplyKaiserWindow(window.data(), 9, DSP::KaiserNormalisation::None, 5);
    // The window is symmetric, so min(i, 8 - i) folds nine points onto the five expected values.
    for (std::size_t i = 0; i < 9; ++i)
        EXPECT_FLOAT_EQ(window[i], 2 * expected[std::min(i, 8 - i)]);

    std::fill(window.begin(), window.end(), 1.0f);
    DSP::ApplyKaiserWindow(window.data(), 8, DSP::KaiserNormalisation::Mean, 5);
    // Normalising by the mean keeps the sum of eight ones at 8; the ninth element lies outside the
    // window and is left out.
    EXPECT_NEAR(std::accumulate(window.begin(), window.end() - 1, 0.0f), 8, 1e-5);

    // A window of one point has no width to divide by, yet must leave the sample at 1.
    DSP::ApplyKaiserWindow(window.data() + 8, 1, DSP::KaiserNormalisation::Mean, 5);
    EXPECT_FLOAT_EQ(window[8], 1);
}

TEST(PolyphaseInterpolator, SplitsAWindowedSinc) {
    const auto result =
        DSP::designPolyphaseInterpolator({.phases = 4, .taps = {}, .cutoff = 0.9f, .beta = 7.5f});
    // Four phases give five entries, for 0/4 up to and including 4/4.
    ASSERT_EQ(result.table.size(), 5u);
    EXPECT_EQ(result.baseOffset, 8u);
    EXPECT_EQ(result.length, 10u);
    const std::vector<float> expected[] = {
        {-8.7208181e-05f, 0.0011304512f, -0.0049485831f, 0.013981196f, -0.029864721f, 0.051652846f,
         -0.074967008f, 0.093118713f, 0.89994721f, 0.093118713f, -0.074967008f, 0.051652846f, -0.029864721f,
         0.013981196f, -0.0049485831f, 0.0011304512f, -8.7208181e-05f},
        {0.00091556406f, -0.003600665f, 0.0084767699f, -0.013565428f, 0.012549445f, 0.0083774664f,
         -0.089441108f, 0.82404033f, 0.35089709f, -0.14937119f, 0.075486422f, -0.034871384f, 0.013188441f,
         -0.0035604529f, 0.00047428498f, 2.4889335e-05f}};
    for (std::size_t p = 0; p < 2; ++p) {
        ASSERT_EQ(result.table[p].taps.size(), expected[p].size());
        for (std::size_t i = 0; i < expected[p].size(); ++i)
            EXPECT_NEAR(result.table[p].taps[i], expected[p][i], 2e-7) << p << ", " << i;
    }
    EXPECT_EQ(result.table[0].offset, 8);
    EXPECT_EQ(result.table[1].offset, 7);
    // The last entry repeats the taps of the first with an offset one smaller, so its peak at tap
    // 8 reads the sample 8 - 7 = 1 further on.
    EXPECT_EQ(result.table[4].offset, 7);
    EXPECT_EQ(result.table[4].taps, result.table[0].taps) << "a whole sample on";
}

TEST(PolyphaseInterpolator, ReadsASineBetweenItsSamples) {
    const std::uint32_t phases = 64;
    const auto result =
        DSP::designPolyphaseInterpolator({.phases = phases, .taps = {}, .cutoff = 0.9f, .beta = 8});
    const auto sine = [](double time) { return std::sin(0.7 * time); };
    for (std::uint32_t p = 0; p <= phases; ++p) {
        const auto& phase = result.table[p];
        double sum = 0;
        // Tap number tap reads the sample at 100 + tap - offset, so the sum should be the sine at
        // 100 + p / phases.
        for (std::size_t tap = 0; tap < phase.taps.size(); ++tap)
            sum += phase.taps[tap] * sine(100.0 + double(tap) - phase.offset);
        EXPECT_NEAR(sum, sine(100 + double(p) / phases), 1e-3) << p;
    }
}

} // namespace
