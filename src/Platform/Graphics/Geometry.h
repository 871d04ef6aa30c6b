// Points, rectangles and transformations of the 2D layer, with y pointing down.
#pragma once

#include <algorithm>

namespace Platform::Graphics {

struct Point {
    float x = 0;
    float y = 0;

    friend constexpr bool operator==(const Point&, const Point&) = default;
};

struct Size {
    float width = 0;
    float height = 0;

    friend constexpr bool operator==(const Size&, const Size&) = default;
};

struct Rect {
    float left = 0;
    float top = 0;
    float right = 0;
    float bottom = 0;

    static constexpr Rect FromXYWH(float x, float y, float width, float height) {
        return {x, y, x + width, y + height};
    }

    constexpr float GetWidth() const { return right - left; }

    constexpr float GetHeight() const { return bottom - top; }

    constexpr Point GetCentre() const { return {(left + right) / 2, (top + bottom) / 2}; }

    constexpr bool IsEmpty() const { return !(left < right && top < bottom); }

    // With the smaller edges first.
    constexpr Rect Normalised() const {
        return {std::min(left, right), std::min(top, bottom), std::max(left, right), std::max(top, bottom)};
    }

    constexpr Rect Inset(float x, float y) const { return {left + x, top + y, right - x, bottom - y}; }

    friend constexpr bool operator==(const Rect&, const Rect&) = default;
};

// Pixels from left and top up to, but not including, right and bottom.
struct PixelRect {
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;

    constexpr int GetWidth() const { return right - left; }

    constexpr int GetHeight() const { return bottom - top; }

    constexpr bool IsEmpty() const { return left >= right || top >= bottom; }

    constexpr PixelRect Intersected(const PixelRect& other) const {
        return {std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
                std::min(bottom, other.bottom)};
    }

    friend constexpr bool operator==(const PixelRect&, const PixelRect&) = default;
};

// x' = xx * x + xy * y + x0, y' = yx * x + yy * y + y0.
struct Matrix {
    double xx = 1;
    double yx = 0;
    double xy = 0;
    double yy = 1;
    double x0 = 0;
    double y0 = 0;

    constexpr Point Map(Point point) const {
        return {static_cast<float>(xx * point.x + xy * point.y + x0),
                static_cast<float>(yx * point.x + yy * point.y + y0)};
    }

    // Neither turned nor slanted nor mirrored.
    constexpr bool IsUpright() const { return xy == 0 && yx == 0 && xx > 0 && yy > 0; }

    friend constexpr bool operator==(const Matrix&, const Matrix&) = default;
};

} // namespace Platform::Graphics
