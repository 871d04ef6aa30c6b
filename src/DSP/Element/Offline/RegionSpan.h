// The stretch of the source that is rendered for a region.
#pragma once

#include <cstdint>
#include <optional>

namespace DSP {

class Region;

// A power of two: how long filters and spectra have to be to tell the region from its surroundings.
std::uint32_t GetRegionResolution(const Region& region, float sampleRate);

struct RegionSpan {
    // The region itself, or, for processing that is blended into the source, with a margin for the
    // transitions at its edges. Nothing when no frame of the source is left.
    static std::optional<RegionSpan> Make(const Region& region, std::uint64_t sourceLength, float sampleRate,
                                          bool isBlended);

    std::uint64_t first;
    std::uint64_t length;
    std::uint32_t transition; // in frames, 0 without blending
    bool startsAtSourceStart; // there is nothing to blend with
    bool endsAtSourceEnd;
};

} // namespace DSP
