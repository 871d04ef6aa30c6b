// The dry signal, delayed so that it lines up with the processed one.
#pragma once

#include "DSP/Primitives/ChannelDelay.h"
#include "DSP/Primitives/MultichannelBuffer.h"

#include <cstdint>
#include <vector>

namespace OrvelReverb {

// Only the constructor allocates. [audio thread]
class DryPath {
public:
    DryPath(std::uint32_t channelCount, float sampleRate, std::uint32_t maxBlockSize);

    // In samples, from the next block on. A delay that is too long is ignored.
    void SetDelay(std::uint32_t delay);
    void Push(std::uint32_t frames, const float* const* channels);
    void Reset();

    // The last block that was pushed, delayed.
    DSP::MultichannelBufferView<const float> GetBlock() const { return block.GetView(); }

    // The same for elements, which process in place: only for those that don't change it.
    float* const* GetChannels() { return block.GetChannelPointers(); }

private:
    Platform::LargePageVector<DSP::ChannelDelay> lines; // one per channel
    DSP::MultichannelBuffer<float> block;
};

} // namespace OrvelReverb
