/*
 * Streams one span of stored audio through an element and writes the result back in its place.
 * Each block is read, processed in place and, if only some frequencies are to change, mixed with a
 * delayed copy of the source. Output is written as far back as the element and the blend delay it,
 * so blocks of silence follow the span until its end has come out. The edges are read before the
 * first write, while the source is still unchanged.
 */
#include "DSP/Element/Offline/RegionRenderer.h"

#include "DSP/Element/ElementImpl.h"
#include "DSP/Element/Offline/BandBlend.h"
#include "DSP/Element/Offline/RenderJob.h"
#include "DSP/Element/Offline/SpectralBlend.h"
#include "DSP/Primitives/Region/Region.h"

#include <algorithm>

namespace DSP {

// The initializers build on one another, so the order of the members in the class matters:
// MakeBlend uses the element, job, span and channel count, and the block size and delay depend on
// the blend.
RegionRenderer::RegionRenderer(ElementImpl& renderedElement, RenderJob& renderJob, const Region& region,
                               const RegionSpan& regionSpan)
    : element(renderedElement),
      job(renderJob),
      span(regionSpan),
      channelCount(element.GetChannelCount()),
      latency(element.GetLatency(ElementThreadID::Audio)),
      blend(MakeBlend(region)),
      hasFixedBlocks(blend && blend->GetBlockSize() != 0),
      blockSize(hasFixedBlocks ? blend->GetBlockSize() : element.GetMaxBlockSize()),
      delay(std::uint64_t(latency) + (blend ? blend->GetLatency() : 0)),
      edges(span, channelCount),
      source(job, channelCount, blockSize),
      block(channelCount, blockSize),
      delayed(channelCount, blockSize),
      delays(channelCount, ChannelDelay(latency)) {
    for (auto& line : delays)
        line.SetDelay(latency);
}

std::unique_ptr<RegionBlend> RegionRenderer::MakeBlend(const Region& region) const {
    const float sampleRate = element.GetSampleRate();
    if (!element.WritesOutput() || region.IsFullBandRectangle(sampleRate))
        return nullptr;
    job.SetStatus("Initializing crossover");
    if (region.IsRectangle())
        return std::make_unique<BandBlend>(region, channelCount, sampleRate, element.GetMaxBlockSize());
    return std::make_unique<SpectralBlend>(region, channelCount, sampleRate, span.transition);
}

bool RegionRenderer::Render(Progress progress, const String& label) {
    if (!edges.Read(job))
        return false;
    job.SetStatus(String("Running %1%2").Arg(element.GetName()).Arg(label));
    // Rounds up to cover the delay as well: a span of 1000 frames with a delay of 100 takes 3
    // blocks of 512.
    const std::uint64_t blocks = (span.length + delay + blockSize - 1) / blockSize;
    const float share = std::max(progress.to - progress.from, 0.0f) / float(blocks);
    for (std::uint64_t k = 0; k < blocks; ++k) {
        job.SetProgress(progress.from + share * float(k));
        if (job.IsCancelled())
            break;
        if (!RenderBlock(k * blockSize))
            return false;
    }
    job.SetProgress(progress.to);
    return !job.IsCancelled();
}

bool RegionRenderer::RenderBlock(std::uint64_t done) {
    float* const* const channels = block.GetChannelPointers();
    const std::uint64_t position = span.first + done;
    // The inner minimum keeps the subtraction from wrapping once done is past the end. A span of
    // 1000 frames is read as 512, 488 and 0.
    const auto read = static_cast<std::uint32_t>(
        std::min<std::uint64_t>(blockSize, span.length - std::min(done, span.length)));
    block.Clear(); // silence after the end flushes the element
    if (read > 0 && !source.Read(position, read, channels))
        return false;
    const auto frames =
        hasFixedBlocks || element.RendersFullBlocks()
            ? blockSize
            : static_cast<std::uint32_t>(std::min<std::uint64_t>(blockSize, span.length + delay - done));
    // Has to come before the element runs, which overwrites the block.
    for (std::uint32_t c = 0; blend && c < channelCount; ++c)
        delays[c].Process(frames, block.GetChannel(c), delayed.GetChannel(c));

    if (job.HasAuxData())
        element.OnRenderAuxData(job.GetAuxData(position, read));
    ElementBlockAdapter::Marks marks;
    if (done == 0)
        marks.first = 0;
    // Without read > 0, a span of 1024 frames in blocks of 512 would get its end mark again in a
    // silent block at 1024.
    if (read > 0 && done + read == span.length)
        marks.second = read;
    element.RenderBlock(position, marks, frames, channels);

    if (blend && !blend->Mix(static_cast<std::int64_t>(position) - latency, frames,
                             delayed.GetChannelPointers(), channels))
        return false;
    // While done is below the delay the difference wraps, and the cast turns it into the negative
    // position that Write expects.
    return !element.WritesOutput() || Write(static_cast<std::int64_t>(done - delay), frames);
}

// The position counts from the start of the span. The first frames only fill the delays.
bool RegionRenderer::Write(std::int64_t position, std::uint32_t frames) {
    // At position -100, a block of 512 frames loses its first 100 and the rest goes to the start
    // of the span; at -600 all of it is dropped.
    const auto skipped = static_cast<std::uint32_t>(std::clamp<std::int64_t>(-position, 0, frames));
    const auto start = static_cast<std::uint64_t>(position + skipped);
    if (skipped == frames || start >= span.length)
        return true;
    const auto count =
        static_cast<std::uint32_t>(std::min<std::uint64_t>(frames - skipped, span.length - start));
    const auto output = block.GetView().Drop(skipped);
    if (!hasFixedBlocks) // the spectra have their transitions already
        edges.Blend(start, count, output.GetChannelPointers());
    return job.WriteAudio(span.first + start, count, output.GetChannelPointers());
}

} // namespace DSP
