/*
 * Checks a gain that brings a signal to the level of a reference. The first test compares single
 * samples with known numbers; the next ones hold both levels constant and look at the gain that
 * results. The last plays noise through a source whose level jumps, and measures how far the
 * output stays from the reference in dB. The matcher keeps its levels and gain between calls, so
 * the order of the calls matters in all of them.
 */
#include "DSP/Primitives/Levels/LevelMatcher.h"

#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>
#include <random>
#include <vector>

namespace {

// The ratio limits are -24 dB and +24 dB.
constexpr DSP::LevelMatcher::Settings settings{.referenceTime = 0.28f,
                                               .attackTime = 0.1f,
                                               .releaseTime = 0.8f,
                                               .gainTime = 0.01f,
                                               .threshold = 0.05f,
                                               .minRatio = 0.06309574f,
                                               .maxRatio = 15.848931f,
                                               .referenceFromSilence = true};

// Expected numbers come from a step by step computation in double precision.
TEST(LevelMatcher, FollowsTheReference) {
    std::vector<float> reference(400), left(400), right(400);
    for (std::size_t i = 0; i < 400; ++i) {
        // The reference falls silent at frame 300, while the signal begins only at frame 50, so
        // both one-sided cases occur.
        reference[i] = i < 300 ? float(0.5 * std::cos(0.3 * double(i))) : 0;
        left[i] = i < 50 ? 0 : float(0.1 * std::cos(0.2 * double(i)));
        right[i] = left[i] / 2;
    }
    DSP::LevelMatcher matcher(1000, settings);
    const TestSupport::RealtimeGuard guard;
    // Four calls in place; the result has to be the same as for one stream.
    for (std::uint32_t start = 0; start < 400; start += 100) {
        float* const channels[] = {left.data() + start, right.data() + start};
        const DSP::MultichannelBufferView<float> view(2, 100, channels);
        matcher.Process(reference.data() + start, view, view);
    }
    EXPECT_EQ(guard.Violation(), nullptr);

    // The right channel stays at half the left one, since both get the same gain. At frame 60 the
    // left input is 0.0844, so the gain is about 6.1.
    const struct {
        std::size_t frame;
        float left, right;
    } cases[] = {{60, 0.5147359f, 0.2573679f},
                 {100, 0.1123821f, 0.05619103f},
                 {200, -0.2317891f, -0.1158946f},
                 {299, -0.3888915f, -0.1944457f},
                 {399, -0.1022383f, -0.05111913f}};

    for (const auto& c : cases) {
        EXPECT_NEAR(left[c.frame], c.left, 2e-5) << c.frame;
        EXPECT_NEAR(right[c.frame], c.right, 2e-5) << c.frame;
    }
}

// The gain after the last frame of a steady block.
float gainOf(DSP::LevelMatcher& matcher, float reference, float signal) {
    const std::vector<float> references(5000, reference);
    std::vector<float> samples(5000, signal), out(5000);
    const float* const in = samples.data();
    float* const result = out.data();
    matcher.Process(references.data(), DSP::MultichannelBufferView<const float>(1, 5000, &in),
                    DSP::MultichannelBufferView<float>(1, 5000, &result));
    return out.back() / signal;
}

TEST(LevelMatcher, KeepsItsGainWhileTheReferenceIsSilent) {
    DSP::LevelMatcher matcher(1000, settings);
    // The expected ratios have 0.01 added to both levels: 0.51 / 0.26 = 1.96 instead of 2.
    EXPECT_NEAR(gainOf(matcher, 0.5f, 0.25f), 0.51 / 0.26, 0.01);
    // The plain ratio would be about 51, so the upper limit holds it at 15.85.
    EXPECT_NEAR(gainOf(matcher, 0.5f, 1e-5f), 15.848931, 1e-3);
    EXPECT_NEAR(gainOf(matcher, 0, 0.25f), 0.06 / 0.26, 0.01); // from when the reference fell to 0.05
    matcher.Reset();
    // After a reset there is no earlier gain to keep, so a silent reference leaves it at 1.
    EXPECT_EQ(gainOf(matcher, 0, 0.25f), 1);
}

TEST(LevelMatcher, WaitsWhileTheSignalHasNoLevel) {
    auto waiting = settings;
    waiting.minSignal = 0.001f;
    DSP::LevelMatcher matcher(1000, waiting);
    // The signal is below the least level of 0.001, so the gain stays where it started.
    EXPECT_EQ(gainOf(matcher, 0.5f, 0.0009f), 1);
    const float gain = gainOf(matcher, 0.5f, 0.25f);
    EXPECT_NEAR(gain, 0.51 / 0.26, 0.01);
    // The reference has changed as well, but with too weak a signal the gain must not follow it.
    EXPECT_FLOAT_EQ(gainOf(matcher, 0.9f, 0.0009f), gain);
}

// The source may be turned down or up only for a moment. It takes its time to a lower level.
TEST(LevelMatcher, FollowsASourceThatIsTurnedUp) {
    struct Phase {
        float level; // a factor
        float seconds;
    };

    constexpr float off = 0.0003f;
    // Only the last phase of a case is judged; the ones before it bring the matcher into a certain
    // state. A last phase at 0.03 could not pass: even the largest gain, 15.85, would leave it 6.5
    // dB too low.
    const std::vector<Phase> cases[] = {
        {{0.03f, 5}, {0.7f, 1}},
        {{0.2f, 5}, {0.7f, 1}},
        {{0.7f, 5}, {0.03f, 0.2f}, {0.7f, 1}},
        {{0.7f, 5}, {off, 0.2f}, {0.7f, 1}},
        {{0.03f, 5}, {off, 5}, {0.7f, 1}},
        {{0.35f, 5}, {0.7f, 0.05f}, {0.35f, 1}},
        {{0.03f, 5}, {0.7f, 0.2f}, {0.03f, 0.2f}, {0.7f, 0.2f}, {0.03f, 0.2f}, {0.7f, 1}},
    };

    constexpr float sampleRate = 8000;
    constexpr std::uint32_t window = 400;
    constexpr float fallTime = 0.03f;
    auto slow = settings;
    // The matcher is given twice the time that the simulated source really needs to fall.
    slow.sourceFallTime = 2 * fallTime;
    slow.gainTime = 0.2f;
    slow.minSignal = 0.0003f;
    for (const auto& phases : cases) {
        DSP::LevelMatcher matcher(sampleRate, slow);
        // The fixed seed gives every case the same noise.
        std::minstd_rand random(1);
        double error = 0; // the greatest of a phase, in dB
        float sourceLevel = 0;
        for (const auto& [level, seconds] : phases) {
            // The matcher learns of the new level before the signal shows it.
            matcher.SetSourceLevel(level);
            // A fall is spread over 0.03 * 8000 = 240 samples, so from 0.7 to 0.03 the step is
            // about 0.0028. For a rise the step is 0, and the level jumps at once.
            const float step = std::max(0.f, sourceLevel - level) / (fallTime * sampleRate);
            // Starting over in each phase is what leaves only the last one for the check below.
            error = 0;
            for (float start = 0; start < seconds * sampleRate; start += window) {
                std::vector<float> reference(window), signal(window);
                for (std::uint32_t i = 0; i < window; ++i) {
                    reference[i] = float(random()) / float(random.max()) - 0.5f;
                    sourceLevel = std::max(level, sourceLevel - step);
                    // The signal is the reference times the source level, so a gain of one over
                    // that level would restore it exactly.
                    signal[i] = sourceLevel * reference[i];
                }
                float* const channel = signal.data();
                const DSP::MultichannelBufferView<float> view(1, window, &channel);
                matcher.Process(reference.data(), view, view);
                const auto getPower = [](const std::vector<float>& samples) {
                    return std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.0);
                };
                // Skips the first window of 400 frames, 50 ms. Of the last phase, 1 s long, 19
                // windows remain.
                if (start > 0) // the gain takes a moment
                    error =
                        std::max(error, std::abs(10 * std::log10(getPower(signal) / getPower(reference))));
            }
        }
        // The loop variable refers into the array, so the difference of the addresses is the index
        // of the case.
        EXPECT_LT(error, 5) << "case " << &phases - cases;
    }
}

} // namespace
