// The fixed number of samples in which the whole reverb network works: a block.
#pragma once

namespace DSP::Valdor {

inline constexpr unsigned blockSize = 32;

// Delays and lengths of the network are counted in samples at this rate, whatever the running one is.
inline constexpr float referenceRate = 44100;

// The blocks must not overlap.
inline void CopyBlock(float* __restrict to, const float* __restrict from) {
    for (unsigned i = 0; i < blockSize; ++i)
        to[i] = from[i];
}

inline void FillBlock(float* block, float value) {
    for (unsigned i = 0; i < blockSize; ++i)
        block[i] = value;
}

} // namespace DSP::Valdor
