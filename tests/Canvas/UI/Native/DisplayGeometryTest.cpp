/*
 * Checks how FitRectToScreens moves and trims a window rectangle, given as left, right, top and
 * bottom with both ends included, to suit the displays of a fake window system.
 */
#include "Canvas/UI/Native/DisplayGeometry.h"

#include "Canvas/UI/FakeWindowSystem.h"

#include <gtest/gtest.h>

#include <limits>

namespace UI::Native {

namespace {

TEST(DisplayGeometryTest, FitsRectanglesToTheDisplayThatShowsMost) {
    FakeWindowSystem system;
    // Columns 1400 to 1499 have 40 on the first display and 60 on the second, which wins. The
    // widest case picks the second for its 1920 columns against 1440.
    system.displays = {{0, 1439, 22, 899}, {1440, 3359, 0, 1079}};

    const struct {
        Rect given, fitted;
    } cases[]{
        {{100, 199, 100, 199}, {100, 199, 100, 199}},
        {{1400, 1499, 100, 199}, {1440, 1539, 100, 199}}, // mostly on the second
        {{1390, 1489, 100, 199}, {1340, 1439, 100, 199}}, // half and half: the first
        {{-500, 1499, 0, 99}, {0, 1439, 22, 121}},        // too wide
        {{9000, 9099, 9000, 9099}, {1340, 1439, 800, 899}},
        {{5, 4, 0, 9}, {5, 4, 0, 9}},
        {{std::numeric_limits<int>::min(), std::numeric_limits<int>::max(), 0, 9}, {1440, 3359, 0, 9}},
    };

    for (const auto& [given, fitted] : cases)
        EXPECT_EQ(FitRectToScreens(given), fitted) << given.ToString().GetCString();
}

TEST(DisplayGeometryTest, LeavesRectanglesAloneWithoutDisplays) {
    EXPECT_EQ(FitRectToScreens({9000, 9099, 0, 9}), (Rect{9000, 9099, 0, 9}));
}

} // namespace

} // namespace UI::Native
