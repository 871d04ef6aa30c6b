/*
 * Drives a masking meter wrapper as a host would and checks its loudness, gain and parameter
 * handling. Play feeds blocks of low-passed noise as the wrapper's own audio and a flat spectrum
 * as the other signal, both at the host's sample position, then does the main thread's share of
 * the work. Listeners subscribe to named streams and keep what arrives, while Set reaches the
 * outer parameters and GetInner those of the wrapper's children.
 */
#include "DSP/Meter/MaskingMeterWrapper.h"

#include "DSP/Meter/LoudnessResult.h"
#include "DSP/Meter/MaskingMeter.h"
#include "DSP/Meter/PowerSpectrum.h"
#include "DSP/Meter/SingleValueResult.h"
#include "Listener.h"
#include "support/GainElement.h"
#include "support/RealtimeGuard.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>
#include <optional>

namespace {

using DSP::ElementThreadID;
using DSP::Meter::LoudnessResult;
using DSP::Meter::SingleValueResult;

// A rumble passes through the wrapper; the other signal is white noise.
class MaskingMeterWrapperTest : public testing::Test {
protected:
    static constexpr std::uint32_t hop = 512;

    MaskingMeterWrapperTest() {
        host.processingActive = true;
        host.samplePosition = 10000;
    }

    void Play(int blocks) {
        for (int i = 0; i < blocks; ++i) {
            for (std::uint32_t n = 0; n < hop; ++n) {
                // A congruential generator that wraps at 32 bits; its fixed start gives each run
                // the same noise.
                seed = seed * 1664525u + 1013904223u;
                // The top 24 bits map to -1 up to just under 1, and the filter moves 1% of the way
                // to that value per sample, which leaves mostly low frequencies. Its state lives
                // in the fixture, so the signal runs on from one Play to the next.
                block[0][n] = rumble += 0.01f * (float(seed >> 8) / float(1 << 23) - 1 - rumble);
            }
            {
                TestSupport::RealtimeGuard guard(true);
                // The spectrum and the audio of a block share one position, which moves on only
                // after both are in, so that the wrapper can pair them.
                if (host.samplePosition)
                    wrapper.AddOtherSpectrum(*host.samplePosition, hop, other);
                block.Process(wrapper);
                wrapper.Advance(hop);
                EXPECT_STREQ(guard.Violation(), nullptr);
            }
            if (host.samplePosition)
                *host.samplePosition += hop;
            // Outside the guard, since this is the main thread's part and not bound by realtime
            // rules.
            wrapper.ProcessReturnedCommands();
            wrapper.SyncParamsFromDSP();
        }
    }

    void Set(const char* id, const DSP::ParamValueVariant& value) {
        wrapper.SetParamByName(ElementThreadID::UI, id, value);
    }

    template <typename T>
    T GetInner(std::uint32_t child, const char* id) {
        // std::get throws if the inner parameter holds another type, so T has to match it exactly.
        return std::get<T>(wrapper.GetChild(child)->GetParamByName(ElementThreadID::Audio, id));
    }

    static float Sum(const Listener<LoudnessResult>& listener) {
        // Needs at least one result, as back() on an empty vector is undefined.
        const auto& values = listener.results.back().values;
        return std::accumulate(values.begin(), values.end(), 0.0f);
    }

