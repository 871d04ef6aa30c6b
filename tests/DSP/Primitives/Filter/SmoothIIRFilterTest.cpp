/*
 * Checks how a cascade of sections is exchanged while audio runs, against a plain reference
 * filter. At 48 kHz a change takes 1920 frames: for 960 the new cascade runs unheard beside the
 * old one, then it is faded in over another 960. Coefficients set before the first block or
 * followed by a reset apply at once. The tests call the helper for consecutive ranges of one
 * vector, so the filter's state runs on between calls as it would in a stream.
 */
#include "DSP/Primitives/Filter/SmoothIIRFilter.h"

#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

using namespace DSP;

namespace {

constexpr FilterSection smoother{0.1, 0.1, 0, 1, -0.8, 0};
constexpr FilterSection resonance{1, 0.3, 0.2, 1, -1.8, 0.9};

std::vector<double> makeInput(std::size_t frames) {
    std::vector<double> input(frames);
    for (std::size_t i = 0; i < frames; ++i)
        input[i] = std::sin(0.05 * i) + std::cos(1.7 * i * i);
    return input;
}

// Direct form without a division by a0, so the sections given here need an a0 of 1.
std::vector<double> filter(const std::vector<FilterSection>& sections, std::vector<double> samples,
                           std::size_t start = 0) {
    // Silence up to the start leaves the states at 0 there, which equals a cascade that begins at
    // that frame.
    std::fill_n(samples.begin(), start, 0);
    for (const auto& [b0, b1, b2, a0, a1, a2] : sections) {
        double x1 = 0, x2 = 0, y1 = 0, y2 = 0;
        for (double& sample : samples) {
            const double y = b0 * sample + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
            x2 = x1;
            x1 = sample;
            y2 = y1;
            y1 = y;
            sample = y;
        }
    }
    return samples;
}

// Processes three equal channels in uneven blocks.
void process(SmoothIIRFilter& smooth, std::vector<double>& samples, std::size_t first, std::size_t last) {
    // The copies are made before the guard exists, since they allocate.
    std::vector<double> second = samples, third = samples;
    const TestSupport::RealtimeGuard guard;
    // Block sizes run 1, 6, 31, 156, 80, 401, 604 and so on; the last one is cut to end at the
    // given frame.
    for (std::size_t block = 1; first < last; block = block * 5 % 701 + 1) {
        const auto frames = std::min(block, last - first);
        double* const channels[] = {&samples[first], &second[first], &third[first]};
        smooth.Process(static_cast<std::uint32_t>(frames), channels);
        first += frames;
    }
    EXPECT_EQ(guard.Violation(), nullptr);
    EXPECT_EQ(second, samples);
    EXPECT_EQ(third, samples);
}

TEST(SmoothIIRFilter, FadesFromOneCascadeToTheNext) {
    const auto input = makeInput(8000);
    SmoothIIRFilter smooth(3, 6, 48000);
    auto output = input;
    smooth.SetCoefficients(std::vector{smoother, resonance});
    process(smooth, output, 0, 3000);
    smooth.SetCoefficients(std::vector{smoother, smoother});
    smooth.SetCoefficients(std::vector{resonance}); // only the last one counts
    process(smooth, output, 3000, 8000);

    const auto before = filter({smoother, resonance}, input);
    const auto after = filter({resonance}, input, 3000);
    for (std::size_t i = 0; i < 8000; ++i) {
        // The weight is 0 up to frame 3960 and 1 from frame 4920; at frame 4440 it is 1440 / 960 -
        // 1 = 0.5. The new cascade hears the input from frame 3000 on, which is why its reference
        // starts there.
        const double weight = std::clamp((i - 3000.0) / 960 - 1, 0.0, 1.0);
        ASSERT_NEAR(output[i], before[i] + (after[i] - before[i]) * weight, 1e-9) << i;
    }
}

TEST(SmoothIIRFilter, TakesSectionsOfAnyScale) {
    const auto input = makeInput(500);
    SmoothIIRFilter smooth(3, 6, 48000);
    auto output = input;
    FilterSection scaled = smoother;
    for (double& coefficient : scaled)
        coefficient *= 4;
    smooth.SetCoefficients(std::vector{scaled});
    // While disabled, the filter has to leave the samples exactly as they are, so the second pass
    // starts from the same input.
    smooth.enabled = false;
    process(smooth, output, 0, 500);
    EXPECT_EQ(output, input);
    smooth.enabled = true;
    process(smooth, output, 0, 500);
    // By now 0.8 to the power of 499 has wiped out any difference in the starting state. 500
    // frames are also fewer than a fade takes, so enabling must not begin one.
    EXPECT_NEAR(output[499], filter({smoother}, input)[499], 1e-9);
}

TEST(SmoothIIRFilter, TakesSectionsOfAHigherOrder) {
    SmoothIIRFilterOf<4>::Section product{}; // the two sections as one
    for (std::size_t i = 0; i < 3; ++i)
        for (std::size_t k = 0; k < 3; ++k) {
            // Multiplying the polynomials adds up products of equal delay. The factor 2 on both
            // halves cancels out but makes a0 equal to 2; the next denominator coefficient becomes
            // 2 * (-1.8 - 0.8) = -5.2.
            product[i + k] += 2 * smoother[i] * resonance[k];
            product[5 + i + k] += 2 * smoother[3 + i] * resonance[3 + k];
        }
    SmoothIIRFilterOf<4> smooth(1, 1, 48000);
    smooth.SetCoefficients(std::vector{product});
    const auto input = makeInput(300);
    auto output = input;
    double* const channel = output.data();
    smooth.Process(300, &channel);
    const auto expected = filter({smoother, resonance}, input);
    for (std::size_t i = 0; i < 300; ++i)
        ASSERT_NEAR(output[i], expected[i], 1e-9) << i;
}

TEST(SmoothIIRFilter, AChangeWaitsForTheFadeBeforeIt) {
    const auto input = makeInput(8000);
    SmoothIIRFilter smooth(3, 6, 48000);
    auto output = input;
    smooth.SetCoefficients(std::vector{smoother});
    process(smooth, output, 0, 2000);
    smooth.SetCoefficients({});
    process(smooth, output, 2000, 2500);
    smooth.SetCoefficients(std::vector{resonance});
    process(smooth, output, 2500, 8000);
    // The fade to the empty cascade began at frame 2000 and ends at 3920. The resonance set at
    // frame 2500 waits until then.
    EXPECT_EQ(output[2000 + 1920], input[2000 + 1920]);
    // At frame 4880 the resonance has only run unheard for its 960 frames, so the output still
    // equals the input.
    EXPECT_EQ(output[2000 + 1920 + 960], input[2000 + 1920 + 960]);
    EXPECT_NEAR(output[7999], filter({resonance}, input, 3920)[7999], 1e-9);
    EXPECT_FALSE(smooth.IsTransparent());
}

TEST(SmoothIIRFilter, AChangeInARestIsSilent) {
    constexpr FilterSection lowResonance{1, 0, 0, 1, -1.9998, 0.9999}; // rings on for seconds
    // Input up to frame 2000 excites the resonance, and silence follows, so any later output can
    // only come from a kept state.
    auto samples = makeInput(2000);
    samples.resize(6000);
    SmoothIIRFilter smooth(3, 6, 48000);
    smooth.SetCoefficients(std::vector{lowResonance});
    process(smooth, samples, 0, 500);
    smooth.SetCoefficients({});
    // Covers the whole fade, which ends at frame 2420, and leaves the filter at rest.
    process(smooth, samples, 500, 3000);
    smooth.SetCoefficients(std::vector{lowResonance});
    process(smooth, samples, 3000, 6000);
    // Exactly 0, because the cascade starts again from cleared states instead of the old ringing.
    EXPECT_EQ(samples.back(), 0);
}

TEST(SmoothIIRFilter, StartsAfreshAfterAReset) {
    const auto input = makeInput(3000);
    SmoothIIRFilter smooth(3, 6, 48000);
    auto output = input;
    smooth.SetCoefficients(std::vector{smoother});
    process(smooth, output, 0, 1000);
    smooth.SetCoefficients({});
    // Stops after 500 frames, in the middle of the change.
    process(smooth, output, 1000, 1500);
    // The reset drops the rest of the fade and keeps the latest target, so frame 1500 already
    // equals the input. The filter reports itself transparent only once it has processed again.
    smooth.Reset();
    EXPECT_FALSE(smooth.IsTransparent());
    process(smooth, output, 1500, 2000);
    EXPECT_TRUE(smooth.IsTransparent());
    smooth.SetCoefficients(std::vector{resonance, smoother});
    smooth.Reset();
    process(smooth, output, 2000, 3000);
    EXPECT_EQ(output[1500], input[1500]);
    EXPECT_NEAR(output[2001], filter({resonance, smoother}, input, 2000)[2001], 1e-9);
}

} // namespace
