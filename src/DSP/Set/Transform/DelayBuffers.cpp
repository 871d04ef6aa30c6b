/*
 * Sizes the buffers of a delaying transform from the channel count, the block size and the delay.
 */
#include "DSP/Set/Transform/DelayBuffers.h"

#include <cmath>

namespace DSP {

// The delay is rounded up to whole frames: 500 ms at 48000 Hz gives 24000, and 24001 with the
// extra frame.
DelayBuffers::DelayBuffers(ChannelConfig config, float sampleRate, std::uint32_t maxBlockSize,
                           float milliseconds)
    : latencyBuffer(GetChannelCount(config),
                    static_cast<std::uint32_t>(std::ceil(milliseconds / 1000 * sampleRate)) + 1),
      delayLines(GetChannelCount(config), DelayLine(sampleRate, milliseconds)) {
    for (DataTail& tail : tails)
        tail.Setup(GetChannelCount(config), maxBlockSize);
}

} // namespace DSP
