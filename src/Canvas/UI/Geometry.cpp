/*
 * Converts rectangles, points and sizes between scales and to and from text. Scaling goes through
 * float and comes back by one conversion that limits the result to the range of int, while sums of
 * edges wrap around.
 */
#include "Canvas/UI/Geometry.h"

#include <cmath>
#include <cstdio>
#include <limits>

namespace UI {

namespace {

int ToInt(float value) {
    if (std::isnan(value))
        return 0;
    // This float is 2 to the 31st, one more than the largest int, which a float can't hold
    // exactly. Casting a value outside the range would be undefined.
    if (value >= 2147483648.f)
        return std::numeric_limits<int>::max();
    if (value < -2147483648.f)
        return std::numeric_limits<int>::min();
    return static_cast<int>(value);
}

} // namespace

int RoundToInt(float value) { return ToInt(value >= 0 ? value + 0.5f : value - 0.5f); }

Point Point::Scaled(float scale) const {
    return {RoundToInt(static_cast<float>(m_x) * scale), RoundToInt(static_cast<float>(m_y) * scale)};
}

Size Size::Scaled(float scale) const {
    return {RoundToInt(static_cast<float>(m_xWidth) * scale),
            RoundToInt(static_cast<float>(m_yHeight) * scale)};
}

Rect Rect::Scaled(float scale) const {
    return scale > 1.f ? At(GetPosition().Scaled(scale), GetSize().Scaled(scale)) : ScaledForDrawing(scale);
}

Rect Rect::ScaledForDrawing(float scale) const {
    if (scale == 1.f)
        return *this;
    if (scale > 1.f) {
        // Right and bottom are included, so the edge behind them is scaled and 1 taken off again.
        // At 1.5, columns 0 to 2 become 0 to 4 and columns 3 to 5 become 5 to 8, without a gap.
        const auto round = [scale](int edge) { return RoundToInt(static_cast<float>(edge) * scale); };
        return {round(left), WrapSubtract(round(WrapAdd(right, 1)), 1), round(top),
                WrapSubtract(round(WrapAdd(bottom, 1)), 1)};
    }

    const auto floor = [scale](int edge) { return ToInt(std::floor(static_cast<float>(edge) * scale)); };
    const auto ceil = [scale](int edge) {
        return ToInt(std::ceil(static_cast<float>(WrapAdd(edge, 1)) * scale));
    };
    const int l = floor(left), r = ceil(right), t = floor(top), b = ceil(bottom);
    return {std::min(l, r), std::max(l, r), std::min(t, b), std::max(t, b)};
}

String Rect::ToString() const {
    String text = "[(%1,%2)-(%3,%4) %5x%6]";
    for (const int number : {left, top, right, bottom, GetWidth(), GetHeight()})
        text = text.Arg(String::FromInt(number));
    return text;
}

Rect Rect::FromString(const String& text, bool* ok) {
    if (ok)
        *ok = false;
    Rect read;
    int width = 0, height = 0;
    if (std::sscanf(text.GetCString(), "[(%d,%d)-(%d,%d) %dx%d]", &read.left, &read.top, &read.right,
                    &read.bottom, &width, &height) != 6)
        return {};
    // The size is redundant and serves as a check: "[(0,0)-(9,4) 10x5]" is accepted, with 11x5 it
    // isn't.
    if (read.GetSize() != Size{width, height})
        return {};
    if (ok)
        *ok = true;
    return read;
}

} // namespace UI
