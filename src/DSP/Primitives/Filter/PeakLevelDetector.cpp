#include "DSP/Primitives/Filter/PeakLevelDetector.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace DSP {

void PeakLevelDetector::Process(std::uint32_t frames, const float* const* input, float* output) {
    std::fill_n(output, frames, 0.0f);
    for (std::uint32_t c = 0; c < channels; ++c) {
        const float* const samples = input[c];
        for (std::uint32_t i = 0; i < frames; ++i) {
            // One infinite sample would hold the envelope up for ever.
            const float level = std::fabs(samples[i]);
            const float finite = level <= std::numeric_limits<float>::max() ? level : 0.0f;
            output[i] = std::max(output[i], finite);
        }
    }
    for (std::uint32_t i = 0; i < frames; ++i)
        output[i] = envelope = std::max(envelope * decay, output[i]);
}

} // namespace DSP
