/*
 * Checks that the point found from centres and distances is the right one where the circles meet,
 * and a sensible one where they don't.
 */
#include "Product/Views/Pads/Trilateration.h"

#include <gtest/gtest.h>

#include <vector>

namespace OrvelReverb {

namespace {

using Kelvane::Point;

TEST(TrilaterationTest, FindsTheBestPoint) {
    // With fewer than two centres the answer is the origin. For 6 and 8 around centres 10 apart, x
    // = (36 - 64 + 100) / 20 = 3.6 and y = 4.8, the positive one of two solutions. Circles that
    // don't meet give the middle of the gap: between 2 and 7 that is 4.5, between 2 and 5 it is
    // 3.5.
    const struct {
        std::vector<Point> centres;
        std::vector<float> distances;
        Point expected;
    } cases[] = {
        {{}, {}, {}},
        {{{3, 4}}, {1}, {}},
        {{{0, 0}, {10, 0}}, {6, 8}, {3.6f, 4.8f}},
        {{{0, 0}, {0, 10}}, {6, 8}, {4.8f, 3.6f}}, // one above the other
        {{{0, 0}, {10, 0}}, {2, 3}, {4.5f, 0}},    // apart
        {{{0, 0}, {1, 0}}, {5, 1}, {3.5f, 0}},     // one in the other
        {{{2, 3}, {2, 3}}, {5, 1}, {2, 3}},
        {{{0, 0}, {10, 0}, {0, 10}}, {7.0710678f, 7.0710678f, 7.0710678f}, {5, 5}},
    };

    for (const auto& [centres, distances, expected] : cases) {
        const Point point = Trilaterate(centres, distances);
        EXPECT_NEAR(point.x, expected.x, 1e-5f) << centres.size();
        EXPECT_NEAR(point.y, expected.y, 1e-5f) << centres.size();
    }
}

} // namespace

} // namespace OrvelReverb
