// The mean of all channels.
#pragma once

#include "DSP/Primitives/MultichannelBufferView.h"
#include "Platform/Math/VectorMath.h"

namespace DSP {

// Silence without any channel. The output mustn't be one of the channels.
inline void MixToMono(const MultichannelBufferView<const float>& channels, float* mono) {
    const std::uint32_t frames = channels.GetFrames(), count = channels.GetChannelCount();
    std::fill_n(mono, frames, 0.0f);
    for (std::uint32_t c = 0; c < count; ++c)
        VectorMath::Add(mono, channels.GetChannel(c), mono, frames);
    if (count > 1)
        VectorMath::Scale(mono, 1.0f / static_cast<float>(count), mono, frames);
}

} // namespace DSP
