// One channel's delay, whose length can change while audio runs: the old one fades into the new one.
#pragma once

#include "Platform/Base/LargePages.h"

#include <cstdint>

namespace DSP {

// Allocates only when made or copied. [one thread at a time]
class ChannelDelay {
public:
    // The fade step is what a crossfade advances by in a sample.
    explicit ChannelDelay(std::uint32_t maxDelay, float crossfadeStep = 1.0f / 128);

    // A line without history takes the new delay at once. Above the maximum, nothing changes.
    void SetDelay(std::uint32_t delay);
    // The delay asked for last.
    std::uint32_t GetDelay() const;

    // Input and output must not overlap.
    void Process(std::uint32_t frames, const float* input, float* output);

    // Fills the line with silence; the delay stays.
    void Reset();

private:
    std::uint32_t Behind(std::uint32_t delay) const; // the write position
    void Advance(std::uint32_t& index, std::uint32_t frames) const;
    float ProcessFading(float input);
    void ProcessBlock(std::uint32_t frames, const float* input, float* output);

    Platform::LargePageVector<float> samples;
    float fadeGain = 0;
    float fadeStep;
    std::uint32_t requestedDelay = 0; // while a change is pending
    bool changePending = false;
    bool crossfading = false;
    bool empty = true; // no history yet
    std::uint32_t writeIndex = 0;
    std::uint32_t readIndex = 0;
    std::uint32_t previousReadIndex = 0; // that a crossfade fades away from
};

} // namespace DSP
