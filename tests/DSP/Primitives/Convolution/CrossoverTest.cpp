/*
 * Splits noise, sines and silence into three bands and checks that the bands add up to the delayed
 * input, that each frequency lands in its band, and that the engines agree. The fixture prepares
 * one crossover, and Split and MeasureGains drive it in place. The crossover carries its history
 * from call to call, so a test that needs a clean start has to call Reset first; MeasureGains does
 * so itself.
 */
#include "DSP/Primitives/Convolution/Crossover.h"

#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <numbers>
#include <numeric>
#include <random>

namespace {

constexpr std::uint32_t block = 64;
constexpr float frequencies[] = {200, 2000};

class CrossoverTest : public testing::Test {
protected:
    void SetUp() override {
        crossover.Initialize(1, 48000, block);
        crossover.Setup(frequencies, {.filterLength = 4096});
    }

    // Splits in place, in blocks of any length; the bands are joined again afterwards.
    std::array<std::vector<float>, 3> Split(const std::vector<float>& input, std::uint32_t size = block) {
        std::array<std::vector<float>, 3> bands;
        // The input fills only the first part, but the output needs room for three bands.
        std::vector<float> work(3 * size);
        float* channel = work.data();
        for (std::size_t start = 0; start < input.size(); start += size) {
            const auto count = std::min<std::size_t>(size, input.size() - start);
            std::copy_n(input.begin() + std::ptrdiff_t(start), count, work.begin());
            crossover.Process(&channel, std::uint32_t(count), &channel);
            // The bands lie one after another at a distance of the call's count, not of the
            // buffer's size. A short last block therefore packs them closer together.
            for (std::size_t b = 0; b < 3; ++b)
                bands[b].insert(bands[b].end(), channel + b * count, channel + (b + 1) * count);
        }
        return bands;
    }

    std::array<double, 3> MeasureGains(double frequency) {
        // The first 9600 frames let the 4096-tap filter settle before the 4800 that are measured.
        std::vector<float> sine(14400);
        for (std::size_t i = 0; i < sine.size(); ++i)
            sine[i] = float(std::sin(2 * std::numbers::pi * frequency * double(i) / 48000));
        crossover.Reset();
        const auto bands = Split(sine);
        std::array<double, 3> gains;
        for (std::size_t b = 0; b < 3; ++b) { // whole periods at the end, free of the start
            const auto tail = bands[b].end() - 4800;
            // The squares of a sine with amplitude A add up to A^2 * 4800 / 2 over whole periods,
            // so the root of the sum over 2400 is A.
            gains[b] = std::sqrt(std::inner_product(tail, bands[b].end(), tail, 0.0) / 2400);
        }
        return gains;
    }

