/*
 * Feeds the transient shaper a synthetic hit, silence followed by a decaying tone, and compares
 * peaks in chosen stretches of the output with the input. The fixture processes the left channel
 * in blocks of changing size and keeps the right one silent. The shaper carries its state from one
 * call to the next, so tests that compare runs reset it in between; settings survive that reset. A
 * last test checks the weight curve by itself.
 */
#include "DSP/Shared/TransientShaper/TransientShaper.h"

#include "DSP/Shared/TransientShaper/ShapeWeights.h"
#include "support/RealtimeGuard.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <vector>

using namespace DSP;
using namespace DSP::Shared::TransientShaper;
using Shaper = DSP::Shared::TransientShaper::TransientShaper;

namespace {

// In frames, 3 ms at 48 kHz. Output lags the input by this much while lookahead is on.
constexpr std::uint32_t lookahead = 144;

class TransientShaperTest : public testing::Test {
protected:
    template <typename T>
    void Set(Shaper::Param param, T value) {
        shaper.SetParam<T>(ElementThreadID::UI, param, value);
    }

    std::vector<float> Process(std::vector<float> left) {
        std::vector<float> right(left.size());
        const TestSupport::RealtimeGuard guard(true);
        // Block sizes run 1, 8, 57, 400, 397 and so on, staying within 1 to 601, so the result
        // can't depend on one convenient size.
        for (std::size_t done = 0, block = 1; done < left.size(); block = block * 7 % 601 + 1) {
            const auto frames = std::min(block, left.size() - done);
            float* const channels[] = {&left[done], &right[done]};
            shaper.Process(static_cast<std::uint32_t>(frames), channels);
            done += frames;
        }
        EXPECT_EQ(guard.Violation(), nullptr);
        EXPECT_EQ(std::ranges::count(right, 0.0f), std::ssize(right)); // channels don't mix
        return left;
    }

