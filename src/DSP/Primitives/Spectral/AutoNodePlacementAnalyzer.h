// Gathers the long-term spectrum of a signal and finds where its power and its peaks lie.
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

    // Adds to what was heard since the last reset. The work on a full hop is spread over the frames that
    // follow it, and the results lag behind as long.
    void Analyze(const MultichannelBufferView<const float>& input);

    // Catches up at once.
    void Finish();

    // The results stay until there are new ones.
    void Reset();

    std::uint32_t GetFftSize() const { return filterbank.GetSettings().fftSize; }

    float GetBinWidth() const { return smoothing.binWidth; } // Hz

    // The peaks of the spectrum, smoothed about as finely as one can hear.
    std::span<const Utils::SpectralPeaks::Peak> GetPeaks() const { return peaks; }

    // The frequency in Hz below which this percentage of the power lies. Nothing as long as there was only
    // silence.
    std::optional<float> GetPercentile(float percent) const;

private:
    enum class Step { Transform, Accumulate, FindPeaks, None };

    void TakeStep();
    void AddChannel(std::uint32_t channel);
    void Accumulate();
    void SmoothSpectrum();

    FixedBlockAdapter blocks;
    OversampledFilterbank filterbank;
    ErbSmoothingTable smoothing;
    Utils::SpectralPeaks peakAnalysis;
    std::span<const Utils::SpectralPeaks::Peak> peaks;

    // Of the hop that is being worked on.
    MultichannelBuffer<float> lastBlock;
    Step nextStep = Step::None;
    std::uint32_t nextChannel = 0;
    std::uint32_t unusedFrames = 0;
    Platform::LargePageVector<float> channelSpectrum;

    std::uint32_t blockCount = 0;
    std::vector<float> power; // added up over blocks and channels
    std::vector<float> spectrum;
    std::vector<double> distribution; // the share of the power up to each bin
};

} // namespace DSP
