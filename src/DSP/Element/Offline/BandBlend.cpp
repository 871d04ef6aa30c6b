/*
 * Replaces the source between two frequencies with processed audio and keeps the source below and
 * above them. Two crossovers cut both signals into three bands, and Mix adds the source's outer
 * bands to the processed middle one, writing over the processed signal. The caller has to pass the
 * two signals already aligned.
 */
#include "DSP/Element/Offline/BandBlend.h"

#include "DSP/Element/Offline/RegionSpan.h"
#include "DSP/Primitives/Region/Region.h"

#include <cmath>

namespace DSP {

BandBlend::BandBlend(const Region& region, std::uint32_t channelCount, float sampleRate,
                     std::uint32_t maxBlockSize)
    : sourceSplit(channelCount, 3 * maxBlockSize), processedSplit(channelCount, 3 * maxBlockSize) {
    const auto band = region.GetFrequencyRange();
    const float frequencies[] = {band.minimum, band.maximum};
    // Both crossovers get the same frequencies and filter length, so that bands taken from
    // different signals still fit together when they are added.
    for (Crossover* crossover : {&sourceBands, &processedBands}) {
        crossover->Initialize(channelCount, static_cast<std::uint32_t>(std::lround(sampleRate)),
                              maxBlockSize);
        crossover->Setup(frequencies, {.filterLength = GetRegionResolution(region, sampleRate)});
    }
}

bool BandBlend::Mix(std::int64_t, std::uint32_t frames, const float* const* source, float* const* processed) {
    const auto split = [frames](Crossover& crossover, const float* const* signal,
                                MultichannelBuffer<float>& bands) {
        auto channels = bands.GetView();
        float* pointers[maxChannels];
        std::copy_n(channels.GetChannelPointers(), channels.GetChannelCount(), pointers);
        crossover.Process(signal, frames, pointers);
    };
    split(sourceBands, source, sourceSplit);
    split(processedBands, processed, processedSplit);
    for (std::uint32_t c = 0; c < sourceSplit.GetChannelCount(); ++c) {
        const float* const below = sourceSplit.GetChannel(c);
        // The bands lie as far apart as the block is long, not a third of the buffer: with 100
        // frames, the middle band is at 100 to 199 and the upper one at 200 to 299.
        const float* const within = processedSplit.GetChannel(c) + frames;
        const float* const above = sourceSplit.GetChannel(c) + 2 * std::size_t(frames);
        for (std::uint32_t i = 0; i < frames; ++i)
            processed[c][i] = below[i] + within[i] + above[i];
    }
    return true;
}

} // namespace DSP
