// Cuts audio into overlapping windowed spectra, and joins spectra to audio again.
#pragma once

#include "DSP/Primitives/MultichannelBuffer.h"
#include "DSP/Primitives/RealFFTSetup.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace DSP {

// Frames advance by a hop shorter than the window, so that several of them cover every sample. A spectrum is
// fftSize + 2 floats, packed as RealFFTSetup does it; those of one call follow each other. Initialize
// allocates, the rest does not. [one thread at a time]
class OversampledFilterbank {
public:
    enum class Window {
        KaiserBesselDerived, // with a hop of half the window, gives the input back exactly
        Hann,
        Blackman,
        Sinc // Hann-windowed sinc for the analysis, Kaiser for the synthesis
    };

    struct Settings {
        std::uint32_t channels = 1;
        float sampleRate = 1;           // the unit of the bin edges; 1 gives them in cycles per sample
        std::uint32_t fftSize = 0;      // a power of two, at least 2
        std::uint32_t hopSize = 0;      // above 0, at most the window length
        std::uint32_t windowLength = 0; // at most fftSize; 0 is fftSize
        Window window = Window::KaiserBesselDerived;
        float kaiserAlpha = 3; // of the Kaiser-Bessel-derived window
    };

    // Also clears all history.
    void Initialize(const Settings& newSettings);

    void Reset();

    // One spectrum for each whole hop of the input, which is a multiple of the hop.
    void Analyze(const MultichannelBufferView<const float>& input,
                 const MultichannelBufferView<float>& spectra);

    // The same for one of the channels, and at least one frame.
    void AnalyzeChannel(std::uint32_t channel, const float* samples, std::uint32_t frames, float* spectrum);

    // One hop of output for each spectrum. Overwrites the output.
    void Synthesize(const MultichannelBufferView<const float>& spectra,
                    const MultichannelBufferView<float>& output);

    const Settings& GetSettings() const { return settings; }

    // Samples from the input of an analysis to the output of its synthesis.
    std::uint32_t GetLatency() const { return settings.windowLength - settings.hopSize; }

    std::uint32_t GetSpectrumSize() const { return settings.fftSize + 2; }

    // Lower and upper edges of the bins 0 to fftSize / 2.
    const std::vector<float>& GetLowerEdges() const { return binLowerEdge; }

    const std::vector<float>& GetUpperEdges() const { return binUpperEdge; }

private:
    void BuildWindows();

    Settings settings;
    std::unique_ptr<RealFFTSetup> fft;
    std::vector<float> binLowerEdge;
    std::vector<float> binUpperEdge;
    std::vector<float> analysisWindow;
    std::vector<float> synthesisWindow;
    std::vector<float> frame;
    MultichannelBuffer<float> inputTail;  // the newest input, as long as the latency
    MultichannelBuffer<float> outputTail; // sums that still wait for their turn
};

} // namespace DSP
