// Joins processed audio with the source, so that only a region's frequencies change.
#pragma once

#include <cstdint>

namespace DSP {

class RegionBlend {
public:
    virtual ~RegionBlend() = default;

    // Frames between what goes in and what comes out.
    virtual std::uint32_t GetLatency() const = 0;

    // The length of all blocks, or 0 when they may have any up to the maximum.
    virtual std::uint32_t GetBlockSize() const { return 0; }

    // Writes over the processed signal. The position is that of the source's samples, which are aligned with
    // the processed ones. False when the region makes no sense there.
    virtual bool Mix(std::int64_t position, std::uint32_t frames, const float* const* source,
                     float* const* processed) = 0;
};

} // namespace DSP
