// The greatest settings of the network. Its delay lines have room for these, and parameters range up to them.
#pragma once

#include "DSP/Valdor/Block.h"

#include <cstdint>

namespace DSP::Valdor {

inline constexpr float longestPreDelay = 1000.00006f; // ms: the float above 1000
inline constexpr float longestSpread = 250;           // ms, of the echoes of a section
inline constexpr float maxSize = 10;                  // a factor of the diffusion's and the tail's lengths

// Milliseconds in reference samples.
constexpr std::int64_t ToReferenceSamples(float milliseconds) {
    return std::int64_t(milliseconds * (referenceRate / 1000));
}

} // namespace DSP::Valdor
