/*
 * Takes the regions of a selection through an element one after the other and reports progress
 * across all of them. Render sets the sample format, splits the selection and hands each part to
 * the element's RenderRegion, which subclasses can replace. The RenderRegion here finds the span
 * of a region and runs a RegionRenderer over it. The loop ends at the first region that fails or
 * is cancelled.
 */
#include "DSP/Element/Offline/OfflineRenderer.h"

#include "DSP/Element/ElementImpl.h"
#include "DSP/Element/Offline/RenderJob.h"
#include "DSP/Primitives/Region/Region.h"

namespace DSP {

std::vector<std::shared_ptr<Region>> OfflineRenderer::Split(const ElementImpl& element,
                                                            const std::shared_ptr<const Region>& selected) {
    return Region::SplitByTime(selected, static_cast<std::uint32_t>(element.GetRenderTailSamples()));
}

bool OfflineRenderer::Render() {
    const auto format = element.GetRenderSampleFormat();
    job.SetSampleFormat(format.bits, format.isFloat);
    if (job.GetSelection().length == 0)
        return true;
    const auto selected = job.GetRegions();
    if (!selected || !selected->HasPolygons())
        return false;

    const auto regions = Split(element, selected);
    // Each region is flushed separately, so the latency counts every time. With a latency of 1000,
    // regions of 5000 and 3000 frames weigh 6000 and 4000, and the first takes the progress to
    // 0.6.
    const auto getShare = [latency = element.GetLatency(ElementThreadID::Audio)](const Region& region) {
        return double(region.GetSampleCount()) + latency;
    };
    double total = 0;
    for (const auto& region : regions)
        total += getShare(*region);
    double done = 0;
    for (std::size_t i = 0; i < regions.size(); ++i) {
        // There is no reset before the first region, which starts from whatever state the element
        // is in.
        if (i > 0 && element.ResetsBetweenRegions())
            element.ResetProcessingState();
        else if (i > 0)
            element.ResetStreams();
        const double next = done + getShare(*regions[i]);
        String label;
        if (regions.size() > 1)
            label = String(" (region %1/%2)")
                        .Arg(String::FromUInt64(i + 1))
                        .Arg(String::FromUInt64(regions.size()));
        if (!element.RenderRegion(float(done / total), float(next / total), job, *regions[i], label))
            return false;
        done = next;
    }
    job.SetProgress(1); // also when the last region lies beyond the source
    return true;
}

bool OfflineRenderer::RenderRegion(const Region& region, RegionRenderer::Progress progress,
                                   const String& label) {
    const auto span =
        RegionSpan::Make(region, job.GetLength(), element.GetSampleRate(), element.WritesOutput());
    // A region that lies outside the source has no span and counts as done, so that the others
    // still run.
    return !span || RegionRenderer(element, job, region, *span).Render(progress, label);
}

} // namespace DSP
