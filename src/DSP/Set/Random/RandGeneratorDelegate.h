// Random numbers that repeat with the same seed.
#pragma once

#include <cstdint>

class RandGeneratorDelegate {
public:
    explicit RandGeneratorDelegate(std::uint32_t seedValue) : seed(seedValue), state(seedValue) {}

    // One of 32768 steps from 0 to 1, both included.
    float Next() {
        state = state * 214013 + 2531011;
        return static_cast<float>((state >> 16) & 0x7FFF) * (1.0f / 32767);
    }

    std::uint32_t GetSeed() const { return seed; }

private:
    const std::uint32_t seed;
    std::uint32_t state;
};
