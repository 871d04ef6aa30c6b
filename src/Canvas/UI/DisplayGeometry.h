// Where on the user's displays a window may go.
#pragma once

#include "Canvas/UI/Geometry.h"

#include <functional>
#include <vector>

namespace UI::Native {

// The usable rectangles of all displays, the main one first; set by the platform's side. [main thread]
using DisplaySource = std::function<std::vector<Rect>()>;
void SetDisplaySource(DisplaySource source);

// The usable rectangle of the display that shows most of the given one, which comes back when there is no
// display.
Rect GetDisplayBoundsForRect(const Rect& rect);
// The rectangle made to fit that display and moved onto it.
Rect FitRectToScreens(const Rect& rect);

} // namespace UI::Native
