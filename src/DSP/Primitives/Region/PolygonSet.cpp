// The bounding box and the rectangle test of a polygon set.
#include "DSP/Primitives/Region/PolygonSet.h"

#include <algorithm>

namespace DSP {

namespace {

bool Near(double a, double b) { return std::min(a, b) + 1e-5 >= std::max(a, b); }

void Extend(value_range<double>& range, double value) {
    // An inverted range is still empty, so the first value becomes both ends. Merely widening {1,
    // 0} by 5 would leave a minimum of 1.
    if (range.maximum < range.minimum)
        range = {value, value};
    range.minimum = std::min(range.minimum, value);
    range.maximum = std::max(range.maximum, value);
}

} // namespace

void PolygonSet::Box::Include(std::span<const Vertex> vertices) {
    for (const auto& vertex : vertices) {
        Extend(x, vertex.x);
        Extend(y, vertex.y);
    }
}

bool PolygonSet::IsRectangle(std::uint32_t poly) const {
    if (poly >= polys.size() || !polys[poly].holeLoops.empty())
        return false;
    const auto& loop = loops[polys[poly].outerLoop];
    // Four corners and the repeated first one. The ring must close exactly; the tolerance applies
    // only between corners.
    if (loop.size() != 5 || loop.front() != loop.back())
        return false;
    const auto &p0 = loop[0], &p1 = loop[1], &p2 = loop[2], &p3 = loop[3];
    // The first edge may run along x, as here, or along y, as in the next case, so both directions
    // round the rectangle pass.
    if (Near(p1.x, p2.x) && Near(p1.y, p0.y))
        return Near(p3.x, p0.x) && Near(p3.y, p2.y);
    if (Near(p1.x, p0.x) && Near(p1.y, p2.y))
        return Near(p3.x, p2.x) && Near(p3.y, p0.y);
    return false;
}

} // namespace DSP
