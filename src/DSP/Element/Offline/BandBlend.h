// Replaces one band of the source.
#pragma once

#include "DSP/Element/Offline/RegionBlend.h"
#include "DSP/Primitives/Convolution/Crossover.h"
#include "DSP/Primitives/MultichannelBuffer.h"

namespace DSP {

class Region;

class BandBlend final : public RegionBlend {
public:
    BandBlend(const Region& region, std::uint32_t channelCount, float sampleRate, std::uint32_t maxBlockSize);

    std::uint32_t GetLatency() const override { return sourceBands.GetLatency(); }

    bool Mix(std::int64_t position, std::uint32_t frames, const float* const* source,
             float* const* processed) override;

private:
    Crossover sourceBands;
    Crossover processedBands;
    MultichannelBuffer<float> sourceSplit; // the three bands one after the other
    MultichannelBuffer<float> processedSplit;
};

} // namespace DSP
