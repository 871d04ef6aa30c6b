/*
 * Converts between three levels and a point on a three-sided pad. GetLevels turns the distance
 * from each corner into a level; GetPoint turns levels back into distances, trilaterates them and
 * clamps the result, as freely chosen levels needn't meet in a point on the pad. GetDistance and
 * GetLevel have to stay inverse to each other.
 */
#include "Product/Views/Pads/BlendGeometry.h"

#include "Product/Views/Pads/Trilateration.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>

namespace OrvelReverb::BlendGeometry {

namespace {

using Kelvane::Point;
using Vector = std::complex<double>;

constexpr Vector centre(0.5, 0.5);
constexpr double cornerDistance = 0.425; // from the centre
// The distance between two corners, about 0.7361. At one corner the other two are therefore at the
// lowest level.
constexpr double sideRadius = cornerDistance * std::numbers::sqrt3;
// The centre is at 1/sqrt(3) of sideRadius; to this power that is about 0.043, and times -70 it
// gives -3.
constexpr double steepness = 5.7342939377; // gives -3 dB at the centre

Vector ToVector(Point point) { return {point.x, point.y}; }

Point ToPoint(Vector vector) {
    return {static_cast<float>(vector.real()), static_cast<float>(vector.imag())};
}

double Dot(Vector a, Vector b) { return std::real(a * std::conj(b)); }

float GetDistance(float level) {
    // Levels above 0 count as 0, which keeps the base of the power from being negative.
    return static_cast<float>(std::pow(std::min(level, 0.f) / LowestLevel, 1 / steepness) * sideRadius);
}

// Rounding must leave no trace of a level along the edge.
float GetLevel(double distance) {
    constexpr double tolerance = 2e-5;
    if (distance < tolerance)
        return 0;
    if (distance > sideRadius - tolerance)
        return LowestLevel;
    return static_cast<float>(LowestLevel * std::pow(distance / sideRadius, steepness));
}

bool IsOutside(Vector point) {
    return std::ranges::any_of(
        Corners, [&](Point corner) { return std::abs(point - ToVector(corner)) > sideRadius + 1e-6; });
}

// How much a corner pulls at a point beyond it, from 0 to 1.
double GetPull(Vector corner, Vector point) {
    constexpr double fullAngle = std::numbers::pi / 18, nearest = 0.03;
    const double distance = std::abs(point - corner);
    // Dividing complex numbers subtracts their angles, which leaves the deviation from the line
    // out of the centre through the corner.
    const double angle = std::abs(std::arg((point - corner) / (corner - centre)));
    // The pull is full up to 10 degrees and gone at 20; it grows from a distance of 0.03 to 0.06.
    // At 15 degrees and 0.06 it is 0.5.
    return std::clamp(2 - angle / fullAngle, 0.0, 1.0) * std::clamp(distance / nearest - 1, 0.0, 1.0);
}

} // namespace

Point GetPoint(const Levels& levels) {
    std::array<float, 3> distances;
    std::ranges::transform(levels, distances.begin(), GetDistance);
    return Clamp(Trilaterate(Corners, distances), false);
}

Levels GetLevels(Point point) {
    Levels levels;
    std::ranges::transform(Corners, levels.begin(), [&](Point corner) {
        return GetLevel(std::abs(ToVector(point) - ToVector(corner)));
    });
    return levels;
}

Point Clamp(Point point, bool snapToCorners) {
    const Vector outer = ToVector(point);
    if (!IsOutside(outer))
        return point;
    // Moves towards the centre, as far as the arc around the opposite corner.
    const Vector direction = (outer - centre) / std::abs(outer - centre);
    // The opposite corner lies furthest against the direction, so it has the smallest dot product.
    const Vector across = ToVector(*std::ranges::min_element(
        Corners, {}, [&](Point corner) { return Dot(ToVector(corner) - centre, direction); }));
    const double backwards = Dot(across - centre, direction);
    // The positive root for a distance of sideRadius from that corner. Straight down, backwards is
    // -0.425 and length about 0.311, which ends 0.736 below the top corner.
    const double length = backwards + std::sqrt(backwards * backwards + sideRadius * sideRadius -
                                                cornerDistance * cornerDistance);
    Vector onSide = centre + length * direction;
    if (snapToCorners)
        for (const Point& each : Corners) {
            const Vector corner = ToVector(each);
            const double pull = GetPull(corner, outer);
            if (pull >= 1)
                return each;
            if (pull > 0) {
                // Blends as seen from the opposite corner and then restores the length to
                // sideRadius, so the point slides along the arc.
                const Vector turned = (1 - pull) * (onSide - across) + pull * (corner - across);
                onSide = across + sideRadius * turned / std::abs(turned);
            }
        }
    return ToPoint(onSide);
}

} // namespace OrvelReverb::BlendGeometry
