// The network's random number generator. It remembers its seed, so that a reset replays the same sequence.
#pragma once

#include <cstdint>
#include <random>

namespace DSP::Valdor {

class ModernGenerator {
public:
    explicit ModernGenerator(std::uint32_t firstSeed) : engine(firstSeed), seed(firstSeed) {}

    void Seed(std::uint32_t newSeed) {
        seed = newSeed;
        Reseed();
    }

    void Reseed() { engine.seed(seed); }

    std::uint32_t Next() { return std::uint32_t(engine()); }

    // One draw. Rounding to float lets the result reach the upper bound.
    float Uniform(float low, float high) { return (high - low) * (float(Next()) * 0x1p-32f) + low; }

private:
    std::mt19937 engine;
    std::uint32_t seed;
};

} // namespace DSP::Valdor
