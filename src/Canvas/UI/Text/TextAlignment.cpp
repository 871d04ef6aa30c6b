/*
 * Moves a point to the upper left corner of its text, working out each direction on its own.
 */
#include "Canvas/UI/Text/TextAlignment.h"

namespace UI {

Point PlaceText(Point point, Size size, const TextAlignment& alignment, float scale) {
    const Rect& rect = alignment.rect;
    const int width = size.m_xWidth, height = size.m_yHeight, correction = RoundToInt(scale) > 1 ? 1 : 0;
    if (alignment.horizontal == 1)
        point.m_x += rect.IsEmpty() ? -((width + 1) / 2) : (rect.left + rect.right + 1 - width) / 2;
    else if (alignment.horizontal != 0)
        point.m_x -= width;
    // In a rectangle from 0 to 10, a height of 4 adds 4 at scale 1 but 3 at scale 2.
    if (alignment.vertical == 1)
        point.m_y += rect.IsEmpty() ? -(height / 2) : (rect.top + rect.bottom + 2 - correction - height) / 2;
    else if (alignment.vertical != 0)
        point.m_y -= height;
    return point;
}

} // namespace UI
