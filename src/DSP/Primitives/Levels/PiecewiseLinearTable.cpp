#include "DSP/Primitives/Levels/PiecewiseLinearTable.h"

#include <algorithm>

namespace DSP {

PiecewiseLinearTable::PiecewiseLinearTable(std::vector<Point> curve) : points(std::move(curve)) {
    std::sort(points.begin(), points.end(), [](const Point& a, const Point& b) { return a.x < b.x; });
}

float PiecewiseLinearTable::operator()(float x) const {
    // Searching between the outer points alone leaves a segment on both sides.
    const auto end = std::lower_bound(points.begin() + 1, points.end() - 1, x,
                                      [](const Point& point, float value) { return point.x < value; });
    const Point &from = end[-1], &to = end[0];
    return (x - from.x) * ((to.y - from.y) / (to.x - from.x)) + from.y;
}

} // namespace DSP
