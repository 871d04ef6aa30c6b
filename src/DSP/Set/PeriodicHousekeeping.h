// Gives every element a regular turn, whether or not it receives audio.
#pragma once

#include "DSP/Set/DSPSetBase.h"

#include <cstdint>

namespace DSP {

struct HousekeepingState {
    std::int32_t cursor = 0;    // position of the element that is next
    std::int32_t countdown = 0; // frames until its turn, while blocks are small
};

// Processes elements with zero frames, so that they run their commands: each about once every 81920 samples,
// spread over the blocks. [audio thread, once a block]
void RunPeriodicHousekeeping(HousekeepingState& state, std::uint32_t frames, const ElementMap& elements);

} // namespace DSP
