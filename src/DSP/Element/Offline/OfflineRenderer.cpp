#include "DSP/Element/Offline/OfflineRenderer.h"

#include "DSP/Element/Offline/BandBlend.h"
#include "DSP/Element/Offline/ReadaheadCache.h"
#include "DSP/Element/Offline/RenderJob.h"
#include "DSP/Element/Offline/SpectralBlend.h"
#include "DSP/Primitives/ChannelDelay.h"
#include "DSP/Primitives/Region/Region.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace DSP {

// The source at both ends of a span, to fade from and to.
class OfflineRenderer::Edges {
public:
    Edges(const RegionSpan& regionSpan, std::uint32_t channelCount)
        : span(regionSpan), start(channelCount, span.transition), end(channelCount, span.transition) {}

    bool Read(RenderJob& job) {
        return span.transition == 0 ||
               (job.ReadAudio(span.first, span.transition, start.GetView().GetChannelPointers()) &&
                job.ReadAudio(span.first + span.length - span.transition, span.transition,
                              end.GetView().GetChannelPointers()));
    }

    // The position counts from the start of the span.
    void Blend(std::uint64_t position, std::uint32_t frames, float* const* channels) const {
        if (!span.startsAtSourceStart)
            BlendEdge(start, 0, 0.5f, position, frames, channels);
        if (!span.endsAtSourceEnd)
            BlendEdge(end, span.length - span.transition, -0.5f, position, frames, channels);
    }

private:
    void BlendEdge(const MultichannelBuffer<float>& source, std::uint64_t edge, float slope,
                   std::uint64_t position, std::uint32_t frames, float* const* channels) const {
        const std::uint64_t first = std::max(edge, position);
        const std::uint64_t last = std::min(edge + span.transition, position + frames);
        for (std::uint64_t i = first; i < last; ++i) {
            const float angle = std::numbers::pi_v<float> * (float(i - edge) + 0.5f) / float(span.transition);
            const float share = 0.5f + slope * std::cos(angle);
            for (std::uint32_t c = 0; c < source.GetChannelCount(); ++c) {
                float& sample = channels[c][i - position];
                sample += (source.GetChannel(c)[i - edge] - sample) * share;
            }
        }
    }

    const RegionSpan& span;
    MultichannelBuffer<float> start;
    MultichannelBuffer<float> end;
};

std::vector<std::shared_ptr<Region>> OfflineRenderer::Split(const ElementImpl& element,
                                                            const std::shared_ptr<const Region>& selected) {
    // Two seconds for what the element still gives out when its input has ended.
    const float tail = 2 * element.GetSampleRate() + float(element.GetLatency(ElementThreadID::Audio));
    return Region::SplitByTime(selected, static_cast<std::uint32_t>(tail));
}

bool OfflineRenderer::Render() {
    job.SetSampleFormat(32, true);
    if (job.GetSelection().length == 0)
        return true;
    const auto selected = job.GetRegions();
    if (!selected || !selected->HasPolygons())
        return false;

    const std::uint32_t latency = element.GetLatency(ElementThreadID::Audio);
    const auto regions = Split(element, selected);
    double total = 0;
    for (const auto& region : regions)
        total += double(region->GetSampleCount()) + latency;
    double done = 0;
    for (std::size_t i = 0; i < regions.size(); ++i) {
        if (i > 0 && element.ResetsBetweenRegions())
            element.ResetProcessingState();
        else if (i > 0)
            element.ResetStreams();
        const double next = done + double(regions[i]->GetSampleCount()) + latency;
        String label;
        if (regions.size() > 1)
            label = String(" (region %1/%2)")
                        .Arg(String::FromUInt64(i + 1))
                        .Arg(String::FromUInt64(regions.size()));
        if (!RenderRegion(*regions[i], {float(done / total), float(next / total)}, label))
            return false;
        done = next;
    }
    job.SetProgress(1); // also when the last region lies beyond the source
    return true;
}

