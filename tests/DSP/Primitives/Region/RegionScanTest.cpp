/*
 * Scans a set of closed loops along vertical lines: for each x the scan returns, in rising order,
 * the y intervals that lie inside. One scan object serves all positions, so it must also cope with
 * going back and with repeating an x.
 */
#include "DSP/Primitives/Region/RegionScan.h"

#include <gmock/gmock.h>

namespace {

using Interval = value_range<double>;

TEST(RegionScan, FindsWhatLiesInside) {
    DSP::PolygonSet polygons;
    polygons.loops = {{{0, 0}, {4, 0}, {4, 0}, {4, 4}, {0, 4}, {0, 0}}, // one corner twice
                      {{1, 1}, {3, 1}, {3, 3}, {1, 3}, {1, 1}},         // a hole
                      {{2, 9}, {4, 10}, {6, 9}, {4, 8}, {2, 9}}};       // a diamond
    DSP::RegionScanState scan(polygons);

    // At x = 3.5 the diamond's edges have run three quarters of the way from 9 to 10 and to 8,
    // which gives 8.25 to 9.75. At x = 2 the diamond is a single point and adds nothing.
    const struct {
        double x;
        std::vector<Interval> intervals;
    } cases[] = {{-1, {}},
                 {0, {}},
                 {0.5, {{0, 4}}},
                 {2, {{0, 1}, {3, 4}}},
                 {3.5, {{0, 4}, {8.25, 9.75}}},
                 {5, {{8.5, 9.5}}},
                 {7, {}},
                 {2, {{0, 1}, {3, 4}}}, // back again
                 {2, {{0, 1}, {3, 4}}}};

    for (const auto& c : cases)
        EXPECT_THAT(scan.ScanIntervals(c.x), testing::ElementsAreArray(c.intervals)) << c.x;
}

} // namespace
