/*
 * Checks how a magnitude spectrum is divided into peaks, each with the valleys around it, its
 * area, its height relative to the others and a position between bins. Analyze works on one
 * channel and returns its peaks; the regions and peaks of that channel can be asked for
 * afterwards, and analysing another channel must leave them alone.
 */
#include "DSP/Primitives/Spectral/SpectralPeaks.h"

#include <gmock/gmock.h>

namespace {

using Utils::SpectralPeaks;

TEST(SpectralPeaks, DescribesPeaksAndTheirSurroundings) {
    //                              0  1  2  3  4  5  6  7  8  9 10 11 12 13 14 15
    const std::vector<float> spectrum{4, 2, 1, 6, 7, 8, 6, 2, 1, 1, 2, 5, 5, 4, 6, 3};
    SpectralPeaks analysis(16);
    const auto peaks = analysis.Analyze(spectrum.data());
    // Areas include both valley bins, so the 1 at bin 8 counts for two peaks: bins 2 to 8 add up
    // to 31 and bins 8 to 15 to 27. The ratios fit a peak's height over the highest other one, 8 /
    // 6 for the middle peak. Its position is the top of a parabola through 7, 8 and 6, which lies
    // 1/6 below bin 5.
    const SpectralPeaks::Peak expected[] = {
        {0, 0, 2, 7, 0.5f, 0.25f},
        {5, 2, 8, 31, 4 / 3.0f, 5 - 1 / 6.0f}, // its slopes are higher than its neighbours
        {14, 8, 15, 27, 0.75f, 14 - 0.1f}};    // the plateau before it isn't a peak
    ASSERT_EQ(peaks.size(), 3u);
    for (std::size_t i = 0; i < 3; ++i) {
        EXPECT_EQ(peaks[i].bin, expected[i].bin) << i;
        EXPECT_EQ(peaks[i].leftValley, expected[i].leftValley) << i;
        EXPECT_EQ(peaks[i].rightValley, expected[i].rightValley) << i;
        EXPECT_FLOAT_EQ(peaks[i].area, expected[i].area) << i;
        EXPECT_FLOAT_EQ(peaks[i].ratio, expected[i].ratio) << i;
        EXPECT_FLOAT_EQ(peaks[i].position, expected[i].position) << i;
    }
}

TEST(SpectralPeaks, AlwaysFindsOne) {
    const struct {
        std::vector<float> spectrum;
        std::uint32_t bin;
        // A flat spectrum yields its middle bin without an offset. The 5 in the last bin doesn't
        // count as a peak, and a peak at bin 0 is put at 0.25.
        float position;
    } cases[] = {{{1, 1, 1, 1, 1}, 2, 2}, {{3, 2, 1, 2, 5}, 0, 0.25f}, {{1}, 0, 0.25f}};

    for (const auto& c : cases) {
        SpectralPeaks analysis(std::uint32_t(c.spectrum.size()));
        const auto peaks = analysis.Analyze(c.spectrum.data());
        ASSERT_EQ(peaks.size(), 1u);
        EXPECT_EQ(peaks[0].bin, c.bin);
        EXPECT_EQ(peaks[0].position, c.position);
        EXPECT_EQ(peaks[0].ratio, 0);
    }
}

TEST(SpectralPeaks, PartsTheSpectrumOfEachChannelAtItsValleys) {
    SpectralPeaks analysis(8, 2);
    const float first[] = {1, 5, 2, 1, 2, 6, 3, 2}, second[] = {4, 3, 2, 1, 1, 1, 1, 1};
    analysis.Analyze(first, 0);
    analysis.Analyze(second, 1);
    std::vector<std::uint32_t> regions;
    for (std::uint32_t bin = 0; bin < 8; ++bin)
        regions.push_back(analysis.GetRegion(bin, 0));
    // The valley at bin 3 already belongs to the peak on its right.
    EXPECT_EQ(regions, std::vector<std::uint32_t>({0, 0, 0, 1, 1, 1, 1, 1}));
    EXPECT_EQ(analysis.GetPeaks(0).size(), 2u);
    EXPECT_EQ(analysis.GetPeaks(1).size(), 1u);
    EXPECT_EQ(analysis.GetRegion(7, 1), 0u);
}

} // namespace
