// Finds which stretches of a vertical line lie inside a set of polygons.
#pragma once

#include "DSP/Primitives/Region/PolygonSet.h"
#include "VyxBase/Util/Types.h"

#include <span>
#include <vector>

namespace DSP {

// Sweeps from left to right, so that questions in ascending order cost least. Asking allocates nothing.
// [one thread at a time]
class RegionScanState {
public:
    explicit RegionScanState(const PolygonSet& polygons);

    // From low to high. A left border lies outside, a right one inside. Valid until the next question.
    std::span<const value_range<double>> ScanIntervals(double x);

private:
    struct Edge {
        PolygonSet::Vertex left;
        PolygonSet::Vertex right;
    };

    std::vector<Edge> edges; // by ascending left end; none is vertical
    std::size_t next = 0;    // the first edge that starts at or after the last x
    std::vector<Edge> active;
    double lastX = 0;

    std::vector<double> crossings;
    std::vector<value_range<double>> intervals;
};

} // namespace DSP
