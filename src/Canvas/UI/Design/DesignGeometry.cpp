/*
 * Turns a point into the handle by which a press would hold an item: a corner, an edge, the whole
 * body or nothing. The tests run from the most specific area to the least, so their order decides
 * every overlap.
 */
#include "Canvas/UI/Design/DesignGeometry.h"

namespace UI {

DesignHandle DesignHandle::Find(DesignItem& item, Point point) {
    constexpr int reach = 4;
    const bool fixedWidth = item.IsWidthFixed(), fixedHeight = item.IsHeightFixed();
    const bool isLocked = item.IsPositionLocked();
    constexpr DesignHandle none{0, 0, false};
    if (fixedWidth && fixedHeight && isLocked)
        return none;
    const Rect rect = GetFrameRect(item);
    // Sorting the ends keeps a band from being empty on tiny items: with top 10 and bottom 11, the
    // range for isBeside runs from 8 to 10.
    const auto isNear = [](int position, int first, int last) {
        return position >= std::min(first, last) && position <= std::max(first, last);
    };
    const bool left = isNear(point.m_x, rect.left, rect.left + reach);
    const bool right = isNear(point.m_x, rect.right - reach, rect.right);
    const bool top = isNear(point.m_y, rect.top, rect.top + reach);
    const bool bottom = isNear(point.m_y, rect.bottom - reach, rect.bottom);
    // Corners come before edges, because a point in a corner can also pass the edge tests below.
    if (left && (top || bottom))
        return {-1, top ? -1 : 1};
    if (right && bottom && !(fixedWidth && fixedHeight))
        return {1, 1};
    if (right && top)
        return {1, -1};
    const bool isBeside = isNear(point.m_y, rect.top, rect.bottom - reach + 1);
    const bool isAbove = isNear(point.m_x, rect.left, rect.right + 1);
    if (left && isBeside && !fixedWidth && !isLocked)
        return {-1, 0};
    if (right && isBeside && !fixedWidth)
        return {1, 0};
    if (top && isAbove && !fixedHeight && !isLocked)
        return {0, -1};
    if (bottom && isAbove && !fixedHeight)
        return {0, 1};
    return isLocked ? none : DesignHandle{};
}

} // namespace UI