    TestSupport::RecordingElementHost host;
    // Declared after the host it points to, so it is destroyed first.
    DSP::Meter::MaskingMeterWrapper wrapper{&host, DSP::ChannelConfig::Mono, "MaskingMeter", 48000};
    // 2049 bins are those of a 4096-point transform: 4096 / 2 + 1.
    std::vector<float> other = std::vector<float>(2049, 1e-7f);
    TestSupport::Block block{1, hop};
    std::uint32_t seed = 1;
    float rumble = 0;
};

TEST_F(MaskingMeterWrapperTest, MeasuresWhicheverSignalIsTheSource) {
    Listener<LoudnessResult> loudness(wrapper, "Source Loudness");
    Play(50);
    ASSERT_GT(loudness.results.size(), 40u);
    // The rumble is loud below, the noise above.
    const auto passing = loudness.results.back().values;
    // Now the flat spectrum is the source, so the value at 10 has to fall by more than 10 and the
    // one at 100 has to rise.
    Set("Invert Source & Masker", true);
    Play(50);
    const auto pushed = loudness.results.back().values;
    EXPECT_GT(passing[10], pushed[10] + 10);
    EXPECT_LT(passing[100], pushed[100]);

    const auto count = loudness.results.size();
    Set("Bypass Masking Calculation", true);
    Play(10);
    Set("Bypass Masking Calculation", false);
    // Without a position Play sends no other spectrum, so nothing can be paired. The two spare
    // results leave room for some still under way when the bypass began.
    host.samplePosition.reset();
    Play(10);
    EXPECT_LE(loudness.results.size(), count + 2);
}

// At low rates a host's block holds many spectra, and another instance may send any of them.
TEST_F(MaskingMeterWrapperTest, PairsSpectraFromTheMiddleOfABlock) {
    // One block spans 1024 / 64 = 16 hops, and the offset 960 is the start of the last one.
    constexpr std::uint32_t frames = 1024, shortHop = 64;
    DSP::Meter::MaskingMeterWrapper slow(&host, DSP::ChannelConfig::Mono, "MaskingMeter", 8000);
    TestSupport::Block noise(1, frames, 0.1f);
    for (const std::uint32_t offset : {0u, 448u, 512u, 960u}) {
        Listener<LoudnessResult> loudness(slow, "Source Loudness");
        for (int i = 0; i < 20; ++i) {
            // The spectrum is stamped one block back, so from the second round on it belongs to
            // audio that has already been processed. Its 257 bins fit a 512-point transform.
            slow.AddOtherSpectrum(*host.samplePosition - frames + offset, shortHop,
                                  std::span(other).first(257));
            noise.Process(slow);
            slow.Advance(frames);
            *host.samplePosition += frames;
            slow.ProcessReturnedCommands();
        }
        EXPECT_GT(loudness.results.size(), 15u) << offset;
    }
}

TEST_F(MaskingMeterWrapperTest, ComputesOnlyForSubscribers) {
    const char* const mode = "Compute power spectrum mode";
    Play(3);
    EXPECT_EQ(GetInner<unsigned>(0, mode), 0u);
    // Taken before anybody listens, to show that a new subscriber makes the wrapper ask the host
    // for a refresh.
    const unsigned requests = host.refreshRequests;
    std::optional<Listener<LoudnessResult>> listener(std::in_place, wrapper, "Masking Amount");
    Play(3);
    EXPECT_EQ(GetInner<unsigned>(0, mode), 1u);
    EXPECT_GT(host.refreshRequests, requests);
    listener.reset();
    Play(3);
    EXPECT_EQ(GetInner<unsigned>(0, mode), 0u);

    // The spectrum's own stream doesn't wake the masking meter.
    Listener<DSP::Meter::PowerSpectrumResult> spectrum(wrapper, "Power Spectrum Stream");
    Play(3);
    EXPECT_EQ(GetInner<unsigned>(0, mode), 0u);
    EXPECT_FALSE(spectrum.results.empty());

    // Nothing was kept of either signal meanwhile, and they have to find each other again.
    listener.emplace(wrapper, "Source Loudness");
    Play(10);
    EXPECT_GT(listener->results.size(), 5u);
}

TEST_F(MaskingMeterWrapperTest, SubtractsTheOtherSignal) {
    Listener<LoudnessResult> loudness(wrapper, "Source Loudness");
    Listener<SingleValueResult> gain(wrapper, "Estimated Gain of Masker in Source (dB)");
    Play(50);
    // No gain is published until subtraction is switched on.
    EXPECT_TRUE(gain.results.empty());
    const float before = Sum(loudness);

    // Raises each bin from 1e-7 to 1, well above a rumble that stays within -1 and 1, so
    // subtracting it must take away most of the loudness. With the estimate switched off, the gain
    // reported is exactly 0 dB.
    other.assign(other.size(), 1.0f);
    Set("Enable Subtraction", true);
    Set("Use Estimated Gain in Subtraction", false);
    Play(200);
    EXPECT_LT(Sum(loudness), before / 4);
    ASSERT_FALSE(gain.results.empty());
    EXPECT_EQ(gain.results.back().value, 0);

    Set("Use Estimated Gain in Subtraction", true);
    for (std::size_t k = 0; k < other.size(); k += 2)
        other[k] = 0.5f;
    Play(100);
    EXPECT_LT(gain.results.back().value, -1);
}

TEST_F(MaskingMeterWrapperTest, HandsItsParametersOn) {
    EXPECT_EQ(wrapper.GetParamCount(), 20u);

    // Percentages arrive as fractions, 50 as 0.5 and -100 as -1. The hold time is a choice whose
    // values 1, 2 and 0 arrive as 3000, -1 and 400; with 0 tried after the others, the 400 has to
    // be set anew and can't be left from the start.
    const struct {
        const char* id;
        DSP::ParamValueVariant value;
        std::uint32_t child;
        const char* innerID;
        float expected;
    } cases[] = {
        {"Collision Sensitivity", 50.0f, 1, "Collision Sensitivity", 0.5f},
        {"Collision Sensitivity", -100.0f, 1, "Collision Sensitivity", -1},
        {"Collision Peak Hold Time [ms]", 1u, 1, "Collision Peak Hold Time [ms]", 3000},
        {"Collision Peak Hold Time [ms]", 2u, 1, "Collision Peak Hold Time [ms]", -1},
        {"Collision Peak Hold Time [ms]", 0u, 1, "Collision Peak Hold Time [ms]", 400},
        {"Slow Smoothing Release", 1.5f, 1, "Slow Smoothing Speed Release", 1.5f},
        {"Source Power Spectrum Gain", -6.0f, 0, "Input Gain", -6},
        {"Maximum Input Value for Scaling Partial Loudness Average", 40.0f, 1,
         "Maximum for Partial Loudness Average Scale", 40},
    };

    for (const auto& test : cases) {
        Set(test.id, test.value);
        // One block carries the change to the audio side, which is where GetInner reads.
        Play(1);
        EXPECT_EQ(GetInner<float>(test.child, test.innerID), test.expected) << test.id;
    }
}

} // namespace
