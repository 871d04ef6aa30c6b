/*
 * Hands out seeds from an atomic counter, so that threads can take and raise it without a lock.
 */
#include "Product/DSP/Reverb/SeedCounter.h"

#include <random>

namespace OrvelReverb {

SeedCounter& SeedCounter::GetShared() {
    static SeedCounter counter([] {
        std::random_device device;
        return std::uniform_int_distribution<std::uint32_t>(1, 0x55555555)(device);
    }());
    return counter;
}

std::uint32_t SeedCounter::Take() {
    std::uint32_t seed;
    // After 0xFFFFFFFF the counter wraps round to 0, which is skipped.
    do
        seed = next++;
    while (seed == 0);
    return seed;
}

void SeedCounter::KeepAbove(std::uint32_t seed) {
    const std::uint32_t above = seed + 1; // 0 when there is none above
    std::uint32_t current = next;
    // A failed exchange reloads current, so a higher value set meanwhile by another thread ends
    // the loop and stays.
    while (current < above && !next.compare_exchange_weak(current, above)) {
    }
}

} // namespace OrvelReverb
