// A delay line with one read position, which moves by crossfading from the old place to the new one.
#pragma once

#include "DSP/Valdor/CircularBuffer.h"
#include "DSP/Valdor/CoefficientGlider.h"

namespace DSP::Valdor {

class SimpleDelay : public CircularBuffer {
public:
    SimpleDelay(float sampleRate, std::int64_t longestDelay)
        : CircularBuffer(sampleRate, longestDelay), crossfade(sampleRate, 1) {}

    // Starts over with another longest delay. Allocates.
    void SetMaxDelay(std::int64_t longestDelay);

    // In reference samples, at most the longest delay.
    void SetDelay(std::int64_t newDelay, bool immediate);

    std::int64_t GetDelay() const { return delay; }

    bool IsCrossfading() const { return crossfading; }

    bool IsChanging() const { return crossfading || delayPending; }

    // In samples of the running rate.
    std::int32_t GetReadDelay() const { return ToSamples(delay); }

    std::int32_t GetNextReadDelay() const { return ToSamples(nextDelay); }

    // The weight of the old read position; the kernel steps it once a sample.
    CoefficientGlider& GetCrossfade() { return crossfade; }

    // Call once a block, after reading it.
    void UpdateCrossfade() {
        if (IsChanging())
            ContinueChange();
    }

    // Clears the line, and jumps to the delay asked for last.
    void Reset();

    float crossfadeTime = 0.1f; // seconds; 0 jumps after the next block

private:
    void ContinueChange();

    std::int64_t delay = 0;
    std::int64_t nextDelay = 0;
    std::int64_t requestedDelay = 0;
    bool delayPending = false;
    bool crossfading = false;
    CoefficientGlider crossfade;
};

} // namespace DSP::Valdor
