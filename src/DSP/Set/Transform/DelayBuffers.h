// What a transform that delays sound keeps of it from one block to the next.
#pragma once

#include "DSP/Element/ChannelConfig.h"
#include "DSP/Primitives/DataTail.h"
#include "DSP/Primitives/DelayLine.h"
#include "DSP/Primitives/MultichannelBuffer.h"

#include <array>
#include <cstdint>
#include <vector>

namespace DSP {

// Made for an audio configuration, filled with silence.
struct DelayBuffers {
    DelayBuffers(ChannelConfig config, float sampleRate, std::uint32_t maxBlockSize, float milliseconds);

    std::array<DataTail, 2> tails;           // with room for a block
    MultichannelBuffer<float> latencyBuffer; // as long as the delay, and one frame
    std::vector<DelayLine> delayLines;       // one per channel
};

} // namespace DSP
