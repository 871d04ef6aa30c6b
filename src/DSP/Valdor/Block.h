// The fixed number of samples in which the whole reverb network works: a block.
#pragma once

namespace DSP::Valdor {

inline constexpr unsigned blockSize = 32;

// Delays and lengths of the network are counted in samples at this rate, whatever the running one is.
inline constexpr float referenceRate = 44100;

// The delays of a reverb use more memory for a block than the near caches hold, and other plug-ins empty
// them. So whoever writes or reads a block asks for the next one's memory, which then arrives while the other
// delays run.
inline constexpr unsigned samplesPerLine = 16; // of the cache

inline void FetchBlock(const float* block) {
    for (unsigned i = 0; i < blockSize; i += samplesPerLine)
        __builtin_prefetch(block + i);
}

// Fetches the two cache lines that reading the next block adds, wherever in a line this one begins.
inline void FetchBlockBehind(const float* block) { FetchBlock(block + blockSize + samplesPerLine - 1); }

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
