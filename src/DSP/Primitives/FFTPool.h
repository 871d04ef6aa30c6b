// Makes each real FFT set-up once, on demand, and shares it among all users of the same size.
#pragma once

#include "DSP/Primitives/RealFFTSetup.h"
#include "VyxBase/Util/CriticalSection.h"

#include <array>
#include <atomic>
#include <cstdint>

namespace Util {

// Sizes are given as base-2 logarithms; those from 32 on are ignored. Owners prepare the sizes they need
// while they set themselves up, since making one locks and allocates; getting one that exists does neither.
// [any thread, but nobody may use the pool or its set-ups while it is destroyed]
class FFTPool {
public:
    explicit FFTPool(const String& name);
    ~FFTPool();
    FFTPool(const FFTPool&) = delete;
    FFTPool& operator=(const FFTPool&) = delete;

    void Prepare(std::uint32_t order);

    // Makes the set-up if it is missing. Null for 0 and from 32 on.
    const DSP::RealFFTSetup* Get(std::uint32_t order);

    // Bit n is set once Prepare has made, or tried to make, the set-up of order n.
    std::uint32_t GetPreparedMask() const { return preparedMask.load(std::memory_order_acquire); }

private:
    void Create(std::uint32_t order);

    Atomic::CriticalSection lock;
    std::array<std::atomic<const DSP::RealFFTSetup*>, 32> setups{}; // written under the lock
    std::atomic<std::uint32_t> preparedMask = 0;
};

} // namespace Util
