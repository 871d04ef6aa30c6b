/*
 * Checks a model of the ear that turns power spectra, frame by frame, into excitation on bands a
 * quarter of a Bark wide. The model remembers earlier frames, so results depend on the whole
 * sequence since Setup or Reset. Tests compare the last frame of several sequences with reference
 * numbers, check decay into silence and the return to a fresh state, and look at the division into
 * bands.
 */
#include "DSP/Primitives/Spectral/Psychoacoust.h"

#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <cmath>

// Expected numbers come from a plain numpy model of the same ear.

namespace {

constexpr std::uint32_t bins = 1025;

// A rippled floor with a growing peak; the fourth frame is silence.
DSP::MultichannelBuffer<float> makeSpectrum(int frame) {
    DSP::MultichannelBuffer<float> power(1, bins);
    if (frame == 3)
        return power;
    for (std::uint32_t k = 0; k < bins; ++k)
        power.GetChannel(0)[k] = static_cast<float>(1e-6 * (1.1 + std::cos(0.05 * (frame + 1) * k)));
    // Bin 100 lies at 100 * 48000 / 2048 = 2344 Hz, and its power rises by 0.02 with each frame,
    // far above a floor of about a millionth.
    power.GetChannel(0)[100] = 0.02f * float(frame + 1);
    power.GetChannel(0)[101] = 0.01f;
    return power;
}

TEST(Psychoacoust, GivesTheExcitationOfASpectrum) {
    const DSP::Psychoacoust::Settings common{.sampleRate = 48000, .blockSize = 512, .fftSize = 2048};
    auto steep = common;
    steep.lowFrequencySpreading = true;
    auto slow = common;
    slow.fullEarWeighting = slow.internalNoise = slow.attackSlowed = true;
    auto emphasized = steep;
    emphasized.emphasisAmount = 1;

    // Only some of the 121 bands are compared, more closely spaced around band 56, where the peak
    // shows, and including both ends.
    static constexpr std::size_t bands[] = {0, 10, 30, 50, 56, 60, 90, 120};

    const struct {
        DSP::Psychoacoust::Settings settings;
        int frames;
        // Valid for the last frame only. Four frames end on the silent one, so those rows show
        // what is left of the sound before; nine frames go on through the silence.
        double expected[std::size(bands)];
    } cases[] = {
        {steep, 4, {29396.93, 5601.444, 6292.2, 36268.61, 1.252191e+07, 2325931, 16433.31, 1.413989}},
        {slow, 4, {27041.26, 2635.438, 14895.37, 172093, 6.645517e+07, 1.264818e+07, 93856.92, 10.6828}},
        {emphasized, 9, {783691, 208815.6, 291633, 466545.7, 1.009448e+08, 2.517598e+07, 1107743, 160.9548}},
    };

    for (const auto& test : cases) {
        DSP::Psychoacoust model;
        model.Setup(test.settings);
        ASSERT_EQ(model.GetBandCount(), 121u);
        DSP::MultichannelBuffer<float> excitation(1, 121);
        for (int frame = 0; frame < test.frames; ++frame) {
            const auto power = makeSpectrum(frame);
            TestSupport::RealtimeGuard guard;
            model.Process(power.GetView(), excitation.GetView());
            EXPECT_STREQ(guard.Violation(), nullptr);
        }
        // The ratio is compared with 1, because the values run from about 1 to 100 million and no
        // absolute tolerance would suit them all.
        for (std::size_t i = 0; i < std::size(bands); ++i)
            EXPECT_NEAR(excitation.GetChannel(0)[bands[i]] / test.expected[i], 1, 1e-3) << bands[i];
    }
}

TEST(Psychoacoust, FallsSilentAndForgets) {
    DSP::Psychoacoust model;
    model.Setup({.sampleRate = 48000, .blockSize = 512, .fftSize = 2048});
    DSP::MultichannelBuffer<float> first(1, 121), excitation(1, 121);
    model.Process(makeSpectrum(0).GetView(), first.GetView());
    // After 2000 silent frames the excitation rests on a small floor of 1e-18 instead of reaching
    // zero.
    for (int i = 0; i < 2000; ++i)
        model.Process(makeSpectrum(3).GetView(), excitation.GetView());
    for (const float value : excitation.GetView()[0])
        EXPECT_NEAR(value, 1e-18f, 1e-22f);

    // A different frame disturbs the memory first; after the reset the result must equal that of
    // the newly set up model to the last bit.
    model.Process(makeSpectrum(1).GetView(), excitation.GetView());
    model.Reset();
    model.Process(makeSpectrum(0).GetView(), excitation.GetView());
    for (std::uint32_t b = 0; b < 121; ++b)
        EXPECT_EQ(excitation.GetChannel(0)[b], first.GetChannel(0)[b]) << b;
}

TEST(Psychoacoust, DividesTheAudibleRangeIntoQuarterBarks) {
    for (const auto& [rate, count] :
         {std::pair(22050.0f, 99u), {32000, 110}, {44100, 119}, {48000, 121}, {96000, 140}, {192000, 160}})
        EXPECT_EQ(DSP::Psychoacoust::CountBands(rate), count) << rate;
    const auto bands = DSP::Psychoacoust::MakeBarkBands(48000);
    EXPECT_EQ(bands[0].lowerHz, 0);
    // The centre lies a little below 11.6095 Hz, the mean of the edges, so it is not simply
    // halfway in hertz.
    EXPECT_NEAR(bands[0].centreHz, 11.607, 0.001);
    EXPECT_NEAR(bands[0].upperHz, 23.219, 0.001);
    // Neighbours share the very same edge, so no frequency falls between two bands or into both.
    EXPECT_EQ(bands[7].upperHz, bands[8].lowerHz);
}

} // namespace
