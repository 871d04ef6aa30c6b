// Finds the window that Tab moves the focus to.
#pragma once

#include "VyxBase/Util/String.h"

namespace Fennick {
class CanFocus;
class DesignInterface;
} // namespace Fennick

namespace UI {

class Window;

enum class FocusDirection { Next, Previous };

// Wraps round at the end of the frame's tree; null when no window takes the focus.
Fennick::CanFocus* FindNextFocusWindow(FocusDirection direction, Window* start);

// The first child of exactly that name.
Fennick::DesignInterface* FindChildByName(Fennick::DesignInterface* parent, const String& name);

} // namespace UI
