// One channel's delay of a fixed time.
#pragma once

#include "DSP/Primitives/ChannelDelay.h"

namespace DSP {

class DelayLine {
public:
    DelayLine(float sampleRate, float milliseconds);

    std::uint32_t GetLength() const { return delay.GetDelay(); }

    // Input and output must not overlap. [audio thread]
    void Process(std::uint32_t frames, const float* input, float* output) {
        delay.Process(frames, input, output);
    }

    void Reset() { delay.Reset(); }

private:
    ChannelDelay delay;
};

} // namespace DSP
