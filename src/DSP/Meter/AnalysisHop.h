// How far apart the spectra of the meters are.
#pragma once

#include <cstdint>

namespace DSP::Meter {

// The smallest power of two of samples, from 8 up, that lasts at least 7 ms.
constexpr std::uint32_t GetAnalysisHop(float sampleRate) {
    std::uint32_t hop = 8;
    while (float(hop) < sampleRate * 0.007f)
        hop *= 2;
    return hop;
}

} // namespace DSP::Meter
