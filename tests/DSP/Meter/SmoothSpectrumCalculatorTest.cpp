/*
 * Compares a smoothed spectrum with reference values and with hand-worked formulas. The signal is
 * computed from the sample index alone, so each run gets the same input, and a sine at 1 kHz gives
 * a clear peak to follow. The tests cover windows and bands, the response over time, peak hold and
 * the mixing of channels. Settings and rates are set before Process, and each call to Process then
 * counts as one step in time.
 */
#include "DSP/Meter/SmoothSpectrumCalculator.h"

#include "DSP/Primitives/MultichannelBuffer.h"
#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace {

using Calculator = DSP::SmoothSpectrumCalculator;
using Response = Calculator::Response;

// Two sines over faint noise.
DSP::MultichannelBuffer<float> makeSignal(std::uint32_t frames) {
    DSP::MultichannelBuffer<float> signal(1, frames);
    for (std::uint32_t n = 0; n < frames; ++n) {
        const double angle = 2 * std::numbers::pi * n / 48000;
        // The product wraps at 32 bits, and its top 24 bits are scaled to -1 up to just under 1.
        const double noise = double((n * 2654435761u) >> 8) / (1 << 23) - 1;
        signal.GetChannel(0)[n] =
            static_cast<float>(std::sin(1000 * angle) + 0.1 * std::sin(60 * angle) + 0.05 * noise);
    }
    return signal;
}

TEST(SmoothSpectrumCalculator, MeasuresBinsAndBands) {
    // Order 13 means 8192 samples and 8192 / 2 + 1 = 4097 bins. They are 5.86 Hz apart, so 1 kHz
    // at 170.7 peaks in bin 171.
    const struct {
        Calculator::Settings settings;
        std::size_t count;
        std::vector<std::pair<std::size_t, double>> expected; // from numpy
    } cases[] = {
        {{.window = Calculator::Window::Hamming, .fftOrder = 13},
         4097,
         {{0, 7.118207e-04}, {171, 0.7837125}}},
        {{.window = Calculator::Window::Cosines, .fftOrder = 13}, 4097, {{171, 0.7822607}}},
        {{.window = Calculator::Window::Triangle, .fftOrder = 13}, 4097, {{171, 0.7896859}}},
        {{.window = Calculator::Window::Kaiser, .fftOrder = 13}, 4097, {{171, 0.6764642}}},
        {{.fftOrder = 13}, 4097, {{171, 0.7595888}}},
        {{.window = Calculator::Window::Rectangle, .fftOrder = 13},
         4097,
         {{0, 5.798412e-03}, {171, 0.8263387}}},
        {{.bands = Calculator::Bands::ThirdOctaves},
         32,
         {{3, 1.46268e-3}, {4, 0.0587271}, {16, 0.166655}, {29, 1.1982e-3}, {30, 0}}}, // ends above 24 kHz
        {{.bands = Calculator::Bands::Critical}, 26, {{0, 0.0267211}, {8, 0.192443}, {25, 3.57539e-4}}},
        {{.bands = Calculator::Bands::Octaves}, 11, {{1, 0.0377888}, {5, 0.0957793}, {10, 3.79366e-4}}},
    };

    const auto signal = makeSignal(8192);
    for (const auto& test : cases) {
        Calculator calculator(48000, 1);
        calculator.SetSettings(test.settings);
        // Begins after SetSettings, so only Process is held to realtime rules.
        TestSupport::RealtimeGuard guard;
        calculator.Process(signal.GetView());
        EXPECT_STREQ(guard.Violation(), nullptr);
        ASSERT_EQ(calculator.GetValues().size(), test.count);
        // The tolerance is relative, so an expected 0 has to be met exactly.
        for (const auto& [index, value] : test.expected)
            EXPECT_NEAR(calculator.GetValues()[index], value, 2e-3 * value) << &test - cases << ' ' << index;
    }
}

TEST(SmoothSpectrumCalculator, GivesNarrowBandsTheirNeighboursValue) {
    Calculator calculator(192000, 1);
    calculator.SetSettings({.bands = Calculator::Bands::ThirdOctaves});
    calculator.Process(makeSignal(8192).GetView());
    const auto& values = calculator.GetValues(); // bins are 23.4 Hz apart
    EXPECT_GT(values[0], 0);
    // The lowest bands are narrower than the distance between bins, so bands 1 and 2 take on the
    // value of band 0. Band 3 is the first with its own.
    EXPECT_EQ(values[1], values[0]);
    EXPECT_EQ(values[2], values[0]);
    EXPECT_NE(values[3], values[0]);
}

