// Positions, sizes and rectangles of the editor, in points or in device pixels.
#pragma once

#include "VyxBase/Util/String.h"

#include <algorithm>
#include <cstdint>

namespace UI {

// Coordinates come from layout and settings files: sums wrap around instead of overflowing.
constexpr int WrapAdd(int a, int b) {
    return static_cast<int>(static_cast<std::uint32_t>(a) + static_cast<std::uint32_t>(b));
}

constexpr int WrapSubtract(int a, int b) {
    return static_cast<int>(static_cast<std::uint32_t>(a) - static_cast<std::uint32_t>(b));
}

// To the nearest integer, halves away from zero; beyond the range of int the nearest int, 0 for NaN.
int RoundToInt(float value);

// x grows to the right, y downwards.
struct Point {
    int m_x = 0;
    int m_y = 0;

    // Every coordinate times the scale, rounded.
    Point Scaled(float scale) const;

    friend constexpr Point operator+(Point a, Point b) {
        return {WrapAdd(a.m_x, b.m_x), WrapAdd(a.m_y, b.m_y)};
    }

    friend constexpr Point operator-(Point a, Point b) {
        return {WrapSubtract(a.m_x, b.m_x), WrapSubtract(a.m_y, b.m_y)};
    }

    friend constexpr bool operator==(Point, Point) = default;
};

struct Size {
    int m_xWidth = -1;
    int m_yHeight = -1;

    constexpr bool IsEmpty() const { return m_xWidth <= 0 || m_yHeight <= 0; }

    // Both extents times the scale, rounded.
    Size Scaled(float scale) const;

    friend constexpr bool operator==(Size, Size) = default;
};

// Covers the columns left to right and the rows top to bottom, these included.
struct Rect {
    int left = 0;
    int right = -1;
    int top = 0;
    int bottom = -1;

    static constexpr Rect At(Point position, Size size) {
        return {position.m_x, WrapSubtract(WrapAdd(position.m_x, size.m_xWidth), 1), position.m_y,
                WrapSubtract(WrapAdd(position.m_y, size.m_yHeight), 1)};
    }

    static constexpr Rect At(int x, int y, int width, int height) { return At({x, y}, {width, height}); }

    constexpr int GetWidth() const { return WrapAdd(WrapSubtract(right, left), 1); }

    constexpr int GetHeight() const { return WrapAdd(WrapSubtract(bottom, top), 1); }

    constexpr Size GetSize() const { return {GetWidth(), GetHeight()}; }

    constexpr Point GetPosition() const { return {left, top}; }

    constexpr bool IsEmpty() const { return right < left || bottom < top; }

    constexpr bool Contains(Point point) const {
        return point.m_x >= left && point.m_x <= right && point.m_y >= top && point.m_y <= bottom;
    }

    constexpr bool Contains(const Rect& other) const {
        return other.left >= left && other.right <= right && other.top >= top && other.bottom <= bottom;
    }

    constexpr bool Intersects(const Rect& other) const { return !Intersected(other).IsEmpty(); }

    // When they don't meet, right is left - 1 or bottom is top - 1.
    constexpr Rect Intersected(const Rect& other) const {
        const int newLeft = std::max(left, other.left), newTop = std::max(top, other.top);
        return {newLeft, std::max(std::min(right, other.right), WrapSubtract(newLeft, 1)), newTop,
                std::max(std::min(bottom, other.bottom), WrapSubtract(newTop, 1))};
    }

    // The smallest rectangle around both, whether empty or not.
    constexpr Rect United(const Rect& other) const {
        return {std::min(left, other.left), std::max(right, other.right), std::min(top, other.top),
                std::max(bottom, other.bottom)};
    }

    constexpr Rect Moved(Point offset) const {
        return {WrapAdd(left, offset.m_x), WrapAdd(right, offset.m_x), WrapAdd(top, offset.m_y),
                WrapAdd(bottom, offset.m_y)};
    }

    // Smaller by the margin on all four sides.
    constexpr Rect Inset(int margin) const {
        return {WrapAdd(left, margin), WrapSubtract(right, margin), WrapAdd(top, margin),
                WrapSubtract(bottom, margin)};
    }

    // From points to device pixels, position and size rounded; below 1 it covers every pixel touched and one
    // more.
    Rect Scaled(float scale) const;
    // The same, but above 1 each edge is rounded by itself: rectangles that touch still do.
    Rect ScaledForDrawing(float scale) const;

    // "[(left,top)-(right,bottom) widthxheight]", as the settings keep it.
    String ToString() const;
    // The empty rectangle for any other text.
    static Rect FromString(const String& text, bool* ok = nullptr);

    friend constexpr bool operator==(const Rect&, const Rect&) = default;
};

} // namespace UI
