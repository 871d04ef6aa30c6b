// Builds the windows of the bands and stitches their spectra together.
#include "DSP/Primitives/Spectral/MultiResolutionSpectrum.h"

#include "DSP/Primitives/BadSamples.h"
#include "Platform/Math/VectorMath.h"

#include <algorithm>
#include <bit>
#include <cassert>
#include <cmath>
#include <numbers>
#include <numeric>

namespace DSP {

namespace {

// As measured: in an FFT, each sample of each pass costs about as much as this many direct products.
constexpr std::uint64_t productsAnFftStep = 5;

} // namespace

MultiResolutionSpectrum::MultiResolutionSpectrum(const std::vector<std::uint32_t>& windowLengths,
                                                 const std::vector<std::uint32_t>& bandEdges,
                                                 std::uint32_t hop, std::uint32_t channels)
    : hopSize(hop) {
    assert(!windowLengths.empty() && bandEdges.size() + 1 == windowLengths.size());
    const auto fftSize =
        std::bit_ceil(std::max(2u, *std::max_element(windowLengths.begin(), windowLengths.end())));
    assert(hopSize > 0 && hopSize <= fftSize);
    fft = RealFFTSetup::Create(static_cast<std::uint32_t>(std::countr_zero(fftSize)));
    history.Resize(channels, fftSize);
    spectrum.resize(fftSize + 2);

    const auto bins = fftSize / 2 + 1;
    std::uint32_t edge = 0;
    for (std::size_t i = 0; i < windowLengths.size(); ++i) {
        const auto length = windowLengths[i];
        const auto half = (length + 1) / 2;
        Band band;
        band.firstBin = edge;
        // Each band starts where the one before ended, so together they cover every bin once.
        // Edges {100, 400} with an FFT size of 4096 give the bins 0 to 99, 100 to 399 and 400 to
        // 2048. An edge below the one before leaves an empty band.
        band.endBin = edge = i < bandEdges.size() ? std::clamp(bandEdges[i], edge, bins) : bins;
        band.start = fftSize / 2 - half;
        band.window.resize(2 * half);
        for (std::uint32_t n = 0; n < half; ++n) {
            // An odd length gets one more sample, so that the middle of every window lies between
            // two samples. Length 5 gives 0, 0.2 and 0.4 of a turn and their mirror images, so
            // that both ends are 0.
            const double turns = (double(n) - half + length * 0.5 + 0.5) / length;
            band.window[n] = band.window[2 * half - 1 - n] =
                static_cast<float>(0.5 - 0.5 * std::cos(2 * std::numbers::pi * turns));
        }
        const double energy =
            std::inner_product(band.window.begin(), band.window.end(), band.window.begin(), 0.0);
        VectorMath::Scale(band.window.data(), static_cast<float>(std::sqrt(2 / (energy * fftSize))),
                          band.window.data(), band.window.size());
        const auto binCount = band.endBin - band.firstBin;
        // With an FFT size of 4096, thus order 12, the limit is 245760 products: a window of 4096
        // samples goes direct for up to 59 bins, one of 256 for up to 959. An empty band goes
        // direct, too, and then writes nothing.
        if (band.window.size() * binCount < productsAnFftStep * fftSize * fft->GetOrder())
            band.direct = PartialDFT(fftSize, {band.start, 2 * half}, {band.firstBin, binCount});
        bands.push_back(std::move(band));
    }
}

void MultiResolutionSpectrum::Process(const MultichannelBufferView<const float>& input,
                                      const MultichannelBufferView<float>& output) {
    assert(input.GetFrames() == hopSize && output.GetFrames() >= spectrum.size());
    const auto fftSize = GetFftSize();
    for (std::uint32_t c = 0; c < history.GetChannelCount(); ++c) {
        float* frame = history.GetChannel(c);
        std::copy(frame + hopSize, frame + fftSize, frame);
        const float* const newest = input.GetChannel(c);
        // Filtered before it is stored, since a sample stays in the history until fftSize newer
        // ones have pushed it out.
        std::transform(newest, newest + hopSize, frame + fftSize - hopSize, DropBadSample);
        for (auto& band : bands)
            Transform(band, frame, output.GetChannel(c) + 2 * band.firstBin);
    }
}

void MultiResolutionSpectrum::Transform(Band& band, const float* frame, float* output) {
    // Only the FFT reads beyond the window, where the band before may have left its values.
    if (!band.direct)
        std::fill(spectrum.begin(), spectrum.end(), 0.0f);
    // Keeping the window's place in the frame makes the phases of both ways refer to the same
    // first sample, so that neighbouring bands fit together.
    float* const windowed = spectrum.data() + band.start;
    VectorMath::Multiply(frame + band.start, band.window.data(), windowed, band.window.size());
    if (band.direct) {
        band.direct->Forward(windowed, output);
    } else {
        fft->Forward(spectrum.data(), spectrum.data());
        std::copy(spectrum.begin() + 2 * band.firstBin, spectrum.begin() + 2 * band.endBin, output);
    }
}

} // namespace DSP
