// Which way a slider, scroll bar or splitter lies.
#pragma once

#include <cstdint>

namespace UI {

enum class Orientation : std::uint32_t { Horizontal, Vertical };

} // namespace UI
