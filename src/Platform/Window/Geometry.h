// Places and sizes on the desktop: whole points, the origin at the top left, y growing downwards.
#pragma once

#include <algorithm>

namespace Platform {

struct Point {
    int x = 0;
    int y = 0;

    bool operator==(const Point&) const = default;
};

struct Size {
    int width = 0;
    int height = 0;

    bool operator==(const Size&) const = default;
};

struct Rect {
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;

    bool operator==(const Rect&) const = default;

    bool IsEmpty() const { return width <= 0 || height <= 0; }

    bool Contains(Point point) const {
        return point.x >= x && point.x - x < width && point.y >= y && point.y - y < height;
    }

    Rect Intersect(const Rect& other) const {
        const int left = std::max(x, other.x);
        const int top = std::max(y, other.y);
        const Rect common{left, top, std::min(x + width, other.x + other.width) - left,
                          std::min(y + height, other.y + other.height) - top};
        return common.IsEmpty() ? Rect{} : common;
    }

    // The smallest rectangle around both; an empty one adds nothing.
    Rect Unite(const Rect& other) const {
        if (IsEmpty())
            return other;
        if (other.IsEmpty())
            return *this;
        const int left = std::min(x, other.x);
        const int top = std::min(y, other.y);
        return {left, top, std::max(x + width, other.x + other.width) - left,
                std::max(y + height, other.y + other.height) - top};
    }
};

} // namespace Platform
