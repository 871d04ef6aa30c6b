/*
 * Feeds a 1 kHz sine to a stereo power spectrum meter and checks its level, its timing and when it
 * computes at all. Play sends the audio through under a realtime guard, makes sure the meter
 * leaves it unchanged, and then runs the main thread's part so that results are delivered.
 * Computing is started either by a subscriber to the result stream or by the compute mode
 * parameter. A last test covers how the transform size follows the sample rate.
 */
#include "DSP/Meter/PowerSpectrum.h"

#include "DSP/Meter/MeterSubscriberSentry.h"
#include "support/RealtimeGuard.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <optional>

namespace {

using DSP::ElementThreadID;
using DSP::Meter::PowerSpectrum;
using DSP::Meter::PowerSpectrumResult;

class PowerSpectrumTest : public testing::Test {
protected:
    PowerSpectrumTest() { host.processingActive = true; }

    // Plays a sine of 1 kHz, the same or the opposite on both sides.
    void Play(int blocks, std::uint32_t blockSize, float right = 1) {
        std::vector<float> samples[2];
        // The comma operator resizes each vector before its data pointer is taken, and no later
        // resize makes the pointers stale.
        float* const channels[] = {(samples[0].resize(blockSize), samples[0].data()),
                                   (samples[1].resize(blockSize), samples[1].data())};
        for (int i = 0; i < blocks; ++i) {
            for (std::uint32_t n = 0; n < blockSize; ++n, ++time) {
                // One period is 48 samples, 1 kHz at 48000. The remainder keeps the argument small
                // and exact, and time runs on between calls so the phase doesn't jump.
                samples[0][n] = std::sin(2 * std::numbers::pi_v<float> * float(time % 48) / 48);
                samples[1][n] = right * samples[0][n];
            }
            const auto before = samples[0];
            {
                TestSupport::RealtimeGuard guard(true);
                meter.Process(blockSize, channels);
                EXPECT_STREQ(guard.Violation(), nullptr);
            }
            ASSERT_EQ(samples[0], before);
            meter.ProcessReturnedCommands();
        }
    }

    TestSupport::RecordingElementHost host;
    PowerSpectrum meter{&host, DSP::ChannelConfig::Stereo, "Meter", 48000};
    std::uint32_t time = 0;
};

TEST_F(PowerSpectrumTest, DeliversSpectraWhileSomebodyListens) {
    auto* const provider = dynamic_cast<DSP::Meter::MeterResultProvider<PowerSpectrumResult>*>(
        meter.GetNameMap().at("Power Spectrum Stream"));
    ASSERT_TRUE(provider);
    EXPECT_EQ(provider->GetSampleRate(), 48000);

    Play(20, 512);
    // Nobody has subscribed yet, so the bin of the sine is still untouched.
    EXPECT_EQ(meter.GetPower()[85], 0);

    std::vector<PowerSpectrumResult> results;
    Tracker tracker;
    // Connecting only receives; it is the sentry below that counts as a subscriber and starts the
    // computing.
    provider->GetResultsSignal().Connect(tracker, [&](const std::vector<PowerSpectrumResult*>& batch) {
        for (const auto* result : batch)
            results.push_back(*result);
    });
    std::optional<DSP::Meter::MeterSubscriberSentry> sentry(provider);
    host.samplePosition = 4800;
    // 60 * 300 = 18000 samples hold 35 whole hops of 512, and up to two may be missing at the
    // start.
    Play(60, 300); // 35 hops
    EXPECT_GE(results.size(), 33u);
    EXPECT_LE(results.size(), 35u);
    const auto& result = results.back();
    EXPECT_EQ(result.uBins, 2049u);
    EXPECT_EQ(result.uNumSamples, 512u);
    EXPECT_GE(result.nSampleIdx, 4800);
    EXPECT_EQ(result.source, &meter);
    // A sine's mean square is 1/2, and the spectrum is one-sided.
    double power = 0;
    for (std::uint32_t k = 60; k < 110; ++k)
        power += result.fPower[k];
    EXPECT_NEAR(power, 0.5, 0.01);
    // Bins are 48000 / 4096 = 11.72 Hz apart, so 1 kHz lies at 85.3 and the peak falls in bin 85.
    EXPECT_EQ(std::max_element(result.fPower.begin(), result.fPower.end()) - result.fPower.begin(), 85);

    sentry.reset();
    results.clear();
    Play(20, 512);
    EXPECT_TRUE(results.empty());

    // Starts from silence again.
    sentry.emplace(provider);
    // Opposite sides cancel to exact silence. The 4 * 512 = 2048 new samples fill only half of the
    // 4096-sample window, so any sine left from before would show in bin 85.
    Play(4, 512, -1);
    ASSERT_FALSE(results.empty());
    EXPECT_EQ(results.back().fPower[85], 0);
}

TEST_F(PowerSpectrumTest, ComputesForItsOwnerOnRequest) {
    meter.SetParam<unsigned>(ElementThreadID::UI, PowerSpectrum::computeModeParam, PowerSpectrum::always);
    meter.SetParam<float>(ElementThreadID::UI, PowerSpectrum::inputGainParam, 12);
    // 20 * 512 = 10240 samples are more than two windows, so nothing from an earlier gain is left
    // in the spectrum.
    Play(20, 512);
    const float loud = meter.GetPower()[85];
    meter.SetParam<float>(ElementThreadID::UI, PowerSpectrum::inputGainParam, 0);
    Play(20, 512);
    // 12 dB is a power ratio of 10^1.2 = 15.85.
    EXPECT_NEAR(loud / meter.GetPower()[85], 15.85, 0.05);
    EXPECT_EQ(meter.GetParamInfo("Compute power spectrum mode").persistence, DSP::ParamPersistence::None);
}

TEST(SpectrumAnalysis, FitsTheSampleRate) {
    // The size is a power of two that spans about 85 to 93 ms, such as 4096 / 48000 = 85 ms, and
    // the hop is an eighth of it.
    for (const auto& [rate, fftSize, hop] : {std::tuple(22050.0f, 2048u, 256u),
                                             {44100, 4096, 512},
                                             {48000, 4096, 512},
                                             {96000, 8192, 1024},
                                             {192000, 16384, 2048}}) {
        const DSP::Meter::SpectrumAnalysis analysis(rate);
        EXPECT_EQ(analysis.GetFftSize(), fftSize) << rate;
        EXPECT_EQ(analysis.GetHopSize(), hop) << rate;
    }
}

} // namespace
