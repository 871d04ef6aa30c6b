// Where texts that can be edited, or have several lines, put each line.
#pragma once

#include <array>
#include <cstdint>

namespace UI {

enum class Justification : std::uint32_t { Left, Center, Right };

inline constexpr std::array JustificationNames{"Left", "Center", "Right"};

} // namespace UI
