/*
 * Converts between the toolkit's fractional rectangles and the whole-point rectangles of windows.
 */
#include "Kelvane/Geometry.h"

#include <cmath>

namespace Kelvane::Geometry {

RectType<float> RoundOut(const RectType<float>& rect) {
    const auto area = rect.Normalised();
    // Rounds the far edges and not the sizes: x 1.5 with width 2 ends at 3.5, so the result runs
    // from 1 to 4.
    const float left = std::floor(area.x), top = std::floor(area.y);
    return {left, top, std::ceil(area.GetRight()) - left, std::ceil(area.GetBottom()) - top};
}

UI::Rect ToWindowRect(const RectType<float>& rect) {
    const auto area = RoundOut(rect);
    return UI::Rect::At(UI::RoundToInt(area.x), UI::RoundToInt(area.y), UI::RoundToInt(area.width),
                        UI::RoundToInt(area.height));
}

RectType<float> FromWindowRect(const UI::Rect& rect) {
    return {static_cast<float>(rect.left), static_cast<float>(rect.top), static_cast<float>(rect.GetWidth()),
            static_cast<float>(rect.GetHeight())};
}

} // namespace Kelvane::Geometry
