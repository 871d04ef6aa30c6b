// Colours in even steps, for the segments of meters.
#pragma once

#include <cstdint>
#include <vector>

namespace UI {

// Opaque colours from the first to the last; a single one, or two equal colours, stay as they are.
std::vector<std::uint32_t> MakeColorRamp(unsigned count, std::uint32_t first, std::uint32_t last);

} // namespace UI
