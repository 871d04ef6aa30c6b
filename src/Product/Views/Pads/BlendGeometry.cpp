#include "Product/Views/Pads/BlendGeometry.h"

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
constexpr double sideRadius = cornerDistance * std::numbers::sqrt3;
constexpr double steepness = 5.7342939377; // gives -3 dB at the centre

Vector ToVector(Point point) { return {point.x, point.y}; }

Point ToPoint(Vector vector) {
    return {static_cast<float>(vector.real()), static_cast<float>(vector.imag())};
}

double Dot(Vector a, Vector b) { return std::real(a * std::conj(b)); }

double GetDistance(float level) {
    return std::pow(-std::min(level, 0.f) / -LowestLevel, 1 / steepness) * sideRadius;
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

// Of the two points where the circles meet, the one whose distance from the third centre fits better. Circles
// that don't meet are changed alike until they touch.
Vector Intersect(Vector a, double radiusA, Vector b, double radiusB, Vector third, double radiusThird) {
    const double distance = std::abs(b - a);
    if (const double gap = distance - radiusA - radiusB; gap > 0) {
        radiusA += gap / 2;
        radiusB += gap / 2;
    } else if (const double inside = std::abs(radiusA - radiusB) - distance; inside > 0) {
        const double change = std::copysign(inside / 2, radiusB - radiusA);
        radiusA += change;
        radiusB -= change;
    }
    const double along = (radiusA * radiusA - radiusB * radiusB + distance * distance) / (2 * distance);
    const double across = std::sqrt(std::max(radiusA * radiusA - along * along, 0.0));
    const Vector direction = (b - a) / distance;
    const Vector first = a + direction * Vector(along, across),
                 second = a + direction * Vector(along, -across);
    const auto getError = [&](Vector point) { return std::abs(std::abs(point - third) - radiusThird); };
    return getError(second) < getError(first) ? second : first;
}

bool IsOutside(Vector point) {
    return std::ranges::any_of(
        Corners, [&](Point corner) { return std::abs(point - ToVector(corner)) > sideRadius + 1e-6; });
}

// How much a corner pulls at a point beyond it, from 0 to 1.
double GetPull(Vector corner, Vector point) {
    constexpr double fullAngle = std::numbers::pi / 18, nearest = 0.03;
    const double distance = std::abs(point - corner);
    const double angle = std::abs(std::arg((point - corner) / (corner - centre)));
    return std::clamp(2 - angle / fullAngle, 0.0, 1.0) * std::clamp(distance / nearest - 1, 0.0, 1.0);
}

} // namespace

Point GetPoint(const Levels& levels) {
    Vector sum;
    for (std::size_t i = 0; i < 3; ++i) {
        const std::size_t j = (i + 1) % 3, k = (i + 2) % 3;
        sum += Intersect(ToVector(Corners[i]), GetDistance(levels[i]), ToVector(Corners[j]),
                         GetDistance(levels[j]), ToVector(Corners[k]), GetDistance(levels[k]));
    }
    return Clamp(ToPoint(sum / 3.0), false);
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
    // Towards the centre, as far as the arc around the corner across.
    const Vector direction = (outer - centre) / std::abs(outer - centre);
    const Vector across = ToVector(*std::ranges::min_element(
        Corners, {}, [&](Point corner) { return Dot(ToVector(corner) - centre, direction); }));
    const double backwards = Dot(across - centre, direction);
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
                const Vector turned = (1 - pull) * (onSide - across) + pull * (corner - across);
                onSide = across + sideRadius * turned / std::abs(turned);
            }
        }
    return ToPoint(onSide);
}

} // namespace OrvelReverb::BlendGeometry
