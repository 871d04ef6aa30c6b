// Remembers how often something has happened of late.
#pragma once

#include "DSP/Meter/RunningMax.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace DSP::Meter {

// Counts the frames of a window in which it happened, and holds the highest such count for as long again.
// Only construction allocates. [one thread at a time]
class CollisionCounter {
public:
    explicit CollisionCounter(std::uint16_t maxWindow);

    // In frames; with 0 only the newest frame counts, without a window all do. Also clears.
    void SetWindow(std::optional<std::uint16_t> newWindow);

    void Clear() { SetWindow(window); }

    std::uint32_t Push(bool happens);

private:
    std::optional<std::uint16_t> window;
    std::vector<bool> history;
    std::size_t position = 0; // of the oldest frame
    std::uint32_t count = 0;
    RunningMax<std::uint16_t> highest;
};

} // namespace DSP::Meter
