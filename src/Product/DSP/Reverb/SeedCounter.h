// Gives each reverb of the process a seed of its own for its random modulation.
#pragma once

#include <atomic>
#include <cstdint>

namespace OrvelReverb {

// Seeds are never 0. [any thread]
class SeedCounter {
public:
    explicit SeedCounter(std::uint32_t firstSeed) : next(firstSeed) {}

    // The counter that all instances share; it starts at a random seed.
    static SeedCounter& GetShared();

    std::uint32_t Take();
    // Seeds up to this one, which a saved project carries, are not given out any more.
    void KeepAbove(std::uint32_t seed);

private:
    std::atomic<std::uint32_t> next;
};

} // namespace OrvelReverb
