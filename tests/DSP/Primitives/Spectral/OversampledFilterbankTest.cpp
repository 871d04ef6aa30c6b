/*
 * Sends noise through a filterbank and back, and expects the input again after the bank's latency.
 * Analyze turns a block into one spectrum for each hop, and Synthesize overlaps and adds those
 * spectra into samples; both keep state between calls, which Reset clears. The other tests read
 * the window shapes off an impulse and check the frequency edges of the bins.
 */
#include "DSP/Primitives/Spectral/OversampledFilterbank.h"

#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

using DSP::OversampledFilterbank;
using Window = OversampledFilterbank::Window;

// Depends on n alone, so the expected output at any time can be computed again by shifting the
// index, without storing the input. The upper 24 bits of the wrapped product are scaled to between
// -1 and 1.
float noise(std::uint32_t n) { return float((n * 2654435761u) >> 8) / float(1 << 23) - 1; }

TEST(OversampledFilterbank, GivesTheInputBackAfterItsLatency) {
    const struct {
        std::uint32_t fftSize, hop, windowLength;
        Window window;
        std::uint32_t blockSize;
        double tolerance;
    } cases[] = {
        {64, 32, 0, Window::KaiserBesselDerived, 64, 1e-5},
        {128, 32, 64, Window::KaiserBesselDerived, 32, 1e-5}, // padded frames
        {64, 16, 0, Window::Hann, 256, 1e-5},                 // blocks longer than the window
        {64, 8, 0, Window::Blackman, 8, 1e-5},
        {64, 32, 0, Window::KaiserBesselDerived, 32, 1e-5},
    };

    for (const auto& test : cases) {
        OversampledFilterbank bank;
        bank.Initialize({.channels = 2,
                         .fftSize = test.fftSize,
                         .hopSize = test.hop,
                         .windowLength = test.windowLength,
                         .window = test.window});
        const auto latency = bank.GetLatency();
        DSP::MultichannelBuffer<float> block(2, test.blockSize);
        // Holds the frames of one block one after another: a block of 256 with a hop of 16 needs
        // 16 spectra. Block sizes therefore have to be multiples of the hop.
        DSP::MultichannelBuffer<float> spectra(2, test.blockSize / test.hop * bank.GetSpectrumSize());
        for (std::uint32_t start = 0; start < 1024; start += test.blockSize) {
            for (std::uint32_t n = 0; n < test.blockSize; ++n) {
                block.GetChannel(0)[n] = noise(start + n);
                // A different factor on the second channel would show any mixing of the two.
                block.GetChannel(1)[n] = -2 * noise(start + n);
            }
            {
                // Has a scope of its own, so that the checks further down are not watched.
                TestSupport::RealtimeGuard guard;
                bank.Analyze(block.GetView(), spectra.GetView());
                // Writes over the block that Analyze has just read; the input is computed again
                // for the comparison.
                bank.Synthesize(spectra.GetView(), block.GetView());
                EXPECT_STREQ(guard.Violation(), nullptr);
            }
            for (std::uint32_t n = 0; n < test.blockSize; ++n) {
                // The test for latency comes first because the unsigned subtraction would wrap
                // around before it.
                const double expected = start + n < latency ? 0 : noise(start + n - latency);
                // The first frames overlap with nothing before them.
                if (start + n < latency || start + n >= 2 * latency) {
                    ASSERT_NEAR(block.GetChannel(0)[n], expected, test.tolerance)
                        << test.fftSize << ' ' << start + n;
                    ASSERT_NEAR(block.GetChannel(1)[n], -2 * expected, 2 * test.tolerance) << start + n;
                }
            }
        }
        // After a reset, empty spectra must give exact zeros; a remaining overlap from the last
        // frames would be heard here.
        bank.Reset();
        spectra.Clear();
        bank.Synthesize(spectra.GetView(), block.GetView());
        for (const float sample : block.GetView()[0])
            EXPECT_EQ(sample, 0);
    }
}

TEST(OversampledFilterbank, BuildsItsWindows) {
    // An impulse has a flat spectrum, as high as the window is where it stands. Numbers from numpy.
    const struct {
        Window window;
        float expected[3];
    } cases[] = {
        {Window::KaiserBesselDerived, {0.5871360f, 0.9999049f, 0.8094883f}},
        {Window::Hann, {0.5366065f, 1.3205235f, 0.7967269f}},
        {Window::Blackman, {0.4079850f, 1.6157305f, 0.7282252f}},
        {Window::Sinc, {0.0000000f, 1.5091021f, 0.0000000f}},
    };

    for (const auto& test : cases)
        for (std::uint32_t i = 0; i < 3; ++i) {
            OversampledFilterbank bank;
            bank.Initialize({.fftSize = 16, .hopSize = 4, .window = test.window});
            // A block of 16 with a hop of 4 makes four frames.
            DSP::MultichannelBuffer<float> block(1, 16), spectra(1, 4 * bank.GetSpectrumSize());
            block.GetChannel(0)[3 + 4 * i] = 1;
            bank.Analyze(block.GetView(), spectra.GetView());
            // The last frame is the block itself.
            const float* spectrum = spectra.GetChannel(0) + 3 * bank.GetSpectrumSize();
            // The position of the impulse only turns the phase of each bin, so the length of the
            // complex value is the same in all nine.
            for (int bin = 0; bin <= 8; ++bin)
                EXPECT_NEAR(std::hypot(spectrum[2 * bin], spectrum[2 * bin + 1]), std::abs(test.expected[i]),
                            1e-5)
                    << int(test.window) << ' ' << i;
        }
}

TEST(OversampledFilterbank, NamesTheEdgesOfItsBins) {
    OversampledFilterbank bank;
    bank.Initialize({.sampleRate = 48000, .fftSize = 8, .hopSize = 4});
    // Bins are 48000 / 8 = 6000 Hz apart and meet halfway, at 3000, 9000 and so on; the first and
    // the last are cut off at 0 and 24000 Hz.
    EXPECT_EQ(bank.GetLowerEdges(), (std::vector<float>{0, 3000, 9000, 15000, 21000}));
    EXPECT_EQ(bank.GetUpperEdges(), (std::vector<float>{3000, 9000, 15000, 21000, 24000}));
}

} // namespace
