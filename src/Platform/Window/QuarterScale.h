// How many pixels a point has, in whole quarters, so that converting either way needs only whole numbers.
#pragma once

#include "Platform/Window/Geometry.h"

namespace Platform {

class QuarterScale {
public:
    // What the editor can have, in quarters.
    static constexpr int smallest = 4;
    static constexpr int largest = 12;

    constexpr QuarterScale() = default;

    constexpr explicit QuarterScale(int chosenQuarters) : quarters(chosenQuarters) {}

    bool operator==(const QuarterScale&) const = default;

    constexpr int GetQuarters() const { return quarters; }

    constexpr float GetFactor() const { return float(quarters) / 4; }

    // Rounded, halves up.
    constexpr int ToPixels(int points) const { return DivideDown(points * quarters + 2, 4); }

    constexpr Size ToPixels(const Size& points) const {
        return {ToPixels(points.width), ToPixels(points.height)};
    }

    // The point that has this pixel. So a size converted to pixels and back stays as it was, which it
    // wouldn't if rounded down.
    constexpr int ToPoints(int pixels) const { return DivideDown(4 * pixels + 1, quarters); }

    constexpr Point ToPoints(const Point& pixels) const { return {ToPoints(pixels.x), ToPoints(pixels.y)}; }

    constexpr Size ToPoints(const Size& pixels) const {
        return {ToPoints(pixels.width), ToPoints(pixels.height)};
    }

    // For a part of a picture: from the first pixel that it touches to the last.
    constexpr Rect ToTouchedPixels(const Rect& points) const {
        const int left = DivideDown(points.x * quarters, 4);
        const int top = DivideDown(points.y * quarters, 4);
        return {left, top, DivideDown((points.x + points.width) * quarters + 3, 4) - left,
                DivideDown((points.y + points.height) * quarters + 3, 4) - top};
    }

    // The points that have these pixels, of which there must be at least one.
    constexpr Rect ToTouchedPoints(const Rect& pixels) const {
        const Point first = ToPoints(Point{pixels.x, pixels.y});
        const Point last = ToPoints(Point{pixels.x + pixels.width - 1, pixels.y + pixels.height - 1});
        return {first.x, first.y, last.x + 1 - first.x, last.y + 1 - first.y};
    }

private:
    static constexpr int DivideDown(int number, int divisor) {
        return number >= 0 ? number / divisor : -((divisor - 1 - number) / divisor);
    }

    int quarters = 4;
};

} // namespace Platform
