// The bands of the spectrum and their windows.
#include "DSP/Meter/SpectrumAnalysis.h"

#include <algorithm>
#include <bit>

namespace DSP::Meter {

namespace {

// At 48 kHz the bound is 336 samples, so 256 is still too short and 512 is returned.
std::uint32_t FindHopSize(float sampleRate) {
    std::uint32_t hop = 8;
    while (float(hop) < sampleRate * 0.007f)
        hop *= 2;
    return hop;
}

MultiResolutionSpectrum MakeAnalysis(float sampleRate, std::uint32_t hopSize) {
    std::vector<std::uint32_t> windows;
    for (const float seconds : {0.064f, 0.032f, 0.016f, 0.008f, 0.004f, 0.002f})
        windows.push_back(static_cast<std::uint32_t>(seconds * sampleRate + 0.5f));
    // At 48 kHz the longest window has 3072 samples, which is rounded up to 4096 and gives 2049
    // bins.
    const auto bins = std::bit_ceil(windows.front()) / 2 + 1;
    std::vector<std::uint32_t> edges;
    // A bin index, rounded down: 80 Hz at 48 kHz gives 80 * 2049 / 24000, so 6. The limit matters
    // at low sample rates, where an edge may lie above half the rate.
    for (const float frequency : {80.0f, 500.0f, 1250.0f, 2540.0f, 4050.0f})
        edges.push_back(
            std::min(static_cast<std::uint32_t>(frequency * float(bins) / (sampleRate * 0.5f)), bins));
    return {windows, edges, hopSize, 1};
}

} // namespace

// Each member is sized from the one before, so their order in the class matters. The spectrum
// holds a real and an imaginary part per bin, hence half as many powers.
SpectrumAnalysis::SpectrumAnalysis(float sampleRate)
    : hopSize(FindHopSize(sampleRate)),
      analysis(MakeAnalysis(sampleRate, hopSize)),
      spectrum(analysis.GetFftSize() + 2),
      power(spectrum.size() / 2) {}

void SpectrumAnalysis::Process(const float* samples) {
    float* const output = spectrum.data();
    analysis.Process({1, hopSize, &samples}, {1, static_cast<std::uint32_t>(spectrum.size()), &output});
    for (std::size_t k = 0; k < power.size(); ++k)
        power[k] = spectrum[2 * k] * spectrum[2 * k] + spectrum[2 * k + 1] * spectrum[2 * k + 1];
}

} // namespace DSP::Meter
