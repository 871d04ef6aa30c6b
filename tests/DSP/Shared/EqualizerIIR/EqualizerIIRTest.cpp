/*
 * Drives the whole equalizer by its parameters and judges it by the sound that comes out. The
 * fixture sends a sine through it in blocks and measures the settled level, while the host's
 * processingActive flag says whether audio counts as running. Parameters are set from the UI or
 * the Audio side, and the tests check that changes from both reach the filters, that the settings
 * of the UI keep up, and that switching, saturation and bad input do no lasting harm to the
 * signal.
 */
#include "DSP/Shared/EqualizerIIR/EqualizerIIR.h"

#include "DSP/Primitives/FilterDesign/IIRDesignSet.h"
#include "support/RealtimeGuard.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

#include <array>
#include <atomic>
#include <cmath>
#include <limits>
#include <numbers>
#include <thread>
#include <vector>

using namespace DSP;
using namespace DSP::Shared::EqualizerIIR;
using Equalizer = DSP::Shared::EqualizerIIR::EqualizerIIR;
using Param = Equalizer::Param;
using BandParam = Equalizer::BandParam;

namespace {

class EqualizerIIRTest : public testing::Test {
protected:
    // T has to be the parameter's own type, since it selects the SetParam() to call: float for
    // Gain, bool for Enable, unsigned for Shape. A plain 9 would be an int, hence the 9.0f in the
    // tests.
    template <typename T>
    void Set(BandParam param, std::uint32_t band, T value, ElementThreadID side = ElementThreadID::UI) {
        equalizer.SetParam<T>(side, equalizer.GetIndex(param, band), value);
    }

    // Lifts the bypass of the whole equalizer too; enabling a band alone leaves the sound
    // unchanged.
    void Activate(std::uint32_t band, float gain) {
        equalizer.SetParam<bool>(ElementThreadID::UI, Equalizer::GetIndex(Param::Bypass), false);
        Set(BandParam::Enable, band, true);
        Set(BandParam::Gain, band, gain);
    }

    // The gain in dB of a sine at the default frequency, once everything has settled.
    double MeasureGain(float amplitude = 0.5f) {
        // One second at 48 kHz; a period of 48 frames makes the sine 1 kHz.
        std::vector<float> left(48000), right(48000);
        for (std::size_t i = 0; i < left.size(); ++i)
            left[i] = right[i] = amplitude * std::sin(2 * std::numbers::pi_v<float> * (i % 48) / 48);
        host.processingActive = true;
        {
            // The inner scope ends the guard before ProcessReturnedCommands(), so it watches the
            // processing alone.
            const TestSupport::RealtimeGuard guard(true);
            for (std::size_t i = 0; i < left.size(); i += 480) {
                float* const channels[] = {&left[i], &right[i]};
                equalizer.Process(480, channels);
            }
            EXPECT_EQ(guard.Violation(), nullptr);
        }
        host.processingActive = false;
        equalizer.ProcessReturnedCommands();
        // Both channels got the same input. This also catches a NaN, which doesn't equal itself.
        EXPECT_EQ(left, right);
        double squares = 0;
        // The last 4800 frames hold 100 whole periods. A sine's mean square is half its squared
        // amplitude, hence the factor 2: 0.5 passed unchanged gives 0.125 * 2 / 0.25 = 1, which is
        // 0 dB.
        for (std::size_t i = 43200; i < left.size(); ++i)
            squares += left[i] * left[i];
        return 10 * std::log10(squares / 4800 * 2 / (amplitude * amplitude));
    }

