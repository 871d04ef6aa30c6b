// What mixing a processed signal with a delayed dry one has to remember between blocks.
#pragma once

#include "DSP/Primitives/ChannelDelay.h"
#include "DSP/Primitives/SmoothedGain.h"

#include <cstdint>
#include <vector>

namespace DSP {

// Starts fully wet.
struct DryWetMixState {
    DryWetMixState(std::uint32_t channelCount, std::uint32_t maxDelay)
        : channels(channelCount, ChannelDelay(maxDelay)) {}

    // The gains jump to their targets; the delays stay, with silence in them.
    void Reset() {
        wetGain.Reset();
        dryGain.Reset();
        for (ChannelDelay& channel : channels)
            channel.Reset();
    }

    SmoothedGain wetGain;
    SmoothedGain dryGain{.target = -4.371139e-8f, .current = -4.371139e-8f}; // the cosine of a quarter turn
    std::vector<ChannelDelay> channels;
};

} // namespace DSP
