/*
 * Works out which frames to render for a region and how long its fades and filters are. Fades
 * reach beyond the region, so a blended span gets a margin on both sides, cut off at the ends of
 * the source.
 */
#include "DSP/Element/Offline/RegionSpan.h"

#include "DSP/Primitives/Region/Region.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace DSP {

std::uint32_t GetRegionResolution(const Region& region, float sampleRate) {
    const float frames = 0.7f * Region::ComputeResolutionScale(region, sampleRate) * sampleRate;
    // Rounds up, as from 3000 to 4096. The lower limit of 8 keeps the hop, an eighth of this, from
    // becoming 0.
    return std::bit_ceil(static_cast<std::uint32_t>(std::ceil(std::clamp(frames, 8.0f, 524288.0f))));
}

std::optional<RegionSpan> RegionSpan::Make(const Region& region, std::uint64_t sourceLength, float sampleRate,
                                           bool isBlended) {
    auto [first, last] = region.GetSampleRange();
    if (last < first || first >= sourceLength)
        return {};
    last = std::min(last, sourceLength - 1);
    RegionSpan span{.first = first,
                    .length = last - first + 1,
                    .transition = 0,
                    .startsAtSourceStart = first == 0,
                    .endsAtSourceEnd = last + 1 == sourceLength};
    if (!isBlended)
        return span;

    const auto wanted =
        static_cast<std::uint64_t>(std::llround(std::max(region.GetTimeMs(), 0.0f) * 0.001f * sampleRate));
    span.transition = static_cast<std::uint32_t>(std::min(wanted, span.length / 2));
    // Half of each fade lies outside the region: with a transition of 480, a region from 10000 on
    // gets a span from 9760 on, and the fade is halfway at 10000.
    std::uint64_t margin = span.transition / 2;
    if (!region.IsRectangle()) {
        const std::uint32_t hop = GetRegionResolution(region, sampleRate) / 8;
        // Counted in quarter hops: a transition of 480 and a hop of 512 give 4 + 2 of them, or 768
        // frames.
        margin = std::uint64_t(std::lround(4.0 * span.transition / hop) + 2) * hop / 4;
    }
    span.first = first - std::min(first, margin);
    span.length = std::min(last + 1 + margin, sourceLength) - span.first;
    return span;
}

} // namespace DSP
