// Gives elements that get no audio the chance to run their commands.
#pragma once

#include "DSP/Set/DSPSetBase.h"

#include <cstdint>

namespace DSP {

// Kept by the caller, one for each element map.
struct HousekeepingState {
    std::int32_t cursor = 0;    // of the next element, in the map's order
    std::int32_t countdown = 0; // frames until then
};

// Gives every element an empty block about once in 81920 frames, spread over the blocks. [audio thread]
void RunPeriodicHousekeeping(HousekeepingState& state, std::uint32_t frames, const ElementMap& elements);

} // namespace DSP
