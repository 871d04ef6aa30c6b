// Where the handle of a straight slider can be, at any angle.
#pragma once

#include "Kelvane/Geometry.h"

#include <numbers>

namespace Kelvane::Primitive {

// A handle at either end touches the edges of the view.
struct TrackGeometry {
    static constexpr float Pi = std::numbers::pi_v<float>;

    float angle = 0;  // counter-clockwise in radians; at 0 the value grows to the right
    float length = 0; // that the handle's centre can go
    float radius = 0; // of the handle

    bool IsHorizontal() const;
    bool IsVertical() const;

    // The size of the track with the handle.
    Size GetSize() const;
    // Where the handle's centre is at a position.
    Point GetCentre(float position) const;
    // The position of a point on the track's line. Not finite if the track has no length.
    float GetPosition(Point point) const;
    Point Project(Point point) const;
    // Whether a point is within the handle's reach of the line.
    bool IsNear(Point point) const;

private:
    Point GetStart() const;
    Point GetWay() const; // from start to end
};

} // namespace Kelvane::Primitive
