// Runs an element over one region of stored audio and joins the result with the source.
#pragma once

#include "DSP/Element/Offline/ReadaheadCache.h"
#include "DSP/Element/Offline/RegionBlend.h"
#include "DSP/Element/Offline/RegionEdges.h"
#include "DSP/Element/Offline/RegionSpan.h"
#include "DSP/Primitives/ChannelDelay.h"
#include "DSP/Primitives/MultichannelBuffer.h"

#include <cstdint>
#include <memory>
#include <vector>

class String;

namespace DSP {

class ElementImpl;
class Region;
class RenderJob;

// [under the processing lock]
class RegionRenderer {
public:
    struct Progress {
        float from;
        float to;
    };

    RegionRenderer(ElementImpl& renderedElement, RenderJob& renderJob, const Region& region,
                   const RegionSpan& regionSpan);

    // False when the job has failed or has been cancelled.
    bool Render(Progress progress, const String& label);

private:
    std::unique_ptr<RegionBlend> MakeBlend(const Region& region) const;
    bool RenderBlock(std::uint64_t done);
    bool Write(std::int64_t position, std::uint32_t frames);

    ElementImpl& element;
    RenderJob& job;
    const RegionSpan span;
    const std::uint32_t channelCount;
    const std::uint32_t latency; // of the element

    const std::unique_ptr<RegionBlend> blend; // null when all frequencies are replaced
    const bool hasFixedBlocks;
    const std::uint32_t blockSize;
    const std::uint64_t delay; // from what is read to what is written

    RegionEdges edges;
    ReadaheadCache source;
    MultichannelBuffer<float> block;
    MultichannelBuffer<float> delayed; // the source, aligned to the element's output
    std::vector<ChannelDelay> delays;
};

} // namespace DSP
