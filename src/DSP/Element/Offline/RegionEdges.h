// The source at both ends of a rendered span, to fade from and to.
#pragma once

#include "DSP/Primitives/MultichannelBuffer.h"

#include <cstdint>

namespace DSP {

class RenderJob;
struct RegionSpan;

class RegionEdges {
public:
    RegionEdges(const RegionSpan& regionSpan, std::uint32_t channelCount);

    // Call before anything of the span is written. False when the job fails.
    bool Read(RenderJob& job);

    // The position counts from the start of the span.
    void Blend(std::uint64_t position, std::uint32_t frames, float* const* channels) const;

private:
    void BlendEdge(const MultichannelBuffer<float>& source, std::uint64_t edge, float slope,
                   std::uint64_t position, std::uint32_t frames, float* const* channels) const;

    const RegionSpan& span;
    MultichannelBuffer<float> start;
    MultichannelBuffer<float> end;
};

} // namespace DSP
