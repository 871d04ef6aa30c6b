// The storage of a delay of fixed length.
#pragma once

#include <cstdint>
#include <vector>

namespace DSP {

class DelayLine {
public:
    DelayLine(float sampleRate, float delayMs);

    std::uint32_t GetLength() const { return length; } // in samples

    float GetSampleRate() const { return sampleRate; }

    float GetDelayMs() const { return delayMs; }

    std::vector<float> samples; // empty, with room for the whole length

private:
    const float sampleRate;
    const float delayMs;
    const std::uint32_t length;
};

} // namespace DSP
