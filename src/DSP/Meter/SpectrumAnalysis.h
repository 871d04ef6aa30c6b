// The power spectrum from which masking is measured.
#pragma once

#include "DSP/Primitives/Spectral/MultiResolutionSpectrum.h"

#include <cstdint>
#include <span>

namespace DSP::Meter {

// Analyses one channel: over the last 64 ms in the lowest band, over ever shorter times in higher ones. Only
// construction allocates. [one thread at a time]
class SpectrumAnalysis {
public:
    explicit SpectrumAnalysis(float sampleRate);

    // Samples from one spectrum to the next: the smallest power of two, from 8 up, that lasts at least 7 ms.
    std::uint32_t GetHopSize() const { return hopSize; }

    std::uint32_t GetFftSize() const { return analysis.GetFftSize(); }

    // Takes one hop.
    void Process(const float* samples);

    // The newest spectrum: linear, one value per bin.
    std::span<const float> GetPower() const { return power; }

    // Forgets the sound so far.
    void Reset() { analysis.Reset(); }

private:
    const std::uint32_t hopSize;
    MultiResolutionSpectrum analysis;
    Platform::LargePageVector<float> spectrum;
    Platform::LargePageVector<float> power;
};

} // namespace DSP::Meter
