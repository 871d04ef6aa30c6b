/*
 * Compares impulse responses of the network for different chorus modes, seeds and interpolations.
 * GetResponse builds a fresh network for each call, so two responses differ only through its
 * arguments. GetEnergy reduces a response to one number for the cases where the samples themselves
 * can't be equal.
 */
#include "DSP/Valdor/Tail/TailNetwork.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

namespace DSP::Valdor {
namespace {

std::vector<float> GetResponse(ChorusModulator::Mode mode, std::uint32_t chorusSeed,
                               TailNetwork::Interpolation interpolation) {
    TailNetwork network(48000, interpolation);
    network.SetChorusMode(mode);
    network.SetChorusDepth(1);
    // The first seed stays at 1, so only the chorus can bring chance into a comparison.
    network.Seed(1, chorusSeed);
    network.Reset();
    std::vector<float> left(24000), right(24000);
    left[0] = right[0] = 1;
    network.Process(left.data(), right.data(), 24000);
    return left;
}

float GetEnergy(const std::vector<float>& sound) {
    float sum = 0;
    for (const float sample : sound)
        sum += sample * sample;
    return sum;
}

TEST(TailNetworkTest, ChorusesInTheWayAskedFor) {
    using enum TailNetwork::Interpolation;
    using Mode = ChorusModulator::Mode;
    const auto still = GetResponse(Mode::Still, 2, BandLimited);
    const float energy = GetEnergy(still);
    // Two silent responses would be equal as well, and the ratios below divide by this.
    EXPECT_GT(energy, 0.001f);
    EXPECT_EQ(still, GetResponse(Mode::Still, 3, BandLimited)) << "chance has no say";
    EXPECT_NE(GetResponse(Mode::Random, 2, BandLimited), GetResponse(Mode::Random, 3, BandLimited));

    EXPECT_NEAR(GetEnergy(GetResponse(Mode::Still, 2, Linear)) / energy, 1, 0.1);
    EXPECT_NEAR(GetEnergy(GetResponse(Mode::Random, 2, Linear)) / energy, 1, 0.3);
    EXPECT_NE(GetResponse(Mode::Random, 2, Linear), GetResponse(Mode::Random, 2, BandLimited));
}

} // namespace
} // namespace DSP::Valdor
