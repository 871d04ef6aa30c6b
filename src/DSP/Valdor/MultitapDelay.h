// A delay line with up to 32 read positions that move together, by crossfading.
#pragma once

#include "DSP/Valdor/CircularBuffer.h"
#include "DSP/Valdor/CoefficientGlider.h"

#include <array>

namespace DSP::Valdor {

class MultitapDelay : public CircularBuffer {
public:
    static constexpr unsigned maxTaps = 32;

    // Read distances in samples of the running rate.
    using Taps = std::array<std::int32_t, maxTaps>;

    MultitapDelay(float sampleRate, std::int64_t longestDelay, unsigned taps);

    unsigned GetTapCount() const { return tapCount; }

    // Delays in reference samples, each times the scale. A tap that would lie beyond the longest delay stays.
    void SetTapDelays(const float* delays, float scale, bool immediate);

    // Returns false if there is no such tap, or if the delay is beyond the longest.
    bool SetTapDelay(unsigned tap, std::int64_t delay, bool immediate);

    const Taps& GetTaps() const { return taps; }

    const Taps& GetNextTaps() const { return nextTaps; }

    bool IsCrossfading() const { return crossfading; }

    // The weight of the old taps; the kernel steps it once a sample.
    CoefficientGlider& GetCrossfade() { return crossfade; }

    // Call once a block, after reading it: begins a requested change, or ends a finished one.
    void UpdateCrossfade() {
        if (crossfading || tapsPending)
            ContinueChange();
    }

    // Clears the line, and jumps to the taps asked for last.
    void Reset();

    float crossfadeTime = 0.1f; // seconds; 0 jumps after the next block

private:
    void ContinueChange();

    unsigned tapCount;
    Taps taps{};
    Taps nextTaps{};
    Taps requestedTaps{};
    bool tapsPending = false;
    bool crossfading = false;
    CoefficientGlider crossfade;
};

} // namespace DSP::Valdor