    TestSupport::RecordingElementHost host;
    Shaper shaper{&host, 48000, ChannelConfig::Stereo};
};

// Silence, then a tone that begins at once and dies away.
std::vector<float> makeHit() {
    // The cosine starts at its peak, so frame 4800 jumps straight to 0.5. The level falls by a
    // factor of e every 4000 frames.
    std::vector<float> hit(24000);
    for (std::size_t i = 4800; i < hit.size(); ++i)
        hit[i] = static_cast<float>(0.5 * std::exp((4800.0 - i) / 4000) * std::cos(0.05 * (i - 4800.0)));
    return hit;
}

// Takes the largest magnitude from first up to but not including last. The range must not be
// empty, as the result of the search is dereferenced.
float findPeak(const std::vector<float>& samples, std::size_t first, std::size_t last) {
    return std::abs(*std::max_element(samples.begin() + first, samples.begin() + last,
                                      [](float a, float b) { return std::abs(a) < std::abs(b); }));
}

TEST_F(TransientShaperTest, WithoutGainsOnlyDelays) {
    auto expected = makeHit();
    const auto output = Process(expected);
    // Shifts the hit back by the lookahead; the frames that wrap round to the front are then
    // silenced. With no gain set the output must match bit for bit.
    std::rotate(expected.begin(), expected.end() - lookahead, expected.end());
    std::fill_n(expected.begin(), lookahead, 0.0f);
    EXPECT_EQ(output, expected);
    EXPECT_EQ(shaper.GetLatency(ElementThreadID::UI), lookahead);

    Set(Shaper::EnableLookahead, false);
    EXPECT_EQ(host.latencyChanges, 1u);
    EXPECT_EQ(shaper.GetLatency(ElementThreadID::UI), 0u);
    EXPECT_EQ(shaper.GetMaxLatency(), lookahead);
    // What the first run left in the delay must not come out here.
    EXPECT_EQ(Process(makeHit()), makeHit());
}

TEST_F(TransientShaperTest, TellsAttackFromSustain) {
    // The frame at which the hit's onset leaves the shaper.
    const std::size_t attack = 4800 + lookahead;
    Set(Shaper::SustainSlowRelease, 400.0f);
    for (const unsigned detection : {0u, 1u}) {
        shaper.ForceReset();
        Set(Shaper::EnvelopeDetectionMode, detection);
        // Both gains are set in each half, since ForceReset() doesn't bring back their defaults.
        Set(Shaper::AttackGain, 12.0f);
        Set(Shaper::SustainGain, 0.0f);
        const auto sharp = Process(makeHit());
        // 12 dB is a factor of 3.98, so a fully raised onset would come near 2.
        EXPECT_GT(findPeak(sharp, attack, attack + 300), 1.5f);
        // After 12000 frames the tone has decayed by e^-3 to about 0.025. The window of 300 frames
        // spans more than two periods of the tone, so it contains a peak.
        EXPECT_NEAR(findPeak(sharp, attack + 12000, attack + 12300), 0.5 * std::exp(-3.0), 0.003);

        shaper.ForceReset();
        Set(Shaper::AttackGain, 0.0f);
        Set(Shaper::SustainGain, -20.0f);
        const auto dry = Process(makeHit());
        EXPECT_NEAR(findPeak(dry, attack, attack + 300), 0.5, 0.01);
        // -20 dB would leave a tenth; less than 0.3 is enough to pass.
        EXPECT_LT(findPeak(dry, attack + 12000, attack + 12300), 0.3 * 0.5 * std::exp(-3.0));
    }
}

TEST_F(TransientShaperTest, SustainMayFollowTheTimesOfAttacks) {
    Set(Shaper::SustainGain, -20.0f);
    Set(Shaper::TransientSlowRelease, 100.0f);
    const auto apart = Process(makeHit());
    const auto repeat = [this] {
        shaper.ForceReset();
        return Process(makeHit());
    };
    Set(Shaper::SustainOverlap, 2.0f);
    // The amount of overlap has no effect until UseSustainOverlap is on.
    EXPECT_EQ(repeat(), apart);
    Set(Shaper::UseSustainOverlap, true);
    const auto overlapping = repeat();
    EXPECT_NE(overlapping, apart);

    // With the overlap off again, the same times are written out by hand and must give the same
    // samples. The slow release of 200 is twice the 100 given to the transient side.
    Set(Shaper::UseSustainOverlap, false);
    Set(Shaper::SustainFastAttack, 10.0f);
    Set(Shaper::SustainFastRelease, 60.0f);
    Set(Shaper::SustainSlowAttack, 200.0f);
    Set(Shaper::SustainSlowRelease, 200.0f);
    EXPECT_EQ(repeat(), overlapping);
}

TEST_F(TransientShaperTest, MaySmoothItsGain) {
    Set(Shaper::AttackGain, 12.0f);
    Set(Shaper::PostShapeRelease, 2000.0f);
    const auto measure = [this] {
        shaper.ForceReset();
        // Divides the output by the input 144 frames earlier, so 1 means that no gain is left some
        // 11000 frames after the attack.
        return findPeak(Process(makeHit()), 16000, 16300) /
               findPeak(makeHit(), 16000 - lookahead, 16300 - lookahead);
    };
    EXPECT_NEAR(measure(), 1, 0.02);
    Set(Shaper::PostGainShaping, true);
    EXPECT_GT(measure(), 2); // the gain of the attack hasn't gone yet
}

TEST_F(TransientShaperTest, RecoversFromBadSamples) {
    Set(Shaper::AttackGain, 6.0f);
    const auto expected = Process(makeHit());
    // Ends with mode 0, in which the final hit runs; the expected one was taken before the mode
    // was touched.
    for (const unsigned detection : {1u, 0u}) {
        Set(Shaper::EnvelopeDetectionMode, detection);
        Process({std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity(), 1e30f});
    }
    // Two seconds of silence let the envelopes fall. There is no ForceReset() here, so the shaper
    // has to recover by processing alone.
    Process(std::vector<float>(96000));
    const auto output = Process(makeHit());
    for (std::size_t i = 0; i < output.size(); ++i)
        ASSERT_NEAR(output[i], expected[i], 1e-3) << i;
}

TEST(ShapeWeights, RiseSoftlyAcrossTheRange) {
    const std::vector<float> ratios{0.5f, 1, 2, 3, 11}, ones(5, 0.9999f);
    std::vector<float> weights(5), swapped(5);
    ShapeWeightRange(1, 2).ComputeWeights(5, ratios.data(), ones.data(), weights.data());
    // Ratios at or below the lower limit of 1 weigh next to nothing, the upper limit of 2 about
    // half, and 11 practically one.
    const float expected[] = {0, 0.003f, 0.47f, 0.76f, 1};
    for (std::size_t i = 0; i < 5; ++i)
        EXPECT_NEAR(weights[i], expected[i], 0.005) << i;
    // The limits may come in either order.
    ShapeWeightRange(2, 1).ComputeWeights(5, ratios.data(), ones.data(), swapped.data());
    EXPECT_EQ(swapped, weights);
}

} // namespace
