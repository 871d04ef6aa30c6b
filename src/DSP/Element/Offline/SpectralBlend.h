// Replaces an area of any shape in the source's spectrogram.
#pragma once

#include "DSP/Element/Offline/RegionBlend.h"
#include "DSP/Primitives/MultichannelBuffer.h"
#include "DSP/Primitives/Region/RegionScan.h"
#include "DSP/Primitives/Spectral/OversampledFilterbank.h"
#include "DSP/Primitives/Spectral/RunningHann.h"

#include <vector>

namespace DSP {

class Region;

class SpectralBlend final : public RegionBlend {
public:
    // The transition at the area's edges is in frames.
    SpectralBlend(const Region& region, std::uint32_t channelCount, float sampleRate,
                  std::uint32_t transition);

    std::uint32_t GetLatency() const override { return sourceBank.GetLatency(); }

    std::uint32_t GetBlockSize() const override { return sourceBank.GetSettings().hopSize; }

    bool Mix(std::int64_t position, std::uint32_t frames, const float* const* source,
             float* const* processed) override;

private:
    bool UpdateWeights(std::int64_t position);
    bool FillMask(double position);

    OversampledFilterbank sourceBank;
    OversampledFilterbank processedBank;
    MultichannelBuffer<float> sourceSpectra;
    MultichannelBuffer<float> processedSpectra;

    RegionScanState scan;
    std::vector<float> mask; // the part of each bin that the area covers at one moment
    std::uint32_t smoothing; // of the mask, in quarters of a hop
    RunningHanns<float> smoothers;
    std::vector<float> weights; // of the processed signal, by bin
};

} // namespace DSP