// The highest value after each of some calls: two of a sine, then silence.
std::vector<float> follow(Calculator& calculator) {
    std::vector<float> heights;
    // 2048 samples fill the whole window at 48 kHz, so each call replaces the input completely and
    // the two silent calls hold no rest of the sine.
    auto signal = makeSignal(2048);
    for (int i = 0; i < 4; ++i) {
        if (i == 2)
            signal.Clear();
        calculator.Process(signal.GetView());
        // 1 kHz / 23.44 Hz = 42.7, hence bin 43.
        heights.push_back(calculator.GetValues()[43]);
    }
    return heights;
}

TEST(SmoothSpectrumCalculator, FollowsInItsOwnTime) {
    // At 30 calls a second the rise time of 0.1 s is 3 calls and the fall time of 1 s is 30. That
    // gives about 0.853 per call upwards and 0.175 downwards.
    const double rise = 1 - std::exp(-5.756467 / (0.1 * 30)), fall = 1 - std::exp(-5.756467 / 30);
    // Each call closes the same share of the gap that is left: 0.853 + 0.147 * 0.853 = 0.978.
    const double second = rise + (1 - rise) * rise;

    const struct {
        Response response;
        double expected[4]; // of the height itself
    } cases[] = {
        {Response::Peaks, {1, 1, std::pow(10, -0.2), std::pow(10, -0.4)}},
        {Response::OneSecond, {rise, second, second * (1 - fall), second * (1 - fall) * (1 - fall)}},
        {Response::Average, {1, 1, 2 / 3.0, 0.5}},
    };

    for (const auto& test : cases) {
        Calculator calculator(48000, 1);
        calculator.SetUpdateRate(30);
        // The first height under the default settings serves as the unit. Setting the response has
        // to start afresh, or the average would still count these four calls.
        const float height = follow(calculator)[0];
        calculator.SetSettings({.response = test.response});
        const auto heights = follow(calculator);
        for (std::size_t i = 0; i < 4; ++i)
            EXPECT_NEAR(heights[i] / height, test.expected[i], 1e-3) << int(test.response) << ' ' << i;
    }
}

TEST(SmoothSpectrumCalculator, HoldsPeaks) {
    Calculator calculator(48000, 1);
    // Two calls a second, so a hold of 1.5 s lasts three calls and one of 1 s lasts two. The sine
    // is last heard in the second of four calls: the longer hold still covers the fourth, the
    // shorter has run out by then.
    calculator.SetUpdateRate(2);
    const auto peaksOf = [&](Calculator::PeakHold hold) {
        calculator.SetPeakHold(hold);
        follow(calculator);
        return calculator.GetPeaks()[43];
    };
    EXPECT_EQ(peaksOf({}), 0);
    EXPECT_GT(peaksOf(Calculator::InfinitePeakHold()), 0.5);
    EXPECT_GT(peaksOf(1.5f), 0.5);
    EXPECT_LT(peaksOf(1.0f), 0.1); // two calls
}

TEST(SmoothSpectrumCalculator, CombinesChannelsOnceThereIsEnoughInput) {
    // The right side is -0.5 times the left, so the mean is (1 - 0.5) / 2 = 0.25 and the
    // difference (1 + 0.5) / 2 = 0.75. The second channel alone gives 0.5, as the sign doesn't
    // show in a spectrum.
    const struct {
        Calculator::Channels channels;
        double expected; // of the left side alone
    } cases[] = {{Calculator::Channels::Mean, 0.25},
                 {Calculator::Channels::Difference, 0.75},
                 {Calculator::Channels::First, 1},
                 {Calculator::Channels::Second, 0.5}};

    const auto signal = makeSignal(2048);
    Calculator mono(48000, 1);
    mono.Process(signal.GetView());
    for (const auto& test : cases) {
        DSP::MultichannelBuffer<float> stereo(2, 300);
        Calculator calculator(48000, 2);
        calculator.SetSettings({.channels = test.channels});
        for (std::uint32_t done = 0; done < 2048;) {
            // Checked ahead of each call, so the value must still be 0 after 1800 samples, which
            // is less than a full window.
            EXPECT_EQ(calculator.GetValues()[43], 0);
            // Six pieces of 300 leave 248 for the last, and Keep hides the old samples behind
            // them.
            const auto count = std::min(300u, 2048 - done);
            for (std::uint32_t n = 0; n < count; ++n, ++done) {
                stereo.GetChannel(0)[n] = signal.GetChannel(0)[done];
                stereo.GetChannel(1)[n] = -0.5f * signal.GetChannel(0)[done];
            }
            calculator.Process(stereo.GetView().Keep(count));
        }
        EXPECT_NEAR(calculator.GetValues()[43] / mono.GetValues()[43], test.expected, 1e-4);
    }
}

} // namespace
