// The alignment of lines in edit fields and multi-line labels.
#pragma once

#include <array>
#include <cstdint>

namespace UI {

enum class Justification : std::uint32_t { Left, Center, Right };

inline constexpr std::array JustificationNames{"Left", "Center", "Right"};

} // namespace UI
