/*
 * Plays a source and a masker through the analyzer and follows its states from waiting through
 * measuring to a decision. The fixture generates its sound block by block and keeps generator and
 * resonator state between calls, so successive Play calls form one continuous signal. The last
 * test prepares its sound in advance instead, which lets it repeat exactly the same input in other
 * block sizes and after resets at awkward moments. Processing runs under a RealtimeGuard that must
 * report no violation.
 */
#include "DSP/Meter/UnmaskAnalyzer.h"

#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>
#include <tuple>

namespace {

using DSP::UnmaskAnalyzer;
using State = UnmaskAnalyzer::State;

// Plays a source of even noise under a masker that is noise around 1 kHz.
class UnmaskAnalyzerTest : public testing::Test {
protected:
    // No multiple of the 512-frame hop, so hops end in the middle of blocks.
    static constexpr std::uint32_t blockSize = 700;

    // ASSERT_STREQ only leaves this method when it fails; the calling test goes on to its own
    // checks.
    void Play(float sourceLevel, float maskerLevel, int blocks) {
        for (int i = 0; i < blocks; ++i) {
            for (std::uint32_t n = 0; n < blockSize; ++n) {
                dry.GetChannel(0)[n] = sourceLevel * Noise();
                // A resonator for the left side, silence on the right
                const double next = Noise() + 2 * 0.998 * std::cos(2 * std::numbers::pi * 1000 / 48000) * y1 -
                                    0.998 * 0.998 * y2;
                // Shifts the resonator's memory: y2 takes the old y1 while y1 takes the new
                // output.
                y2 = std::exchange(y1, next);
                wet.GetChannel(0)[n] = maskerLevel * static_cast<float>(next) / 50;
            }
            TestSupport::RealtimeGuard guard;
            analyzer.Process(dry.GetView(), wet.GetView());
            ASSERT_STREQ(guard.Violation(), nullptr);
        }
    }

    float Noise() {
        // The multiplication wraps modulo 2^32 by design. The upper 24 bits, divided by 2^23 and
        // lowered by 1, give values from -1 up to just below 1, the same on every run.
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
    // A source without a masker doesn't start the measurement, however long it plays.
    Play(0.1f, 0, 50);
    EXPECT_EQ(analyzer.GetState(), State::AwaitingSignal);
    EXPECT_EQ(analyzer.GetProgress(), 0);

    Play(0.1f, 0.3f, 157); // 214 hops
    EXPECT_EQ(analyzer.GetState(), State::Measuring);
    // 157 * 700 / 512 = 214 full hops of the 430 that are measured, or 0.498.
    EXPECT_NEAR(analyzer.GetProgress(), 0.5, 0.01);
    EXPECT_EQ(analyzer.GetBands().gains, std::vector<float>(10));

    // Together 317 * 700 / 512 = 433 hops, just past the 430 needed, which leaves a little time
    // for the decision.
    Play(0.1f, 0.3f, 160);
    ASSERT_EQ(analyzer.GetState(), State::BandsFound);
    const auto& bands = analyzer.GetBands();
    const auto deepest = std::min_element(bands.gains.begin(), bands.gains.end()) - bands.gains.begin();
    EXPECT_LT(bands.gains[std::size_t(deepest)], -1);
    // The deepest cut may lie up to half an octave from the masker's 1 kHz.
    EXPECT_NEAR(std::log2(bands.frequencies[std::size_t(deepest)] / 1000), 0, 0.5);

    analyzer.Reset();
    EXPECT_EQ(analyzer.GetState(), State::AwaitingSignal);
    EXPECT_EQ(analyzer.GetProgress(), 0);
    EXPECT_EQ(analyzer.GetBands().gains, std::vector<float>(10));
}

TEST_F(UnmaskAnalyzerTest, FindsNothingUnderAWeakMasker) {
    // 330 blocks are 451 hops, so the measurement is complete and the answer is a real decision.
    Play(0.3f, 0.01f, 330);
    EXPECT_EQ(analyzer.GetState(), State::NoBandsFound);
}

// At a low rate a hop has 64 frames, and a whole pass is quick.
TEST(UnmaskAnalyzer, FindsTheSameWhateverTheBlocksAndWhereverAResetFell) {
    constexpr std::uint32_t hop = 64, measuredFrames = 430 * hop;
    // The 8 extra hops give the analyzer time to decide after the last measured one.
    DSP::MultichannelBuffer<float> dry(1, measuredFrames + 8 * hop), wet(1, dry.GetFrames());
    std::mt19937 random(1);
    std::uniform_real_distribution<float> noise(-0.1f, 0.1f);
    for (std::uint32_t n = 0; n < dry.GetFrames(); ++n) {
        dry.GetChannel(0)[n] = noise(random);
        // Radians per frame: at 8 kHz about 191, 637 and 1273 Hz.
        for (const float step : {0.15f, 0.5f, 1.f})
            wet.GetChannel(0)[n] += 0.4f * std::sin(step * float(n));
    }

    UnmaskAnalyzer analyzer(10, 8000);
    const auto play = [&](std::uint32_t frames, std::uint32_t blockSize) {
        const TestSupport::RealtimeGuard guard;
        // Each run starts with a Reset inside the guard, so resetting is held to the same realtime
        // rules as processing.
        analyzer.Reset();
        for (std::uint32_t done = 0; done < frames; done += blockSize) {
            const auto count = std::min(blockSize, frames - done);
            analyzer.Process(dry.GetView().Drop(done).Keep(count), wet.GetView().Drop(done).Keep(count));
        }
        EXPECT_STREQ(guard.Violation(), nullptr);
    };
    const auto learn = [&](std::uint32_t blockSize) {
        play(dry.GetFrames(), blockSize);
        EXPECT_EQ(analyzer.GetState(), State::BandsFound);
        const auto& bands = analyzer.GetBands();
        EXPECT_LE(std::ranges::max(bands.gains), 0) << "Raises a band";
        // The tuple holds copies, so an expected result survives the resets of later runs.
        return std::tuple(bands.frequencies, bands.gains, bands.qs);
    };
    const auto expected = learn(dry.GetFrames());
    ASSERT_GT(analyzer.GetBands().gains.size(), 1u);
    for (const std::uint32_t blockSize : {1, 17, 2027})
        EXPECT_EQ(learn(blockSize), expected) << blockSize;

    // Resets after every step of the last hop and of the decision. The windows see the first sound some hops
    // late.
    std::uint32_t decisionSteps = 0;
    // Each round stops 8 frames later than the one before, leaves the analyzer there, and then
    // learns from the start again. Anything an interrupted run left behind would change the
    // result.
    for (auto frames = measuredFrames + 2 * hop; frames < dry.GetFrames(); frames += hop / 8) {
        play(frames, hop);
        if (analyzer.GetState() != State::Measuring)
            break;
        // Progress 1 while still Measuring means that all hops are in but the decision is
        // unfinished. Counting these moments proves that the loop really interrupted the decision.
        decisionSteps += analyzer.GetProgress() == 1;
        EXPECT_EQ(analyzer.GetBands().gains, std::vector<float>(10));
        ASSERT_EQ(learn(hop), expected) << frames;
    }
    EXPECT_GT(decisionSteps, 5u);
}

} // namespace
