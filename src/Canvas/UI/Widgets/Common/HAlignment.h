// Where a text label puts its text.
#pragma once

#include <array>
#include <cstdint>

namespace UI {

enum class HAlignment : std::uint32_t { Left, Center, Right };

inline constexpr std::array HAlignmentNames{"Left", "Center", "Right"};

} // namespace UI
