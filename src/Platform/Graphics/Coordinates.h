// Coordinates that the 2D layer can draw at. Only for source files.
#pragma once

#include "Platform/Graphics/Geometry.h"

#include <algorithm>
#include <cmath>

namespace Platform::Graphics {

// Farther away, cairo's coordinates would wrap around.
inline constexpr float Farthest = 1e6F;

inline Point Limit(Point point) {
    return {std::clamp(point.x, -Farthest, Farthest), std::clamp(point.y, -Farthest, Farthest)};
}

inline Rect Limit(const Rect& rect) {
    const Point start = Limit(Point{rect.left, rect.top}), end = Limit(Point{rect.right, rect.bottom});
    return {start.x, start.y, end.x, end.y};
}

inline bool IsFinite(Point point) { return std::isfinite(point.x) && std::isfinite(point.y); }

inline bool IsFinite(const Rect& rect) {
    return IsFinite(Point{rect.left, rect.top}) && IsFinite(Point{rect.right, rect.bottom});
}

inline int ToPixel(double value) {
    return static_cast<int>(std::floor(std::clamp<double>(value, -Farthest, Farthest) + 0.5));
}

} // namespace Platform::Graphics
