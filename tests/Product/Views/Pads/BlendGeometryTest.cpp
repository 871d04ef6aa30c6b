/*
 * Checks the mapping between three levels in dB and a point on a pad whose coordinates run from 0
 * to 1, in both directions, and the clamping that keeps points on the pad. The corners and the
 * centre give exact anchors, a grid of points checks the way there and back, and points outside
 * check the edge and the pull of the corners.
 */
#include "Product/Views/Pads/BlendGeometry.h"

#include <gmock/gmock.h>

#include <cmath>
#include <numbers>

namespace OrvelReverb::BlendGeometry {

namespace {

using Kelvane::Point;
using testing::ElementsAre;
using testing::FloatNear;

void ExpectNear(Point point, Point expected, float tolerance = 2e-6f) {
    EXPECT_NEAR(point.x, expected.x, tolerance);
    EXPECT_NEAR(point.y, expected.y, tolerance);
}

} // namespace

TEST(BlendGeometryTest, CornersAndCentreHaveTheirLevels) {
    for (std::size_t i = 0; i < Corners.size(); ++i) {
        Levels levels{-70, -70, -70};
        levels[i] = 0;
        ExpectNear(GetPoint(levels), Corners[i]);
        EXPECT_EQ(GetLevels(Corners[i]), levels);
    }
    // EXPECT_EQ takes -0 for 0, so the sign needs a check of its own.
    EXPECT_FALSE(std::signbit(GetLevels(Corners[0])[0]));
    const auto nearMinus3 = FloatNear(-3, 1e-3f);
    EXPECT_THAT(GetLevels({0.5f, 0.5f}), ElementsAre(nearMinus3, nearMinus3, nearMinus3));
    // Equal levels mean the centre whatever they are, even above 0 or below -70.
    for (const float all : {-3.f, 0.f, 2.f, -70.f, -80.f})
        ExpectNear(GetPoint({all, all, all}), {0.5f, 0.5f});
    const auto nearTails = FloatNear(-14.93f, 0.01f);
    // Halfway from the centre to the top corner: (0.5 + 0.075) / 2 = 0.2875.
    EXPECT_THAT(GetLevels({0.5f, 0.2875f}), ElementsAre(FloatNear(-0.056f, 1e-3f), nearTails, nearTails));
}

// Otherwise the node would tremble under the mouse.
TEST(BlendGeometryTest, LevelsKeepThePoint) {
    for (float x = 0; x <= 1; x += 0.02f)
        for (float y = 0; y <= 1; y += 0.02f) {
            // Parts of the square lie off the pad, and only points on it can come back unchanged.
            const Point point = Clamp({x, y}, true);
            ExpectNear(GetPoint(GetLevels(point)), point, 1e-4f);
        }
}

TEST(BlendGeometryTest, KeepsPointsOnThePad) {
    // A point outside moves along the line to the centre until it meets the edge. (0.1, 0.95) is
    // (-0.4, 0.45) from the centre and ends at (-0.2406, 0.2707), both about 0.6 times as far.
    const std::pair<Point, Point> cases[] = {
        {{0.4f, 0.6f}, {0.4f, 0.6f}},
        {{0.5f, 1}, {0.5f, 0.811122f}},
        {{1, 0.5f}, {0.836722f, 0.5f}},
        {{0, 0}, {0.275608f, 0.275608f}},
        {{0.1f, 0.95f}, {0.259389f, 0.770688f}},
        {{0.5f, -0.2f}, {0.5f, 0.075f}},
    };
    for (const auto& [outside, expected] : cases)
        ExpectNear(Clamp(outside, false), expected);

    // A point 0.2 away from the top corner, turned by so many degrees from straight up; y grows
    // downwards.
    const auto beyondTop = [](float degrees) {
        const float angle = degrees * std::numbers::pi_v<float> / 180;
        return Point{0.5f + 0.2f * std::sin(angle), 0.075f - 0.2f * std::cos(angle)};
    };
    // With the flag set, the corner attracts: at 5 degrees the point lands exactly on it, at 15 it
    // gets about half as far from it as without the flag, and at 25 there is no pull left.
    EXPECT_EQ(Clamp(beyondTop(5), true), Corners[0]);
    ExpectNear(Clamp(beyondTop(15), true), {0.517064f, 0.085161f});
    ExpectNear(Clamp(beyondTop(15), false), {0.533847f, 0.095779f});
    EXPECT_EQ(Clamp(beyondTop(25), true), Clamp(beyondTop(25), false));
}

} // namespace OrvelReverb::BlendGeometry
