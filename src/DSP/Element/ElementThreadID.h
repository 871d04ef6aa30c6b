// Names the two sides on which an element's parameters live.
#pragma once

#include <cstdint>

namespace DSP {

// Every read or write names the side of the thread it runs on. The audio side is whoever holds the
// processing lock, the UI side whoever holds the UI lock.
enum class ElementThreadID : std::uint32_t { Audio = 0, UI = 1 };

} // namespace DSP
