// One spectrum whose low bands come from long analysis windows and whose high bands come from short ones.
#pragma once

#include "DSP/Primitives/MultichannelBuffer.h"
#include "DSP/Primitives/RealFFTSetup.h"
#include "DSP/Primitives/Spectral/PartialDFT.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

namespace DSP {

// All windows are centred in the same frame of the newest input, so that every band shows the same instant.
// They are scaled so that the squared magnitudes of white noise add up to its variance. Only the constructor
// allocates. [one thread at a time]
class MultiResolutionSpectrum {
public:
    // Each window, in samples, supplies the bins from the band edge before it up to its own; the last one has
    // none and goes on to the end. The edges ascend and lie within the spectrum.
    MultiResolutionSpectrum(const std::vector<std::uint32_t>& windowLengths,
                            const std::vector<std::uint32_t>& bandEdges, std::uint32_t hopSize,
                            std::uint32_t channels);

    // The smallest power of two that holds the longest window.
    std::uint32_t GetFftSize() const { return fft->GetLength(); }

    // Takes one hop and writes one spectrum, packed as RealFFTSetup does it, for each channel.
    void Process(const MultichannelBufferView<const float>& input,
                 const MultichannelBufferView<float>& output);

    // Forgets all input.
    void Reset() { history.Clear(); }

private:
    struct Band {
        std::uint32_t firstBin = 0;
        std::uint32_t endBin = 0;
        std::uint32_t start = 0; // of the window in the frame
        Platform::LargePageVector<float> window;
        std::optional<PartialDFT> direct; // where that is cheaper than the FFT
    };

    void Transform(Band& band, const float* frame, float* output);

    std::unique_ptr<RealFFTSetup> fft;
    std::vector<Band> bands;
    std::uint32_t hopSize;
    MultichannelBuffer<float> history; // the newest input, as long as a frame
    Platform::LargePageVector<float> spectrum;
};

} // namespace DSP
