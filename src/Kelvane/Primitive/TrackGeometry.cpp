/*
 * Converts between positions from 0 to 1 and points in the view, for a track at any angle. GetWay
 * gives the vector from start to end, with y negated because it grows downwards, and GetStart
 * places it so that track and handle begin at the view's origin. The other conversions build on
 * these two.
 */
#include "Kelvane/Primitive/TrackGeometry.h"

#include <cmath>

namespace Kelvane::Primitive {

namespace {

bool IsAbout(float angle, float other) { return std::abs(angle - other) < 0.001f; }

float Multiply(Point a, Point b) { return a.x * b.x + a.y * b.y; }

Point Scale(Point point, float factor) { return {point.x * factor, point.y * factor}; }

} // namespace

bool TrackGeometry::IsHorizontal() const { return IsAbout(angle, 0) || IsAbout(angle, Pi); }

bool TrackGeometry::IsVertical() const { return IsAbout(angle, Pi / 2) || IsAbout(angle, 3 * Pi / 2); }

Point TrackGeometry::GetWay() const { return {length * std::cos(angle), -length * std::sin(angle)}; }

// A track that runs left or up starts at the far side. At Pi / 2 with length 100 and radius 8 it
// starts at (8, 108) and ends at (8, 8).
Point TrackGeometry::GetStart() const {
    const Point way = GetWay();
    return {radius + (angle >= Pi / 2 && angle < 3 * Pi / 2 ? std::abs(way.x) : 0),
            radius + (angle < Pi ? std::abs(way.y) : 0)};
}

Size TrackGeometry::GetSize() const {
    const Point way = GetWay();
    return {std::abs(way.x) + 2 * radius, std::abs(way.y) + 2 * radius};
}

Point TrackGeometry::GetCentre(float position) const { return GetStart() + Scale(GetWay(), position); }

// Dividing by the squared length turns the dot product into a fraction: 25 along a track of 100 is
// 2500 / 10000 = 0.25. Points beyond the ends give less than 0 or more than 1.
float TrackGeometry::GetPosition(Point point) const {
    return Multiply(point - GetStart(), GetWay()) / (length * length);
}

Point TrackGeometry::Project(Point point) const {
    if (IsHorizontal())
        return {point.x, radius};
    if (IsVertical())
        return {radius, point.y};
    const Point unit{std::cos(angle), -std::sin(angle)};
    return GetStart() + Scale(unit, Multiply(point - GetStart(), unit));
}

// Project doesn't stop at the ends, so only the distance across the track counts.
bool TrackGeometry::IsNear(Point point) const {
    const Point way = point - Project(point);
    return Multiply(way, way) <= radius * radius;
}

} // namespace Kelvane::Primitive
