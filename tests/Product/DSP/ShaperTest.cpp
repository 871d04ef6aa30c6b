/*
 * Checks a shaper driven by a single amount: the settings it hands to its first child, the delay
 * it adds and the smoothness of switching it. The fixture writes parameters as the UI thread and
 * reads the child's as the audio thread. The signal tests process in place, then compare the
 * result with a copy of the input or with the input's steepest step.
 */
#include "Product/DSP/Shaper.h"

#include "Product/DSP/Signal.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

#include <utility>

namespace OrvelReverb {
namespace {

using DSP::ElementThreadID;
using TestSupport::GetSteepest;

class ShaperTest : public testing::Test {
protected:
    void Set(const char* param, DSP::ParamValueVariant value) {
        shaper.SetParamByName(ElementThreadID::UI, param, value);
    }

    template <typename T = float>
    T GetInner(const char* param) {
        // Throws if the parameter holds another type, so T must match what the child stores.
        return std::get<T>(shaper.GetChild(0)->GetParamByName(ElementThreadID::Audio, param));
    }

    TestSupport::RecordingElementHost host;
    Shaper shaper{&host, DSP::ChannelConfig::Stereo, "Shaper", 48000};
};

TEST_F(ShaperTest, TurnsOneAmountIntoTheShapersSettings) {
    EXPECT_FALSE(shaper.IsActive(ElementThreadID::UI));
    EXPECT_EQ(shaper.GetLatency(ElementThreadID::UI), 144u);

    struct Case {
        float amount, attack, release, sustain;
    };

    // The three values grow in proportion to the amount: a quarter of 17.7333 is 4.4333. At 0 the
    // release stops at 0.001 instead of reaching 0.
    for (const auto& each :
         {Case{100, 1.9f, 17.7333f, -9.6f}, Case{25, 0.475f, 4.4333f, -2.4f}, Case{0, 0, 0.001f, 0}}) {
        Set("Amount", each.amount);
        EXPECT_NEAR(GetInner("Attack Gain"), each.attack, 1e-4);
        EXPECT_NEAR(GetInner("Post Shape Release"), each.release, 1e-4);
        EXPECT_NEAR(GetInner("Post Shape Attack"), 0.001, 1e-6);
        EXPECT_NEAR(GetInner("Sustain Gain"), each.sustain, 1e-4);
    }
    EXPECT_TRUE(GetInner<bool>("Post Gain Shaping"));
    EXPECT_TRUE(
        GetInner<bool>("Use Sustain Overlap (Overrides all sustain envelope parameters like \"Sustain Fast "
                       "Attack\")"));
    EXPECT_EQ(GetInner("Sustain Overlap"), 3.2f);
    EXPECT_EQ(GetInner("Max Transience"), 2);
}

TEST_F(ShaperTest, DelaysByItsLatencyAlone) {
    Set("Bypass", false);
    Set("Amount", 0.f);
    const auto input = TestSupport::MakeNoise(2000);
    auto output = input;
    TestSupport::Process(shaper, output, 100);
    // The first 144 outputs come before any input has passed through, so they are skipped.
    for (std::size_t i = 144; i < 2000; ++i)
        ASSERT_FLOAT_EQ(output[0][i], input[0][i - 144]) << i;
}

TEST_F(ShaperTest, FadesInAndOutWithoutAClick) {
    constexpr std::uint32_t period = 48000 / 100;
    float last = 0; // before the switch, which may click at once
    for (const bool bypassed : {true, false, true, false}) {
        Set("Bypass", bypassed);
        auto signal = TestSupport::MakeSine(5 * period, 100);
        const float steepest = GetSteepest(signal[0]);
        TestSupport::Process(shaper, signal, 111);
        // Puts the previous run's final sample in front, so that a step at the switch itself
        // counts too.
        signal[0].insert(signal[0].begin(), std::exchange(last, signal[0].back()));
        EXPECT_LT(GetSteepest(signal[0]), 2 * steepest) << bypassed;
    }
}

} // namespace
} // namespace OrvelReverb
