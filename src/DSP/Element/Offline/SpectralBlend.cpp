/*
 * Mixes processed audio into the source along a region of any shape by weighting spectra. Both
 * signals go through filterbanks with equal settings. For each block the region is scanned into
 * masks over frequency, smoothers turn successive masks into weights, and these choose between the
 * source and the processed signal in each bin. Filterbanks and smoothers carry state from block to
 * block, so the blocks have to come in order and without gaps.
 */
#include "DSP/Element/Offline/SpectralBlend.h"

#include "DSP/Element/Offline/RegionSpan.h"
#include "DSP/Primitives/Region/Region.h"

#include <algorithm>
#include <cmath>

namespace DSP {

SpectralBlend::SpectralBlend(const Region& region, std::uint32_t channelCount, float sampleRate,
                             std::uint32_t transition)
    : scan(region.GetGeometry()) {
    const std::uint32_t size = GetRegionResolution(region, sampleRate);
    for (OversampledFilterbank* bank : {&sourceBank, &processedBank})
        bank->Initialize({.channels = channelCount,
                          .sampleRate = sampleRate,
                          .fftSize = size,
                          .hopSize = size / 8,
                          .window = OversampledFilterbank::Window::Blackman});
    for (auto* spectra : {&sourceSpectra, &processedSpectra})
        spectra->Resize(channelCount, sourceBank.GetSpectrumSize());
    mask.resize(size / 2 + 1);
    weights.resize(mask.size());
    // In quarter hops, since UpdateWeights feeds the smoothers four masks per block.
    // RegionSpan::Make uses the same formula for its margin, so the two have to change together.
    smoothing = static_cast<std::uint32_t>(std::lround(4.0 * transition / GetBlockSize())) + 2;
    smoothers.Setup(static_cast<std::uint32_t>(mask.size()), smoothing, 0);
}

bool SpectralBlend::Mix(std::int64_t position, std::uint32_t frames, const float* const* source,
                        float* const* processed) {
    if (!UpdateWeights(position))
        return false;
    const std::uint32_t channels = sourceSpectra.GetChannelCount();
    const MultichannelBufferView<float> block(channels, frames, processed);
    sourceBank.Analyze({channels, frames, source}, sourceSpectra.GetView());
    processedBank.Analyze(block, processedSpectra.GetView());
    for (std::uint32_t c = 0; c < channels; ++c) {
        const float* const from = sourceSpectra.GetChannel(c);
        float* const to = processedSpectra.GetChannel(c);
        // A weight of 0 keeps the source, and 1 takes the processed signal.
        for (std::size_t i = 0; i < 2 * weights.size(); ++i) // real and imaginary parts
            to[i] = from[i] + (to[i] - from[i]) * weights[i / 2];
    }
    processedBank.Synthesize(processedSpectra.GetView(), block);
    return true;
}

// The smoothers are late by as much as the mask is early, so that the weights belong to the middle of the
// window.
bool SpectralBlend::UpdateWeights(std::int64_t position) {
    const double quarterHop = GetBlockSize() / 4.0;
    const double start = static_cast<double>(position) - sourceBank.GetSettings().fftSize / 2;
    // Only the weights of the fourth pass are used; the first three move the smoothers on. With a
    // hop of 512 and a smoothing of 6, the masks are taken 832, 960, 1088 and 1216 frames after
    // start.
    for (int quarter = 0; quarter < 4; ++quarter) {
        if (!FillMask(start + (smoothing + quarter + 0.5) * quarterHop))
            return false;
        for (std::size_t bin = 0; bin < mask.size(); ++bin)
            weights[bin] = smoothers[bin].Tick(mask[bin]);
    }
    return true;
}

bool SpectralBlend::FillMask(double position) {
    std::fill(mask.begin(), mask.end(), 0.0f);
    const auto& settings = sourceBank.GetSettings();
    const double binsPerHertz = settings.fftSize / double(settings.sampleRate);
    const double top = settings.fftSize / 2;
    for (const auto& interval : scan.ScanIntervals(position)) {
        // A region that reaches below 0 Hz makes Mix fail, and the rendering with it.
        if (interval.minimum < 0)
            return false;
        const double low = interval.minimum * binsPerHertz;
        const double high = std::min(interval.maximum * binsPerHertz, top);
        // Each bin gets the part of its width that the interval covers: from 10.2 to 12.0, bin 10
        // gets 0.3, bin 11 gets 1 and bin 12 gets 0.5.
        for (double bin = std::round(low); bin <= std::round(high); ++bin) {
            // The outermost bins are half as wide.
            const double binStart = std::max(bin - 0.5, 0.0);
            const double binEnd = std::min(bin + 0.5, top);
            const double covered = std::min(high, binEnd) - std::max(low, binStart);
            // Intervals that share a bin add up. The covered width is negative when low lies just
            // above the top bin, which then has to get nothing.
            mask[static_cast<std::size_t>(bin)] +=
                static_cast<float>(std::max(covered, 0.0) / (binEnd - binStart));
        }
    }
    return true;
}

} // namespace DSP
