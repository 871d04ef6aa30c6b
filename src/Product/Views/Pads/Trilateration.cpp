/*
 * Estimates a point by intersecting the circles around each pair of centres. Of a pair's two
 * intersections it keeps the one that fits the remaining centres better, and the result is the
 * mean over all pairs. Complex numbers serve as plane vectors.
 */
#include "Product/Views/Pads/Trilateration.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <utility>

namespace OrvelReverb {

namespace {

using Vector = std::complex<double>;

// If the circles don't meet, both radii change by the same amount until they touch.
std::pair<Vector, Vector> Intersect(Vector a, double radiusA, Vector b, double radiusB) {
    // Circles with the same centre have no direction between them, and the divisions below would
    // be by zero.
    if (a == b)
        return {a, a};
    const double distance = std::abs(b - a);
    // With centres 10 apart, radii 3 and 5 leave a gap of 2 and become 4 and 6.
    if (const double gap = distance - radiusA - radiusB; gap > 0) {
        radiusA += gap / 2;
        radiusB += gap / 2;
    } else if (const double inside = std::abs(radiusA - radiusB) - distance; inside > 0) {
        // The larger radius shrinks and the smaller grows: at a distance of 2, radii 10 and 4
        // become 8 and 6.
        const double change = std::copysign(inside / 2, radiusB - radiusA);
        radiusA += change;
        radiusB -= change;
    }
    const double along = (radiusA * radiusA - radiusB * radiusB + distance * distance) / (2 * distance);
    // For circles that just touch, rounding can make the difference slightly negative, and the
    // root would be NaN.
    const double across = std::sqrt(std::max(radiusA * radiusA - along * along, 0.0));
    const Vector direction = (b - a) / distance;
    const Vector foot = a + direction * along;
    Vector side = direction * Vector(0, across);
    // This fixes which point comes first, and a tie in Trilaterate goes to the first.
    if (side.imag() < 0 || (side.imag() == 0 && side.real() < 0))
        side = -side;
    return {foot + side, foot - side};
}

} // namespace

Kelvane::Point Trilaterate(std::span<const Kelvane::Point> centres, std::span<const float> distances) {
    const auto getCentre = [&](std::size_t index) { return Vector(centres[index].x, centres[index].y); };
    Vector sum;
    int pairs = 0;
    for (std::size_t i = 0; i < centres.size(); ++i)
        for (std::size_t j = i + 1; j < centres.size(); ++j) {
            const auto [first, second] = Intersect(getCentre(i), distances[i], getCentre(j), distances[j]);
            // With only two centres there are no others to compare, so both errors are 0.
            const auto getError = [&, i, j](Vector point) {
                double error = 0;
                for (std::size_t other = 0; other < centres.size(); ++other)
                    if (other != i && other != j)
                        error += std::pow(std::abs(point - getCentre(other)) - distances[other], 2);
                return error;
            };
            sum += getError(second) < getError(first) ? second : first;
            ++pairs;
        }
    if (pairs == 0)
        return {};
    sum /= pairs;
    return {static_cast<float>(sum.real()), static_cast<float>(sum.imag())};
}

} // namespace OrvelReverb
