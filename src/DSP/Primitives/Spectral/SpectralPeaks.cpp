/*
 * Picks the local maxima of a spectrum, parts them at the lowest bins in between, and measures
 * each one. Analyze first lists the peaks from low to high bins, then fills in their valleys, area
 * and position, and last their ratio. The list stays in the channel's own storage, where GetRegion
 * searches it.
 */
#include "DSP/Primitives/Spectral/SpectralPeaks.h"

#include <algorithm>
#include <numeric>

namespace Utils {

namespace {

constexpr float tiny = 1e-12f; // keeps ratios to silence finite

std::uint32_t lowestBin(const float* spectrum, std::uint32_t first, std::uint32_t end) {
    return static_cast<std::uint32_t>(std::min_element(spectrum + first, spectrum + end) - spectrum);
}

// The vertex of the parabola through the peak and its neighbours.
float interpolate(const float* spectrum, std::uint32_t bin, std::uint32_t bins) {
    if (bin == 0)
        return 0.25f;
    const auto last = static_cast<float>(bins - 1);
    if (bin + 1 >= bins)
        return last - 0.25f;
    const float below = spectrum[bin - 1], above = spectrum[bin + 1];
    const float curvature = 2 * spectrum[bin] - below - above;
    const auto centre = static_cast<float>(bin);
    return curvature == 0 ? centre : std::clamp(centre + (above - below) / (2 * curvature), 0.0f, last);
}

// The ratio to the neighbouring peaks or, if that is less, to the slopes on both sides. The slopes count if
// there is room for either, but never for the last peak.
float prominence(const float* p, std::span<const SpectralPeaks::Peak> peaks, std::size_t i) {
    if (peaks.size() == 1)
        return 0;
    const auto& [bin, left, right, area, ratio, position] = peaks[i];
    if (i + 1 == peaks.size())
        return p[bin] / (p[peaks[i - 1].bin] + tiny);

    const std::uint32_t next = peaks[i + 1].bin;
    const bool roomAbove = bin + 2 <= right && bin + 5 <= next;
    bool roomBelow = bin > 1;
    float toPeaks = p[bin] / (p[next] + tiny);
    if (i > 0) {
        const std::uint32_t previous = peaks[i - 1].bin;
        roomBelow = left + 2 <= bin && previous + 5 <= bin;
        toPeaks = 2 * p[bin] / (p[previous] + p[next] + tiny);
    }
    if (!roomBelow && !roomAbove)
        return toPeaks;
    // Samples the slopes halfway to the valleys, but for the first peak halfway to bin 0. A peak
    // of 8 between peaks of 4 has a ratio of 2; halfway values of 6 and 4 lower it to 16 / 10 =
    // 1.6.
    const float below = i > 0 ? p[(left + bin) / 2] : p[bin / 2];
    return std::min(toPeaks, 2 * p[bin] / (below + p[(right + bin) / 2] + tiny));
}

} // namespace

SpectralPeaks::SpectralPeaks(std::uint32_t binCount, std::uint32_t channelCount)
    : bins(binCount), channels(channelCount) {
    // Two neighbouring bins can't both be peaks, so this is room enough for Analyze never to
    // allocate.
    for (auto& peaks : channels)
        peaks.reserve(bins / 2 + 1);
}

std::uint32_t SpectralPeaks::GetRegion(std::uint32_t bin, std::uint32_t channel) const {
    const auto& peaks = channels[channel];
    // Left valleys rise with the peaks. If they are 0, 6 and 11, bin 5 belongs to peak 0 and bin
    // 6, a valley itself, to peak 1.
    const auto next = std::ranges::upper_bound(peaks, bin, {}, &Peak::leftValley);
    return next == peaks.begin() ? 0 : static_cast<std::uint32_t>(next - peaks.begin() - 1);
}

std::span<const SpectralPeaks::Peak> SpectralPeaks::Analyze(const float* spectrum, std::uint32_t channel) {
    auto& peaks = channels[channel];
    peaks.clear();
    const auto add = [&peaks](std::uint32_t bin) { peaks.push_back({bin, 0, 0, 0, 0, 0}); };
    if (bins > 1 && spectrum[1] < spectrum[0])
        add(0);
    // Both comparisons are strict, so a flat top such as 1, 3, 3, 1 is no peak. The last bin is
    // not tested.
    for (std::uint32_t k = 1; k + 1 < bins; ++k)
        if (spectrum[k] > spectrum[k - 1] && spectrum[k + 1] < spectrum[k])
            add(k);
    if (peaks.empty())
        add(bins / 2);

    // The range includes the peak itself, so it isn't empty even for a peak at bin 0.
    std::uint32_t valley = lowestBin(spectrum, 0, peaks.front().bin + 1);
    for (std::size_t i = 0; i < peaks.size(); ++i) {
        Peak& peak = peaks[i];
        peak.leftValley = valley;
        valley = lowestBin(spectrum, peak.bin, i + 1 < peaks.size() ? peaks[i + 1].bin : bins);
        peak.rightValley = valley;
        // Neighbours share the valley between them, and its value counts in both areas.
        peak.area = std::accumulate(spectrum + peak.leftValley, spectrum + peak.rightValley + 1, 0.0f);
        peak.position = interpolate(spectrum, peak.bin, bins);
    }
    for (std::size_t i = 0; i < peaks.size(); ++i)
        peaks[i].ratio = prominence(spectrum, peaks, i);
    return peaks;
}

} // namespace Utils
