/*
 * Checks the design of taps from a spectrum, the analysis of an impulse response and the
 * transforms behind both. Spectra hold half the transform size plus one bins, so a size of 64
 * needs 33. Output vectors are often filled with 9 beforehand, which shows what was written and
 * what was left alone. The last tests supply the memory and transforms from outside and check the
 * double precision transforms.
 */
#include "DSP/Primitives/Fir.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

// Expected numbers come from numpy and scipy.

namespace {

// Needs at least 11 bins: ten of 1, one of 0.5 at the edge, and zeros above.
std::vector<float> lowpass(std::size_t bins) {
    std::vector<float> magnitude(bins);
    std::fill_n(magnitude.begin(), 10, 1.0f);
    magnitude[10] = 0.5f;
    return magnitude;
}

// H(z) = (1 - 1.2 / z + 0.6 / z^2) / (1 - 0.9 / z + 0.5 / z^2), after 20 samples
std::vector<float> delayedResonance(std::size_t length) {
    std::vector<double> y(length);
    // The loop starts at 20, so the two look-backs stay inside the vector. The first values from
    // there are 1, -1.2 + 0.9 = -0.3 and 0.6 - 0.27 - 0.5 = -0.17.
    for (std::size_t i = 20; i < length; ++i)
        y[i] = (i == 20) - 1.2 * (i == 21) + 0.6 * (i == 22) + 0.9 * y[i - 1] - 0.5 * y[i - 2];
    return {y.begin(), y.end()};
}

TEST(Fir, DesignsFromAMagnitude) {
    Fir fir({64});
    std::vector<float> taps(64, 9.0f);
    // Without a phase the taps are symmetric, and a tap count of 0 stands for the full 64.
    fir.DesignFromMagnitude(lowpass(33).data(), 64, taps.data(), nullptr, 0, 6);
    const float expected[] = {0.3125f,       0.26370008f,   0.14490543f,   0.020028724f,
                              -0.053061277f, -0.056951168f, -0.017775002f, 0.02106645f};
    // The centre is tap 31. Its value is the mean of the spectrum: bin 0 counts once and the
    // others twice, so (1 + 18 + 1) / 64 = 0.3125.
    for (std::size_t i = 0; i < std::size(expected); ++i)
        EXPECT_NEAR(taps[31 + i], expected[i], 1e-7) << i;
    // Compares taps 0 to 30 with taps 62 down to 32. Tap 63 has no partner and has to be 0.
    EXPECT_TRUE(std::equal(taps.begin(), taps.begin() + 31, taps.rend() - 63));
    EXPECT_EQ(taps[63], 0);
}

TEST(Fir, DesignsFromMagnitudeAndPhase) {
    Fir fir({64});
    std::vector<float> phase(33);
    for (std::size_t k = 0; k < 32; ++k)
        phase[k] = -0.3f * std::sqrt(float(k));
    // One more than the 16 taps asked for; the last 9 has to survive.
    std::vector<float> taps(17, 9.0f);
    fir.DesignFromMagnitude(lowpass(33).data(), 64, taps.data(), phase.data(), 16, 2);
    const float expected[] = {0.0063225849f,
                              0.018443811f,
                              0.010738559f,
                              -0.026726945f,
                              -0.072576142f,
                              -0.079882922f,
                              -0.012532701f,
                              0.11682134f,
                              0.24488078f,
                              0.29997539f,
                              0.25497405f,
                              0.14542685f,
                              0.038559219f,
                              -0.01749021f,
                              -0.02068617f,
                              -0.00142503f,
                              9};
    for (std::size_t i = 0; i < taps.size(); ++i)
        EXPECT_NEAR(taps[i], expected[i], 1e-7) << i;
}

TEST(Fir, AnalysesMagnitudeAndExcessPhase) {
    Fir fir({1024});
    const auto response = delayedResonance(300);
    std::vector<float> magnitude(513), phase(513), delay(513), group(513);
    fir.AnalyseSpectrum(response.data(), 300, 1024, magnitude.data(), phase.data(), false, delay.data());
    // The 5 is subtracted from the result. At bin 0 the response has a delay of 20 - 0.1667 =
    // 19.8333 samples, which leaves 14.8333.
    fir.GroupDelay(5, response.data(), 300, 1024, group.data());

    // The magnitude at bin 0 is 0.4 / 0.6 and at bin 512 it is 2.8 / 2.4. The phase comes without
    // the bulk of the delay, about 20 samples. The phase delay is minus the phase over the angular
    // frequency, at bin 512 -0.26961 / pi = -0.08582, and 0 at bin 0, where that division is
    // impossible.
    const struct {
        std::size_t bin;
        float magnitude, phase, phaseDelay, groupDelay;
    } cases[] = {{0, 0.66666665f, 0, 0, 14.833333f},
                 {1, 0.66665166f, 0.0015494191f, -0.25251605f, 14.833244f},
                 {10, 0.66516743f, 0.015676094f, -0.25548061f, 14.824311f},
                 {100, 0.58464345f, 0.46165841f, -0.75238623f, 13.193465f},
                 {200, 1.2383537f, 0.46051935f, -0.37526492f, 15.759187f},
                 {300, 1.205763f, 0.28024737f, -0.15224407f, 15.177777f},
                 {511, 1.1666673f, 0.26948544f, -0.085947746f, 15.065477f},
                 {512, 1.1666667f, 0.26961026f, -0.085819611f, 15.065476f}};

    for (const auto& c : cases) {
        EXPECT_NEAR(magnitude[c.bin], c.magnitude, 1e-6) << c.bin;
        EXPECT_NEAR(phase[c.bin], c.phase, 1e-4) << c.bin;
        EXPECT_NEAR(delay[c.bin], c.phaseDelay, 1e-4) << c.bin;
        EXPECT_NEAR(group[c.bin], c.groupDelay, 1e-4) << c.bin;
    }
}

TEST(Fir, WritesNothingForASizeThatHasNoTransform) {
    Fir fir;
    fir.AddFloatFFT(100); // would be one of 128 samples
    std::vector<float> out(256, 9.0f);
    const std::vector<float> input(256, 1.0f), untouched = out;
    // No transform was added for 64, and 100 is not a power of two. Both calls have to return
    // without touching the output.
    for (const std::uint32_t n : {64u, 100u}) {
        fir.DesignFromMagnitude(input.data(), n, out.data(), nullptr, 0, 6);
        fir.AnalyseSpectrum(input.data(), 10, n, out.data(), out.data(), false, out.data());
        fir.GroupDelay(0, input.data(), 10, n, out.data());
    }
    EXPECT_EQ(out, untouched);
}

// A minimal host: one slot for a transform of each order, empty until prepared, and one block of
// memory used as a stack. Blocks have to be freed in reverse order, because freeing only lowers
// the fill level. Reserving may move the memory, so it must not happen while a block is in use.
struct Host : DSP::ProcessingFFTPool, DSP::ProcessingMemoryPool {
    std::vector<std::unique_ptr<DSP::RealFFTSetup>> ffts{32};
    std::vector<char> memory;
    std::uint32_t used = 0, highest = 0;