    TestSupport::RecordingElementHost host;
    Equalizer equalizer{&host, 48000, ChannelConfig::Stereo, {}};
};

// Three parameters belong to the whole equalizer and eight to each of the 13 bands, 3 + 13 * 8 =
// 107. Names count bands from 1 and indices from 0, so the last parameter of "Band 13" is 3 + 12 *
// 8 + 7 = 106.
TEST_F(EqualizerIIRTest, KeepsItsParametersInPlace) {
    EXPECT_EQ(equalizer.GetParamCount(), 107u);
    EXPECT_EQ(equalizer.GetParamIndexForID("Narrow/Widen Q"), 1u);
    EXPECT_EQ(equalizer.GetParamIndexForID("Band 2 Gain"), 17u);
    EXPECT_EQ(equalizer.GetIndex(BandParam::Gain, 1), 17u);
    EXPECT_EQ(equalizer.GetParamIndexForID("Band 13 Saturation Asymmetry"), 106u);
    EXPECT_EQ(equalizer.GetIndex(BandParam::SaturationAsymmetry, 12), 106u);
    // One past the last band, which is 12: the answer is a band with the default frequency.
    EXPECT_EQ(equalizer.GetBandSettings(13).frequency, 1000);
}

TEST_F(EqualizerIIRTest, HearsBothSides) {
    Set(BandParam::Gain, 0, 9.0f);
    Set(BandParam::Enable, 0, true);
    EXPECT_NEAR(MeasureGain(), 0, 1e-6); // bypassed from the start
    Activate(0, 9);
    EXPECT_NEAR(MeasureGain(), 9, 0.01);
    Set(BandParam::Gain, 0, -12.0f, ElementThreadID::Audio);
    EXPECT_NEAR(MeasureGain(), -12, 0.01);
    Activate(12, 3);
    // Bands in series add up in dB: -12 + 3.
    EXPECT_NEAR(MeasureGain(), -9, 0.01);
    Set(BandParam::Enable, 0, false);
    EXPECT_NEAR(MeasureGain(), 3, 0.01);
    Set(BandParam::Shape, 12, static_cast<unsigned>(BandShape::BrickwallLowPass));
    Set(BandParam::Frequency, 12, 800.0f);
    // The sine at 1 kHz lies above the 800 Hz edge. The band's gain of 3 dB plays no part in this
    // shape.
    EXPECT_LT(MeasureGain(), -80);
    equalizer.SetParam<float>(ElementThreadID::UI, Equalizer::GetIndex(Param::BoostFlattenGain), 0);
    EXPECT_NEAR(MeasureGain(), 0, 0.03); // moved up to 20 kHz
}

TEST_F(EqualizerIIRTest, CarriesChangesMadeWhileAudioRuns) {
    Activate(0, 6);
    // From here the host reports running audio though no block is processed, so the changes below
    // stay on their way while SyncParamsFromDSP() is called.
    host.processingActive = true;
    Set(BandParam::Gain, 0, 12.0f);
    Set(BandParam::Quality, 0, 3.0f);
    equalizer.SetParam<float>(ElementThreadID::UI, Equalizer::GetIndex(Param::BoostFlattenGain), 50);
    equalizer.SyncParamsFromDSP();
    EXPECT_EQ(equalizer.GetBandSettings(0).gain, 12); // the older value doesn't come back
    EXPECT_EQ(equalizer.GetBandSettings(0).quality, 3);
    // The first blocks take over what was sent: 12 dB at 50 percent.
    EXPECT_NEAR(MeasureGain(), 6, 0.01);
    Set(BandParam::Gain, 0, 10.0f, ElementThreadID::Audio);
    equalizer.SyncParamsFromDSP();
    EXPECT_EQ(equalizer.GetBandSettings(0).gain, 10);
}

TEST_F(EqualizerIIRTest, SharesDesignersAndDesignsShapesOnEitherSide) {
    IIRDesignSet designs;
    EXPECT_NE(designs.GetAudioDesign(48000), designs.GetUIDesign(48000));
    for (const bool onUISide : {false, true}) {
        Equalizer other(&host, 48000, ChannelConfig::Stereo,
                        {.bandCount = 1, .designsShapesOnUISide = onUISide, .designSet = &designs});
        // The second round finds the same count, so the equalizer of the first has let go of its
        // design.
        EXPECT_EQ(designs.GetAudioDesign(48000).use_count(), 2);
        other.SetParam(ElementThreadID::UI, Equalizer::GetIndex(Param::Bypass), false);
        other.SetParam(ElementThreadID::UI, other.GetIndex(BandParam::Enable, 0), true);
        other.SetParam(ElementThreadID::UI, other.GetIndex(BandParam::Shape, 0),
                       static_cast<unsigned>(BandShape::HighPass));
        // The UI designer's targetMagnitude shows whether it has worked. The round with false has
        // to come first, since the set is shared and a trace of the other round could still be
        // there.
        EXPECT_EQ(designs.GetUIDesign(48000)->targetMagnitude[1] > 0, onUISide);
        std::vector<float> left(48000, 1), right(left);
        float* const channels[] = {left.data(), right.data()};
        other.Process(48000, channels);
        // A constant input is 0 Hz, which the high-pass takes away.
        EXPECT_NEAR(left.back(), 0, 1e-3);
    }
}

TEST_F(EqualizerIIRTest, TakesChangesWhileAnotherThreadProcesses) {
    Activate(0, 0);
    host.processingActive = true;
    std::atomic<bool> done = false;
    std::thread audio([&] {
        std::array<float, 64> left{}, right{};
        float* const channels[] = {left.data(), right.data()};
        while (!done)
            equalizer.Process(64, channels);
        // Changes may arrive after the loop's last block and before the flag is seen; this block
        // picks them up.
        equalizer.Process(64, channels);
    });
    // The last round decides what is checked below: gain 300 * 0.02 = 6 dB, shape 300 % 20 = 0,
    // and a quality modifier back at 100. Band 1 isn't enabled, so its changing shapes aren't
    // heard.
    for (int i = 0; i <= 300; ++i) {
        Set(BandParam::Gain, 0, i * 0.02f);
        Set(BandParam::Shape, 1, unsigned(i) % 20);
        equalizer.SetParam<float>(ElementThreadID::UI, Equalizer::GetIndex(Param::NarrowWidenQ), 100 + i % 2);
        equalizer.ProcessReturnedCommands();
    }
    done = true;
    audio.join();
    EXPECT_NEAR(MeasureGain(), 6, 0.01);
    EXPECT_EQ(equalizer.GetParam<unsigned>(ElementThreadID::Audio, equalizer.GetIndex(BandParam::Shape, 1)),
              0u);
}

TEST_F(EqualizerIIRTest, SwitchesBandsWithoutAClick) {
    Activate(0, 12);
    std::vector<float> left(48000), right(48000);
    for (std::size_t i = 0; i < left.size(); ++i)
        left[i] = right[i] = std::sin(2 * std::numbers::pi_v<float> * i / 480);
    for (std::size_t i = 0; i < left.size(); i += 480) {
        // The three switching points must be multiples of the block size of 480, or the comparison
        // would miss them.
        if (i == 12000)
            Set(BandParam::Enable, 0, false);
        if (i == 24000)
            Set(BandParam::Enable, 0, true);
        if (i == 36000)
            Set(BandParam::Shape, 0, static_cast<unsigned>(BandShape::LowPass24dB));
        float* const channels[] = {&left[i], &right[i]};
        equalizer.Process(480, channels);
    }
    // Starts after 4800 frames, which leaves out the band's first fade-in.
    for (std::size_t i = 4800; i < left.size(); ++i)
        ASSERT_LT(std::fabs(left[i] - left[i - 1]), 0.015) << i; // the sine itself moves by 0.0131
}

TEST_F(EqualizerIIRTest, SaturatesOnRequest) {
    Activate(0, 6);
    Set(BandParam::SaturationEnable, 0, true);
    EXPECT_NEAR(MeasureGain(), 6, 0.01);
    Set(BandParam::SaturationAmount, 0, 100.0f);
    // At so small an amplitude the saturation curve is almost straight and the band keeps its 6
    // dB; at the usual 0.5 the level has to move by more than 1 dB.
    EXPECT_NEAR(MeasureGain(1e-5f), 6, 0.05);
    EXPECT_GT(std::fabs(MeasureGain() - 6), 1);
}

TEST_F(EqualizerIIRTest, RecoversFromBadSamples) {
    Activate(0, 6);
    float bad[] = {std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity()};
    float good[] = {0, 0};
    float* const channels[] = {bad, good};
    // Just the left channel gets the bad samples. MeasureGain() then demands equal channels, so
    // nothing of them may remain in the filter's state.
    equalizer.Process(2, channels);
    EXPECT_NEAR(MeasureGain(), 6, 0.01);
}

} // namespace
