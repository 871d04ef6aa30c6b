// Follows the peaks of all channels together and falls exponentially between them.
#pragma once

#include <cstdint>

namespace DSP {

// The owner sets the fields. [one thread at a time]
class PeakLevelDetector {
public:
    // Writes one level per frame. Bad samples count as silence.
    void Process(std::uint32_t frames, const float* const* input, float* output);

    std::uint32_t channels = 1;
    float envelope = 0; // carried from block to block
    float decay = 0;    // factor per sample
};

} // namespace DSP
