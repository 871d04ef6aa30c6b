/*
 * Gathers the largest magnitude across the channels in output, then runs the envelope over it in
 * place, rising at once and falling by the decay factor.
 */
#include "DSP/Primitives/Filter/PeakLevelDetector.h"

#include "DSP/Primitives/BadSamples.h"

#include <algorithm>
#include <cmath>

namespace DSP {

void PeakLevelDetector::Process(std::uint32_t frames, const float* const* input, float* output) {
    // Cleared before the input is read, so output must not overlap any channel.
    std::fill_n(output, frames, 0.0f);
    for (std::uint32_t c = 0; c < channels; ++c) {
        const float* const samples = input[c];
        for (std::uint32_t i = 0; i < frames; ++i)
            output[i] = std::max(output[i], std::fabs(DropBadSample(samples[i])));
    }
    for (std::uint32_t i = 0; i < frames; ++i)
        output[i] = envelope = std::max(envelope * decay, output[i]);
}

} // namespace DSP
