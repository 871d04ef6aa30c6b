/*
 * Checks a spectrum whose bands are analysed with windows of different lengths, long for low bins
 * and short for high ones. Each call takes one hop of samples and writes all bins as pairs of real
 * and imaginary parts. One test reads the windows off an impulse and feeds in unusable samples,
 * the other checks the overall scale with noise.
 */
#include "DSP/Primitives/Spectral/MultiResolutionSpectrum.h"

#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace {

TEST(MultiResolutionSpectrum, TakesEachBandFromItsOwnWindow) {
    DSP::MultiResolutionSpectrum analysis({1024, 255}, {32}, 256, 1); // one band direct, one by FFT
    ASSERT_EQ(analysis.GetFftSize(), 1024u);
    DSP::MultichannelBuffer<float> input(1, 256), output(1, 1026);

    // An impulse has a flat spectrum, as high as the window is where it stands.
    constexpr std::uint32_t position = 600;
    // Four hops of 256 fill the 1024 samples. The impulse at 600 falls in hop 2, at sample 88.
    for (std::uint32_t hop = 0; hop < 4; ++hop) {
        input.Clear();
        if (hop == position / 256)
            input.GetChannel(0)[position % 256] = 1;
        TestSupport::RealtimeGuard guard;
        analysis.Process(input.GetView(), output.GetView());
        EXPECT_STREQ(guard.Violation(), nullptr);
    }
    // Both windows are centred on sample 512, so the impulse stands 88 samples past the middle of
    // either. The root scales each window by its own energy, which lets bands of different lengths
    // share one level.
    const auto window = [](double length) {
        // A Hann window's squares add up to 3/8 of its length.
        const double x = position - 512 + length / 2 + 0.5;
        return (0.5 - 0.5 * std::cos(2 * std::numbers::pi * x / length)) *
               std::sqrt(2 / 1024.0 / (0.375 * length));
    };
    const float* spectrum = output.GetChannel(0);
    for (int bin = 0; bin <= 512; ++bin)
        ASSERT_NEAR(std::hypot(spectrum[2 * bin], spectrum[2 * bin + 1]), window(bin < 32 ? 1024 : 255), 1e-6)
            << bin;

    analysis.Reset();
    // 1e38 is finite, but adding up a few such samples passes the largest float, near 3.4e38; it
    // must give silence just as NaN and infinity do.
    for (const float bad : {NAN, INFINITY, 1e38f}) {
        input.GetView().Fill(bad);
        analysis.Process(input.GetView(), output.GetView());
        for (const float value : output.GetView()[0])
            ASSERT_EQ(value, 0);
    }
}

TEST(MultiResolutionSpectrum, AddsUpToTheVarianceOfNoise) {
    DSP::MultiResolutionSpectrum analysis({512, 64}, {100}, 128, 1);
    DSP::MultichannelBuffer<float> input(1, 128), output(1, 514);
    double sum = 0;
    std::uint32_t state = 1;
    for (int hop = 0; hop < 2000; ++hop) {
        for (float& sample : input.GetView()[0]) {
            // The product wraps at 32 bits, and the upper 24 bits are spread evenly over -1 to 1,
            // a width of 2 with a variance of 4 / 12.
            state = state * 1664525u + 1013904223u;
            sample = float(state >> 8) / float(1 << 23) - 1; // variance 1/3
        }
        analysis.Process(input.GetView(), output.GetView());
        // The first four hops of 128 only fill the 512-sample window, which leaves 1996 hops to
        // average.
        if (hop >= 4)
            for (const float value : output.GetView()[0])
                sum += value * value;
    }
    EXPECT_NEAR(sum / 1996, 1.0 / 3, 0.01);
}

} // namespace
