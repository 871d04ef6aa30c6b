// Reads a render job's audio in long stretches.
#pragma once

#include "DSP/Primitives/MultichannelBuffer.h"

#include <cstdint>

namespace DSP {

class RenderJob;

class ReadaheadCache {
public:
    ReadaheadCache(RenderJob& job, std::uint32_t channelCount, std::uint32_t largestRead);

    // False when the job fails, or has fewer frames.
    bool Read(std::uint64_t position, std::uint32_t frames, float* const* channels);

private:
    RenderJob& job;
    MultichannelBuffer<float> buffer;
    std::uint64_t first = 0;  // position of what is cached
    std::uint32_t cached = 0; // frames
};

} // namespace DSP
