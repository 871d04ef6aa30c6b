/*
 * Compares a real FFT with the sum that defines it, then checks the inverse, work in place, the
 * accepted orders and use from two threads. An order such as 12 stands for 2^12 = 4096 samples.
 * Their n / 2 + 1 bins are stored as pairs of real and imaginary parts, so a buffer for work in
 * place needs n + 2 floats.
 */
#include "Platform/Math/PackedRealFFT.h"

#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <random>
#include <thread>

namespace {

std::vector<float> noise(std::size_t count) {
    // The fixed seed gives the same samples in each run.
    std::mt19937 random(7);
    std::uniform_real_distribution<float> value(-1, 1);
    std::vector<float> result(count);
    for (float& sample : result)
        sample = value(random);
    return result;
}

class PackedRealFFTTest : public testing::TestWithParam<std::uint32_t> {};

TEST_P(PackedRealFFTTest, IsTheFourierTransformAndItsInverse) {
    const auto fft = PackedRealFFT::Create(GetParam());
    const std::size_t n = fft->GetLength();
    const auto samples = noise(n);
    // Filled with 9 to prove that Forward itself writes the two zeros checked below.
    std::vector<float> spectrum(n + 2, 9.0f);
    fft->Forward(samples.data(), spectrum.data());
    EXPECT_EQ(spectrum[1], 0);
    EXPECT_EQ(spectrum[n + 1], 0);

    // At order 16 this checks 33 bins instead of 32769.
    const std::size_t step = std::max<std::size_t>(1, n / 64); // the definition takes n steps per bin
    for (std::size_t k = 0; k <= n / 2; k += step) {
        double re = 0, im = 0;
        for (std::size_t j = 0; j < n; ++j) {
            // The remainder keeps the angle within one turn, where it loses less precision.
            const double angle = -2 * std::numbers::pi * double(j * k % n) / double(n);
            re += samples[j] * std::cos(angle);
            im += samples[j] * std::sin(angle);
        }
        ASSERT_NEAR(spectrum[2 * k], re, 1e-6 * double(n + 8)) << "bin " << k;
        ASSERT_NEAR(spectrum[2 * k + 1], im, 1e-6 * double(n + 8)) << "bin " << k;
    }

    std::vector<float> inPlace(samples);
    inPlace.resize(n + 2);
    fft->Forward(inPlace.data(), inPlace.data());
    EXPECT_EQ(inPlace, spectrum);

    // The copy in place still holds zeros here, and both inverses must agree exactly.
    spectrum[1] = spectrum[n + 1] = 5; // ignored
    std::vector<float> back(n);
    fft->Inverse(spectrum.data(), back.data());
    fft->Inverse(inPlace.data(), inPlace.data());
    for (std::size_t j = 0; j < n; ++j) {
        ASSERT_NEAR(back[j], samples[j], 2e-6) << "sample " << j;
        ASSERT_EQ(back[j], inPlace[j]) << "sample " << j;
    }
}

INSTANTIATE_TEST_SUITE_P(Orders, PackedRealFFTTest, testing::Values(1, 2, 3, 4, 5, 8, 11, 16));

TEST(PackedRealFFT, HasNoTransformOfOneSample) {
    EXPECT_FALSE(PackedRealFFT::Create(0));
    EXPECT_FALSE(PackedRealFFT::Create(32));
}

TEST(PackedRealFFT, ServesTwoThreadsWithOneSetUpAndWithoutAllocating) {
    const auto fft = PackedRealFFT::Create(12);
    const auto samples = noise(4096);
    std::vector<float> expected(4098);
    fft->Forward(samples.data(), expected.data());

    const auto work = [&] {
        std::vector<float> data(4098);
        int wrong = 0;
        const TestSupport::RealtimeGuard guard;
        for (int round = 0; round < 100; ++round) {
            // Copied afresh, since samples that have been through the inverse are rounded and
            // would no longer match exactly.
            std::copy(samples.begin(), samples.end(), data.begin());
            fft->Forward(data.data(), data.data());
            wrong += data != expected;
            fft->Inverse(data.data(), data.data());
        }
        EXPECT_EQ(guard.Violation(), nullptr);
        EXPECT_EQ(wrong, 0);
    };
    std::thread other(work);
    work();
    other.join();
}

} // namespace
