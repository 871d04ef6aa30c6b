/*
 * Checks how rectangles scale, intersect and turn into text. They hold left, right, top and bottom
 * with both ends included, so {0, 9, 0, 9} is 10 by 10, and right is one less than left when the
 * width is zero.
 */
#include "Canvas/UI/Geometry.h"

#include <gtest/gtest.h>

#include <limits>

namespace UI {

namespace {

TEST(RectTest, Scales) {
    const Rect odd{3, 17, -4, 5}, empty{5, 4, 0, -1};
    EXPECT_EQ(odd.Scaled(1), odd);
    EXPECT_EQ(empty.Scaled(1), empty);
    EXPECT_EQ((Rect{0, 9, 0, 9}).Scaled(2), (Rect{0, 19, 0, 19}));
    EXPECT_EQ((Rect{1, 1, 1, 1}).Scaled(1.5f), (Rect{2, 3, 2, 3}));
    EXPECT_EQ((Rect{-3, -1, 0, 0}).Scaled(2), (Rect{-6, -1, 0, 1}));
    EXPECT_EQ((Rect{1, 2, 1, 2}).Scaled(0.5f), (Rect{0, 2, 0, 2}));
}

TEST(RectTest, WhatIsDrawnMeetsInPixelsAsInPoints) {
    for (const float scale : {1.25f, 1.5f, 1.75f, 2.25f, 2.5f, 2.75f})
        for (int edge = -3; edge < 9; ++edge)
            for (int width = 1; width < 9; ++width) {
                // before ends at edge and after starts one point later. Once scaled they must
                // still be neighbours, as a gap would show the background and an overlap would
                // blend twice.
                const Rect before = Rect{-9, edge, -9, edge}.ScaledForDrawing(scale);
                const Rect after = Rect::At(edge + 1, edge + 1, width, width).ScaledForDrawing(scale);
                EXPECT_EQ(after.left, before.right + 1) << scale;
                EXPECT_EQ(after.top, before.bottom + 1) << scale;
                EXPECT_FALSE(after.IsEmpty()) << scale;
            }
}

TEST(RectTest, IsDrawnWhereItIsAtWholeScalesAndBelowOne) {
    for (const float scale : {0.25f, 0.3f, 0.5f, 0.75f, 1.f, 2.f, 3.f, 4.f})
        for (int edge = -3; edge < 9; ++edge)
            for (int width = 0; width < 9; ++width) {
                // Width 0 brings in empty rectangles, and edge and -edge bring in negative
                // positions.
                const Rect rect = Rect::At(edge, -edge, width, 9 - width);
                EXPECT_EQ(rect.ScaledForDrawing(scale), rect.Scaled(scale)) << scale;
            }
}

TEST(RectTest, IntersectionsAreNeverInvertedByMoreThanOne) {
    EXPECT_EQ((Rect{0, 9, 0, 9}).Intersected({5, 20, -3, 4}), (Rect{5, 9, 0, 4}));
    // The plain result would be left 50 and right 9; right is raised to 49, so the width is 0 and
    // not -40.
    EXPECT_EQ((Rect{0, 9, 0, 9}).Intersected({50, 60, 0, 4}), (Rect{50, 49, 0, 4}));
    EXPECT_FALSE((Rect{0, 9, 0, 9}).Intersects({10, 12, 0, 9}));
}

TEST(RectTest, KeepsItsTextForm) {
    const Rect wide{-5, 4, 0, 0};
    EXPECT_EQ(wide.ToString(), "[(-5,0)-(4,0) 10x1]");
    bool ok = false;
    EXPECT_EQ(Rect::FromString(wide.ToString(), &ok), wide);
    EXPECT_TRUE(ok);
    // The size must be there and fit the corners: 10 to 109 is 100 wide, not 99.
    for (const char* damaged : {"", "[(10,20)-(109,69) 99x50]", "[(1,2)-(3,4)]", "none"}) {
        ok = true;
        EXPECT_EQ(Rect::FromString(damaged, &ok), Rect()) << damaged;
        EXPECT_FALSE(ok) << damaged;
    }
    // Damaged settings may hold anything.
    const int least = std::numeric_limits<int>::min(), most = std::numeric_limits<int>::max();
    // Its width of 2 to the power of 32 doesn't fit an int, so neither writing nor checking the
    // size may rely on one.
    const Rect huge{least, most, 0, 0};
    EXPECT_EQ(Rect::FromString(huge.ToString()), huge);
}

} // namespace

} // namespace UI