    void PrepareFFT(std::uint32_t order) override { ffts[order] = DSP::RealFFTSetup::Create(order); }

    const DSP::RealFFTSetup* GetFFT(std::uint32_t order) override { return ffts[order].get(); }

    void ReserveProcessingMemory(std::uint32_t bytes) override { memory.resize(bytes); }

    void* AllocateProcessingMemory(std::uint32_t bytes) override {
        used += bytes;
        highest = std::max(highest, used);
        // The block begins at the old fill level. Nothing is checked here; the test compares the
        // highest level with the size afterwards.
        return memory.data() + used - bytes;
    }

    void FreeProcessingMemory(void*, std::uint32_t bytes) override { used -= bytes; }

    std::uint32_t GetProcessingMemoryInUse() const override { return used; }
};

TEST(Fir, WorksInTheMemoryOfAHost) {
    Host host;
    Fir fir({512}, &host, &host);
    const auto response = delayedResonance(300);
    std::vector<float> group(513);
    fir.GroupDelay(5, response.data(), 300, 1024, group.data());
    EXPECT_NEAR(group[100], 13.193465, 1e-4);
    // More than three buffers of 1024 floats, 12288 bytes, which shows that the work was done in
    // the host's memory.
    EXPECT_GT(host.highest, 3 * 4 * 1024u);
    EXPECT_LE(host.highest, host.memory.size());
    EXPECT_EQ(host.used, 0u);
}

TEST(Fir, KeepsTransformsInDoublePrecision) {
    Fir fir({}, nullptr, nullptr, {2, 1024});
    // Only the sizes asked for exist; a smaller one does not come along with 1024.
    EXPECT_EQ(fir.GetDoubleFFT(512), nullptr);
    for (const std::uint32_t size : {2u, 1024u}) {
        auto* const fft = fir.GetDoubleFFT(size);
        ASSERT_TRUE(fft);
        const std::uint32_t bin = size / 4; // 0 for the shortest
        // The spectrum takes two values more than the samples: size / 2 + 1 pairs of a real and an
        // imaginary part, written in place.
        std::vector<double> samples(size + 2);
        for (std::uint32_t i = 0; i < size; ++i)
            samples[i] = 0.1 + std::cos(2 * std::numbers::pi * bin * i / size);
        auto spectrum = samples;
        fft->Forward(spectrum.data(), spectrum.data());
        // A cosine on a bin of its own gives half the size, 512 here. For size 2 the bin is 0,
        // where the cosine is a constant 1 and joins the offset, so the sum is 2 * 1.1 = 2.2.
        EXPECT_NEAR(spectrum[2 * bin], bin > 0 ? size / 2 : 1.1 * size, 1e-11);
        EXPECT_NEAR(spectrum[0], bin > 0 ? 0.1 * size : 1.1 * size, 1e-11);
        EXPECT_EQ(spectrum[size + 1], 0);
        fft->Inverse(spectrum.data(), spectrum.data());
        // Forward and inverse together restore the samples, so the caller has no scaling to do.
        for (std::uint32_t i = 0; i < size; ++i)
            ASSERT_NEAR(spectrum[i], samples[i], 1e-14);
    }
}

} // namespace