    Crossover crossover;
};

std::vector<float> noise(std::size_t count) {
    std::mt19937 random(3);
    std::uniform_real_distribution<float> value(-1, 1);
    std::vector<float> samples(count);
    for (float& sample : samples)
        sample = value(random);
    return samples;
}

TEST_F(CrossoverTest, BandsAddUpToTheDelayedInput) {
    // Half the filter length less one: 4096 / 2 - 1.
    EXPECT_EQ(crossover.GetLatency(), 2047u);
    const auto input = noise(10000);
    for (const std::uint32_t size : {block, 37u, 1000u}) { // the last is above the maximum
        const auto bands = Split(input, size);
        // Earlier frames come before the latency has passed and have no input to compare with.
        for (std::size_t i = 2047; i < input.size(); ++i)
            ASSERT_NEAR(bands[0][i] + bands[1][i] + bands[2][i], input[i - 2047], 1e-5) << size << ", " << i;
        crossover.Reset();
    }
}

TEST_F(CrossoverTest, PutsEachFrequencyIntoItsBand) {
    // The steps use the default narrowing and lie well inside their bands. The slopes are for a
    // narrowing of 0: the gains cross at 0.5 on each split frequency, and 632 is the geometric
    // middle of 200 and 2000, where the middle band alone is left.
    const struct {
        double frequency;
        std::array<double, 3> gains;
    } steps[] = {{100, {1, 0, 0}}, {700, {0, 1, 0}}, {9000, {0, 0, 1}}},
      slopes[] = {{20, {1, 0, 0}}, {200, {0.5, 0.5, 0}}, {632, {0, 1, 0}}, {2000, {0, 0.5, 0.5}}};

    const auto expectGains = [&](double frequency, const std::array<double, 3>& gains) {
        const auto measured = MeasureGains(frequency);
        for (std::size_t b = 0; b < 3; ++b)
            EXPECT_NEAR(measured[b], gains[b], 0.02) << frequency << " Hz, band " << b;
    };
    for (const auto& step : steps)
        expectGains(step.frequency, step.gains);
    crossover.Setup(frequencies, {.filterLength = 4096, .narrowing = 0});
    for (const auto& slope : slopes)
        expectGains(slope.frequency, slope.gains);
}

TEST_F(CrossoverTest, TreatsBothSidesOfABinAlike) {
    // Bins 16 and 192 exactly, where rounding decides which band gets the bin.
    constexpr float onBins[] = {187.5f, 2250}; // of 48000 / 4096 Hz each
    crossover.Setup(onBins, {.filterLength = 4096});
    const auto gains = MeasureGains(onBins[1]); // 225 periods in the tail
    EXPECT_GT(gains[1], 0.5);
    crossover.Setup(std::array{187.5f, 2249.f}, {.filterLength = 4096});
    // With the edge 1 Hz lower, bin 192 lies above it and goes mostly to the top band.
    EXPECT_LT(MeasureGains(onBins[1])[1], 0.5);
    crossover.Setup(std::array{187.4f, 2250.f}, {.filterLength = 4096});
    const double above = MeasureGains(onBins[0])[1];
    crossover.Setup(onBins, {.filterLength = 4096});
    // The lower edge may lie on bin 16 or just below it; the middle band gets the same share of
    // that bin.
    EXPECT_NEAR(MeasureGains(onBins[0])[1], above, 1e-3);
}

TEST_F(CrossoverTest, ForgetsOnResetButNotOnAnEqualSetup) {
    const std::vector<float> silence(4096);
    const auto isSilent = [&] {
        const auto bands = Split(silence);
        // The comparison is exact, so even a faint rest of earlier sound counts as not silent.
        return std::all_of(bands.begin(), bands.end(), [&](const auto& band) { return band == silence; });
    };
    Split(noise(5000));
    crossover.Setup(frequencies, {.filterLength = 4096, .rebuild = false});
    EXPECT_FALSE(isSilent());
    // The silence above has pushed the earlier noise out, so Reset needs new sound to forget.
    Split(noise(5000));
    crossover.Reset();
    EXPECT_TRUE(isSilent());
}

TEST_F(CrossoverTest, AllocatesNothingAndFillsTails) {
    const auto input = noise(block);
    const float* const channel = input.data();
    DSP::DataTail bands[3];
    // Five frames of history come before the block, and the 5 given to ProcessIntoTails writes
    // right behind them.
    for (auto& band : bands)
        band.Setup(1, block, 5);
    const TestSupport::RealtimeGuard guard;
    // 6400 frames are more than the filter length, so the last block holds only settled output.
    for (int i = 0; i < 100; ++i)
        crossover.ProcessIntoTails(&channel, block, bands, 5);
    EXPECT_EQ(guard.Violation(), nullptr);
    for (std::uint32_t i = 0; i < block; ++i)
        EXPECT_NEAR(bands[0].GetChannel(0)[i + 5] + bands[1].GetChannel(0)[i + 5] +
                        bands[2].GetChannel(0)[i + 5],
                    input[(i + 1) % block], 1e-5);
}

TEST_F(CrossoverTest, PassesASingleBandThrough) {
    const auto input = noise(block);
    crossover.Setup({}, {});
    EXPECT_EQ(crossover.GetLatency(), 0u);
    EXPECT_EQ(Split(input)[0], input);

    Crossover fresh;
    fresh.Initialize(1, 48000, block);
    const float* const in = input.data();
    std::vector<float> output(block);
    float* out = output.data();
    fresh.Process(&in, block, &out);
    EXPECT_EQ(output, input);
}

TEST_F(CrossoverTest, SoundsTheSameWithAllEngines) {
    const auto input = noise(64 * block);
    for (const std::uint32_t filterLength : {64u, 1024u}) {
        crossover.Setup(frequencies, {.filterLength = filterLength});
        crossover.Reset();
        const auto expected = Split(input);
        for (const auto engine : {Crossover::Engine::EvenBlocks, Crossover::Engine::LongTransforms}) {
            crossover.Setup(frequencies, {.filterLength = filterLength, .engine = engine});
            for (int i = 0; i < 2; ++i) {
                crossover.Reset();
                const auto bands = Split(input);
                for (std::size_t b = 0; b < 3; ++b)
                    for (std::size_t n = 0; n < input.size(); ++n)
                        ASSERT_NEAR(bands[b][n], expected[b][n], 1e-5)
                            << filterLength << ' ' << b << ' ' << n;
                crossover.Reset();
            }
        }
    }
}

} // namespace