bool OfflineRenderer::RenderRegion(const Region& region, Progress progress, const String& label) {
    const float sampleRate = element.GetSampleRate();
    const std::uint32_t channelCount = element.GetChannelCount();
    const bool writes = element.WritesOutput();
    const auto span = RegionSpan::Make(region, job.GetLength(), sampleRate, writes);
    if (!span)
        return true;

    std::uint32_t blockSize = element.GetMaxBlockSize();
    std::unique_ptr<RegionBlend> blend;
    if (writes && !region.IsFullBandRectangle(sampleRate)) {
        job.SetStatus("Initializing crossover");
        if (region.IsRectangle())
            blend = std::make_unique<BandBlend>(region, channelCount, sampleRate, blockSize);
        else
            blend = std::make_unique<SpectralBlend>(region, channelCount, sampleRate, span->transition);
    }
    const bool hasFixedBlocks = blend && blend->GetBlockSize() != 0;
    if (hasFixedBlocks)
        blockSize = blend->GetBlockSize();
    auto edgeSpan = *span;
    if (!writes || hasFixedBlocks) // the spectra have their transitions already
        edgeSpan.transition = 0;
    Edges edges(edgeSpan, channelCount);
    if (!edges.Read(job))
        return false;

    const std::uint32_t latency = element.GetLatency(ElementThreadID::Audio);
    const std::uint64_t delay = std::uint64_t(latency) + (blend ? blend->GetLatency() : 0);
    const std::uint64_t blocks = (span->length + delay + blockSize - 1) / blockSize;
    ReadaheadCache source(job, channelCount, blockSize);
    MultichannelBuffer<float> block(channelCount, blockSize);
    MultichannelBuffer<float> delayed(channelCount, blockSize); // the source, aligned to the element's output
    std::vector<ChannelDelay> delays(channelCount, ChannelDelay(latency));
    for (auto& line : delays)
        line.SetDelay(latency);
    const auto view = block.GetView();
    float* const* const channels = view.GetChannelPointers();

    job.SetStatus(String("Running %1%2").Arg(element.GetName()).Arg(label));
    for (std::uint64_t k = 0; k < blocks; ++k) {
        job.SetProgress(progress.from +
                        std::max(progress.to - progress.from, 0.0f) * float(k) / float(blocks));
        if (job.IsCancelled())
            break;
        const std::uint64_t done = k * blockSize;
        const std::uint64_t position = span->first + done;
        const auto read = static_cast<std::uint32_t>(
            std::min<std::uint64_t>(blockSize, span->length - std::min(done, span->length)));
        block.Clear(); // silence after the end flushes the element
        if (read > 0 && !source.Read(position, read, channels))
            return false;
        const bool isFull = hasFixedBlocks || element.RendersFullBlocks();
        const auto frames =
            isFull
                ? blockSize
                : static_cast<std::uint32_t>(std::min<std::uint64_t>(blockSize, span->length + delay - done));
        for (std::uint32_t c = 0; blend && c < channelCount; ++c)
            delays[c].Process(frames, block.GetChannel(c), delayed.GetChannel(c));

        if (job.HasAuxData())
            element.OnRenderAuxData(job.GetAuxData(position, read));
        ElementBlockAdapter::Marks marks;
        if (k == 0)
            marks.first = 0;
        if (read > 0 && done + read == span->length)
            marks.second = read;
        element.RenderBlock(position, marks, frames, channels);

        if (blend && !blend->Mix(static_cast<std::int64_t>(position) - latency, frames,
                                 delayed.GetView().GetChannelPointers(), channels))
            return false;
        if (writes && !Write(*span, static_cast<std::int64_t>(done - delay), frames, edges, channels))
            return false;
    }
    job.SetProgress(progress.to);
    return !job.IsCancelled();
}

bool OfflineRenderer::Write(const RegionSpan& span, std::int64_t position, std::uint32_t frames,
                            const Edges& edges, float* const* channels) {
    // The first frames only fill the delays.
    const std::uint32_t skipped =
        position < 0 ? static_cast<std::uint32_t>(std::min<std::int64_t>(frames, -position)) : 0;
    const std::uint64_t start = static_cast<std::uint64_t>(position + skipped);
    if (skipped == frames || start >= span.length)
        return true;
    const auto count =
        static_cast<std::uint32_t>(std::min<std::uint64_t>(frames - skipped, span.length - start));
    float* output[maxChannels];
    for (std::uint32_t c = 0; c < element.GetChannelCount(); ++c)
        output[c] = channels[c] + skipped;
    edges.Blend(start, count, output);
    return job.WriteAudio(span.first + start, count, output);
}

} // namespace DSP
