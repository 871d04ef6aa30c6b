#include "DSP/Meter/UnmaskAnalyzer.h"

#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

using DSP::UnmaskAnalyzer;
using State = UnmaskAnalyzer::State;

// Plays a source of even noise under a masker that is noise around 1 kHz.
class UnmaskAnalyzerTest : public testing::Test {
protected:
    static constexpr std::uint32_t blockSize = 700;

    void Play(float sourceLevel, float maskerLevel, int blocks) {
        for (int i = 0; i < blocks; ++i) {
            for (std::uint32_t n = 0; n < blockSize; ++n) {
                dry.GetChannel(0)[n] = sourceLevel * Noise();
                // A resonator for the left side, silence on the right
                const double next = Noise() + 2 * 0.998 * std::cos(2 * std::numbers::pi * 1000 / 48000) * y1 -
                                    0.998 * 0.998 * y2;
                y2 = std::exchange(y1, next);
                wet.GetChannel(0)[n] = maskerLevel * static_cast<float>(next) / 50;
            }
            TestSupport::RealtimeGuard guard;
            analyzer.Process(dry.GetView(), wet.GetView());
            ASSERT_STREQ(guard.Violation(), nullptr);
        }
    }

    float Noise() {
        seed = seed * 1664525u + 1013904223u;
        return float(seed >> 8) / float(1 << 23) - 1;
    }

    UnmaskAnalyzer analyzer{10, 48000};
    DSP::MultichannelBuffer<float> dry{1, blockSize};
    DSP::MultichannelBuffer<float> wet{2, blockSize};
    std::uint32_t seed = 1;
    double y1 = 0, y2 = 0;
};

TEST_F(UnmaskAnalyzerTest, CutsWhereTheMaskerHidesTheSource) {
    analyzer.SetThresholdReduction(30);
    Play(0.1f, 0, 50);
    EXPECT_EQ(analyzer.GetState(), State::AwaitingSignal);
    EXPECT_EQ(analyzer.GetProgress(), 0);

    Play(0.1f, 0.3f, 157); // 214 hops
    EXPECT_EQ(analyzer.GetState(), State::Measuring);
    EXPECT_NEAR(analyzer.GetProgress(), 0.5, 0.01);
    EXPECT_EQ(analyzer.GetBands().gains, std::vector<float>(10));

    Play(0.1f, 0.3f, 160);
    ASSERT_EQ(analyzer.GetState(), State::BandsFound);
    const auto& bands = analyzer.GetBands();
    const auto deepest = std::min_element(bands.gains.begin(), bands.gains.end()) - bands.gains.begin();
    EXPECT_LT(bands.gains[std::size_t(deepest)], -1);
    EXPECT_NEAR(std::log2(bands.frequencies[std::size_t(deepest)] / 1000), 0, 0.5);

    analyzer.Reset();
    EXPECT_EQ(analyzer.GetState(), State::AwaitingSignal);
    EXPECT_EQ(analyzer.GetProgress(), 0);
    EXPECT_EQ(analyzer.GetBands().gains, std::vector<float>(10));
}

TEST_F(UnmaskAnalyzerTest, FindsNothingUnderAWeakMasker) {
    Play(0.3f, 0.01f, 330);
    EXPECT_EQ(analyzer.GetState(), State::NoBandsFound);
}

} // namespace
