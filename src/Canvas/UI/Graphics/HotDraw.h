// Shows developers what is redrawn: as the diagnostics say, new areas or texts turn red.
#pragma once

#include <cstdint>

namespace UI::HotDraw {

enum class Mode : std::uint32_t {
    Off,
    CapsLock, // while it is on
    Cursor,   // while the mouse is in the top left corner of the screen
    On,
};

bool IsActive();
// Opaque, of another brightness each time.
std::uint32_t GetNextRed();

} // namespace UI::HotDraw
