/*
 * Checks how a grid maps data coordinates to points of its view, and that a shown grid redraws its
 * lines when their values change. The first test needs no window; the second reads pixels from the
 * window's picture.
 */
#include "Kelvane/Grid.h"

#include "Kelvane/ShownWindow.h"

namespace Kelvane {

namespace {

using namespace GridProperties;
using Direction = DirectionalFloatInterval::Direction;

TEST(GridTest, PlacesValuesBetweenItsMargins) {
    const auto grid = MakeView<Grid>(Rect{0, 0, 200, 100});
    EXPECT_EQ(grid->MapToView({500, 1000}), (Point{100, 0}));
    // They leave x from 30 to 160 and y from 10 to 80. With x descending, its 0 lies at the right,
    // 160, while y's 0 lies at the bottom, 80.
    SetProperty<Margins>(*grid, std::array<float, 4>{10, 20, 30, 40}); // top, bottom, left, right
    SetProperty<XAxisScaleRange>(*grid, {Direction::Descending, 0, 1000});
    EXPECT_EQ(grid->MapToView({0, 0}), (Point{160, 80}));
    EXPECT_EQ(grid->MapToView({1000, 1000}), (Point{30, 10}));
    SetProperty<YAxisScaleRange>(*grid, {Direction::Descending, 0, 1000});
    EXPECT_EQ(grid->MapToView({0, 0}), (Point{160, 10}));
    SetProperty<Margins>(*grid, 0.f);
    EXPECT_EQ(grid->MapToView({0, 0}), (Point{200, 0}));
}

using ShownGridTest = ShownWindow;

TEST_F(ShownGridTest, DrawsItsLinesAnewWhenTheyChange) {
    const auto grid = MakeView<Grid>();
    window->SetContentView(grid);
    SetProperty<VerticalLineColor>(*grid, {1, 0, 0, 1});
    SetProperty<VerticalLineWidth>(*grid, 4);
    // Vertical lines span just this part of the y axis, so the pixel at y 200 is red and the one
    // at y 100 isn't.
    SetProperty<YAxisBounds>(*grid, DirectionalFloatInterval{Direction::Ascending, 0, 500});
    SetProperty<XAxisValues>(*grid, {250});
    // The picture is fetched anew at each call, so it shows the latest properties. The mask drops
    // alpha.
    const auto getLine = [&](int x, int y) { return editor.GetPicture().GetPixel(x, y) & 0xFFFFFF; };
    EXPECT_EQ(getLine(100, 200), 0xFF0000u);
    EXPECT_EQ(getLine(100, 100), 0u); // above its bounds
    SetProperty<XAxisValues>(*grid, {500});
    EXPECT_EQ(getLine(100, 200), 0u);
    EXPECT_EQ(getLine(200, 200), 0xFF0000u);
}

} // namespace

} // namespace Kelvane
