// Gathers the long-term spectrum of a signal and tells where its power and its peaks lie.
#pragma once

#include "DSP/Primitives/Filter/ErbSmoothingTable.h"
#include "DSP/Primitives/FixedBlockAdapter.h"
#include "DSP/Primitives/Spectral/OversampledFilterbank.h"
#include "DSP/Primitives/Spectral/SpectralPeaks.h"

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace DSP {

// Only the constructor allocates. [one thread at a time]
class AutoNodePlacementAnalyzer {
public:
    AutoNodePlacementAnalyzer(float sampleRate, std::uint32_t channels);

    // Adds to what was heard since the last reset.
    void Analyze(const MultichannelBufferView<const float>& input);

    // The results stay until there are new ones.
    void Reset();

    std::uint32_t GetFftSize() const { return filterbank.GetSettings().fftSize; }

    float GetBinWidth() const { return smoothing.binWidth; } // Hz

    // Of the spectrum, smoothed about as finely as one can hear.
    std::span<const Utils::SpectralPeaks::Peak> GetPeaks() const { return peaks; }

    // The frequency in Hz below which so much of the power lies. Nothing as long as there was only silence.
    std::optional<float> GetPercentile(float percent) const;

private:
    void AddBlock(const MultichannelBufferView<const float>& block);
    void SmoothSpectrum();

    FixedBlockAdapter blocks;
    OversampledFilterbank filterbank;
    ErbSmoothingTable smoothing;
    Utils::SpectralPeaks peakAnalysis;
    std::span<const Utils::SpectralPeaks::Peak> peaks;

    std::uint32_t blockCount = 0;
    MultichannelBuffer<float> blockSpectra;
    std::vector<float> power; // added up over blocks and channels
    std::vector<float> spectrum;
    std::vector<double> distribution; // the share of the power up to each bin
};

} // namespace DSP
