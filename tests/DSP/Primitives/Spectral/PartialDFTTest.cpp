/*
 * Compares a DFT that reads only a stretch of the samples and gives only some bins with a full
 * 4096-point FFT of the same samples among zeros.
 */
#include "DSP/Primitives/Spectral/PartialDFT.h"

#include "DSP/Primitives/RealFFTSetup.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>

namespace {

TEST(PartialDFT, GivesTheBinsOfTheWholeTransform) {
    // Each range is a first index and a count. The rows include a single sample at the very end
    // with all 2049 bins, and a request for no bins.
    const struct {
        DSP::PartialDFT::Range stretch, bins;
    } cases[] = {{{512, 3072}, {0, 6}},
                 {{2000, 96}, {345, 1704}},
                 {{1871, 353}, {116, 121}},
                 {{4095, 1}, {0, 2049}},
                 {{0, 33}, {7, 0}}};

    const auto fft = DSP::RealFFTSetup::Create(12);
    std::mt19937 random(1);
    std::uniform_real_distribution<float> noise(-1, 1);
    for (const auto& [stretch, bins] : cases) {
        // The FFT works in place, and 2049 complex bins need 4098 floats.
        std::vector<float> samples(stretch.count), whole(4098), values(2 * bins.count);
        std::ranges::generate(samples, [&] { return noise(random); });
        std::ranges::copy(samples, whole.begin() + stretch.first);
        fft->Forward(whole.data(), whole.data());
        DSP::PartialDFT(4096, stretch, bins).Forward(samples.data(), values.data());
        // Bins are pairs of floats, hence twice the first bin. The tolerance grows with the root
        // of the sample count, as random rounding errors do.
        for (std::size_t i = 0; i < values.size(); ++i)
            ASSERT_NEAR(values[i], whole[2 * bins.first + i], 5e-6 * std::sqrt(stretch.count))
                << stretch.count << ", " << i;
    }
}

} // namespace
