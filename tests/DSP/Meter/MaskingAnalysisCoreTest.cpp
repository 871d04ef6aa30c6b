/*
 * Checks the numerical core of the masking analysis against values computed elsewhere. Analyze
 * takes the power spectra of a source and a masker and updates smoothed results for each band,
 * which the getters return; the loudness of the masker is computed separately on request. State
 * carries over from frame to frame until Reset.
 */
#include "DSP/Meter/MaskingAnalysisCore.h"

#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

using DSP::Meter::MaskingAnalysisCore;

constexpr std::uint32_t bins = 1025;

// A rippled floor with a growing peak; the fourth frame is silence.
std::vector<float> makeSpectrum(int frame) {
    std::vector<float> power(bins);
    if (frame == 3)
        return power;
    for (std::uint32_t k = 0; k < bins; ++k)
        power[k] = static_cast<float>(1e-6 * (1.1 + std::cos(0.05 * (frame + 1) * k)));
    // Bin 100 is at about 2344 Hz, and its power grows by 0.02 with each frame.
    power[100] = 0.02f * float(frame + 1);
    power[101] = 0.01f;
    return power;
}

TEST(MaskingAnalysisCore, MeasuresTheLossOfLoudness) {
    MaskingAnalysisCore core(48000, 2048, 512);
    ASSERT_EQ(core.GetBandCount(), 121u);
    for (int frame = 0; frame < 4; ++frame) {
        // Strong below 1.4 kHz, weak above.
        auto masker = makeSpectrum(frame == 2 ? 5 : frame + 1);
        for (std::uint32_t k = 0; k < bins; ++k)
            masker[k] *= k < 60 ? 30 : 0.1f;
        // Only the source falls silent at frame 3: the masker runs one frame ahead and takes
        // spectrum 5 where it would have met the silent one.
        const auto source = makeSpectrum(frame);
        TestSupport::RealtimeGuard guard;
        core.Analyze(source, masker);
        core.ComputeMaskerLoudness();
        EXPECT_STREQ(guard.Violation(), nullptr);
    }

    // From a plain numpy model.
    const struct {
        std::uint32_t band;
        double sourceLevel, partialLevel, masking, maskerLoudness;
    } expected[] = {
        {0, 9.19657, 0, 8.04821, 0.272332},       {10, 28.0916, 0, 25.4825, 0.837983},
        {30, 29.6812, 0, 26.619, 1.12929},        {50, 34.489, 24.1354, 6.43221, 0.603582},
        {56, 51.3599, 38.1184, 7.68034, 2.18271}, {60, 46.3351, 36.5638, 5.80517, 1.40953},
        {90, 32.1547, 24.5504, 4.27289, 0.45816}, {120, 3.02895, 2.51986, 0.251776, 0.000659753},
    };

    for (const auto& row : expected) {
        EXPECT_NEAR(core.GetSourceLevel()[row.band], row.sourceLevel, 0.01) << row.band;
        EXPECT_NEAR(core.GetPartialLevel()[row.band], row.partialLevel, 0.01) << row.band;
        EXPECT_NEAR(core.GetMasking()[row.band], row.masking, 0.01) << row.band;
        // Compared as a ratio, because an absolute tolerance of 0.01 would say nothing about the
        // 0.00066 of band 120.
        EXPECT_NEAR(core.ComputeMaskerLoudness()[row.band] / row.maskerLoudness, 1, 0.001) << row.band;
    }

    // With the history gone, a silent source has nothing that could be masked, however strong the
    // masker.
    core.Reset();
    core.Analyze(makeSpectrum(3), makeSpectrum(0));
    for (const float masking : core.GetMasking())
        EXPECT_EQ(masking, 0);
}

TEST(MaskingAnalysisCore, SmoothsAsItsOwnerWants) {
    using enum MaskingAnalysisCore::Output;
    // Each call measures one frame from rest in a new core. The ratio of two outputs then shows
    // their smoothing alone, about 0.263 for slow against fast, because the masking itself cancels
    // out.
    const auto measure = [](MaskingAnalysisCore::Output output) {
        MaskingAnalysisCore core(48000, 2048, 512);
        core.SetOutput(output);
        auto masker = makeSpectrum(1);
        for (float& power : masker)
            power *= 30;
        core.Analyze(makeSpectrum(0), masker);
        return core.GetMasking()[30];
    };
    EXPECT_NEAR(measure(Slow) / measure(Fast), 0.10117 / 0.38421, 1e-4);
    EXPECT_EQ(measure(Larger), measure(Fast));
}

TEST(MaskingAnalysisCore, ConvertsSoneToPhon) {
    // Two sone give 49.23 phon here, not the 50 of the usual rule of ten phon per doubling.
    const struct {
        float sone, phon;
    } cases[] = {{-1, 0}, {0, 0}, {0.0005f, 0}, {0.997f, 40}, {1, 40.0323f}, {2, 49.2308f}, {400, 122.5417f}};

    for (const auto& [sone, phon] : cases)
        EXPECT_NEAR(MaskingAnalysisCore::ToPhon(sone), phon, 1e-3);
}

} // namespace
