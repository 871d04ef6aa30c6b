// Where a text lies around its point.
#pragma once

#include "Canvas/UI/Geometry.h"

namespace UI {

// Horizontally and vertically: 0 begins the text at its point, 1 centres it there, others end it there. If
// the rectangle isn't empty, 1 centres the text in that, and then moves it by the point.
struct TextAlignment {
    int horizontal = 0;
    int vertical = 0;
    Rect rect{};
};

// The upper left corner of a text of this size. All in device pixels of this scale.
Point PlaceText(Point point, Size size, const TextAlignment& alignment, float scale);

} // namespace UI
