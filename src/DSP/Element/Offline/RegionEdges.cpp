/*
 * Keeps the source from both ends of a span, to fade from it into the processed audio and back.
 * Read has to come before the first write to the span, since writing replaces the samples it
 * fetches. Blend then works on blocks of any size, because the fades depend on the position alone.
 */
#include "DSP/Element/Offline/RegionEdges.h"

#include "DSP/Element/Offline/RegionSpan.h"
#include "DSP/Element/Offline/RenderJob.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace DSP {

RegionEdges::RegionEdges(const RegionSpan& regionSpan, std::uint32_t channelCount)
    : span(regionSpan), start(channelCount, span.transition), end(channelCount, span.transition) {}

bool RegionEdges::Read(RenderJob& job) {
    const auto read = [&](std::uint64_t position, MultichannelBuffer<float>& edge) {
        return job.ReadAudio(position, span.transition, edge.GetChannelPointers());
    };
    return span.transition == 0 ||
           (read(span.first, start) && read(span.first + span.length - span.transition, end));
}

void RegionEdges::Blend(std::uint64_t position, std::uint32_t frames, float* const* channels) const {
    if (!span.startsAtSourceStart)
        BlendEdge(start, 0, 0.5f, position, frames, channels);
    if (!span.endsAtSourceEnd)
        BlendEdge(end, span.length - span.transition, -0.5f, position, frames, channels);
}

void RegionEdges::BlendEdge(const MultichannelBuffer<float>& source, std::uint64_t edge, float slope,
                            std::uint64_t position, std::uint32_t frames, float* const* channels) const {
    // Limits the work to the overlap of block and fade. Where there is none, last isn't above
    // first and the loop doesn't run.
    const std::uint64_t first = std::max(edge, position);
    const std::uint64_t last = std::min(edge + span.transition, position + frames);
    for (std::uint64_t i = first; i < last; ++i) {
        const float angle = std::numbers::pi_v<float> * (float(i - edge) + 0.5f) / float(span.transition);
        // This is the source's part. With a transition of 4 and a slope of 0.5 it goes 0.96, 0.69,
        // 0.31, 0.04; the slope of -0.5 reverses that.
        const float share = 0.5f + slope * std::cos(angle);
        for (std::uint32_t c = 0; c < source.GetChannelCount(); ++c) {
            float& sample = channels[c][i - position];
            sample += (source.GetChannel(c)[i - edge] - sample) * share;
        }
    }
}

} // namespace DSP
