/*
 * Cuts outlines into edges that run from left to right, sorted by their left end, and intersects
 * these with a vertical line. While x rises, the scan takes in edges as it reaches them and drops
 * those it has passed. The sorted crossings then pair up as entry and exit.
 */
#include "DSP/Primitives/Region/RegionScan.h"

#include <algorithm>

namespace DSP {

RegionScanState::RegionScanState(const PolygonSet& polygons) {
    for (const auto& loop : polygons.loops)
        for (std::size_t i = 1; i < loop.size(); ++i) {
            const auto [left, right] =
                std::minmax(loop[i - 1], loop[i], [](const auto& a, const auto& b) { return a.x < b.x; });
            if (left.x < right.x)
                edges.push_back({left, right});
        }
    std::sort(edges.begin(), edges.end(), [](const Edge& a, const Edge& b) { return a.left.x < b.left.x; });
    active.reserve(edges.size());
    crossings.reserve(edges.size());
    intervals.reserve(edges.size() / 2);
}

std::span<const value_range<double>> RegionScanState::ScanIntervals(double x) {
    // For a smaller x, dropped edges may be needed again, so the sweep starts over.
    if (x <= lastX) {
        next = 0;
        active.clear();
    }
    lastX = x;
    // An edge counts for left.x < x <= right.x, so that a vertex between two edges counts once.
    for (; next < edges.size() && edges[next].left.x < x; ++next)
        active.push_back(edges[next]);
    std::erase_if(active, [x](const Edge& edge) { return edge.right.x < x; });

    crossings.clear();
    for (const auto& [left, right] : active)
        crossings.push_back(left.y + (x - left.x) * (right.y - left.y) / (right.x - left.x));
    std::sort(crossings.begin(), crossings.end());
    intervals.clear();
    for (std::size_t i = 1; i < crossings.size(); i += 2)
        intervals.push_back({crossings[i - 1], crossings[i]});
    return intervals;
}

} // namespace DSP
