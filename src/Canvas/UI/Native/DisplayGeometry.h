// Where on the user's displays a window may go.
#pragma once

#include "Canvas/UI/Geometry.h"

namespace UI::Native {

// [main thread]

// The usable rectangle of the display that shows most of the given one; without a display, the given one.
Rect GetDisplayBoundsForRect(const Rect& rect);
// The rectangle made to fit that display and moved onto it.
Rect FitRectToScreens(const Rect& rect);

} // namespace UI::Native
