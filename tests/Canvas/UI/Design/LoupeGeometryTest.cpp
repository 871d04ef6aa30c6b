/*
 * Checks by plain numbers which pixels of a frame a loupe shows, where it puts them and which of
 * them it measures. Update comes first, with the size of the loupe, that of the frame, the zoom
 * and the mouse; PickAt, MeasureTo and EndMeasuring then work on the area it has set. An empty
 * last argument means a frozen loupe that keeps its place, whereas Point() is a mouse at the
 * origin.
 */
#include "Canvas/UI/Design/LoupeGeometry.h"

#include <gtest/gtest.h>

namespace UI {

namespace {

constexpr Size loupe{400, 500}, large{1000, 700};

class LoupeGeometryTest : public testing::Test {
protected:
    // The centre of the pixel in the loupe.
    Point FindInView(Point pixel) const {
        const int zoom = geometry.GetZoom();
        // Cells count from the corner of the source area. At zoom 8, pixel {490, 290} of an area
        // at {476, 284} is cell {14, 6}, and its centre in a view at {4, 3} is {120, 55}.
        const Point cell = pixel - geometry.GetSourceArea().GetPosition();
        return geometry.GetViewRect().GetPosition() +
               Point{cell.m_x * zoom + zoom / 2, cell.m_y * zoom + zoom / 2};
    }

    LoupeGeometry geometry;
};

} // namespace

TEST_F(LoupeGeometryTest, ShowsWhatLiesAroundTheMouse) {
    ASSERT_TRUE(geometry.Update(loupe, large, 8, Point{500, 300}));
    // The edges are left, right, top and bottom, and inclusive: 49 cells of 8 fill 4 to 395, and
    // 33 fill 3 to 266.
    EXPECT_EQ(geometry.GetViewRect(), (Rect{4, 395, 3, 266}));
    EXPECT_EQ(geometry.GetSourceArea(), Rect::At(476, 284, 49, 33));
    EXPECT_EQ(geometry.GetMeasured(), Rect::At(500, 300, 1, 1));
    EXPECT_EQ(geometry.GetOutline(), Rect::At(4 + 24 * 8, 3 + 16 * 8, 8, 8));
}

TEST_F(LoupeGeometryTest, StaysWithinTheFrame) {
    // The mouse is first brought to the nearest pixel, {0, 699}, and the area is then pushed back
    // inside the frame.
    ASSERT_TRUE(geometry.Update(loupe, large, 8, Point{-5, 2000}));
    EXPECT_EQ(geometry.GetSourceArea().GetPosition(), (Point{0, 700 - 33}));
    EXPECT_EQ(geometry.GetMeasured(), Rect::At(0, 699, 1, 1));
    ASSERT_TRUE(geometry.Update(loupe, {10, 20}, 8, Point{9, 0}));
    EXPECT_EQ(geometry.GetSourceArea(), Rect::At(0, 0, 10, 20));
    EXPECT_EQ(geometry.GetViewRect().GetSize(), (Size{80, 160}));
}

TEST_F(LoupeGeometryTest, NeedsRoomForOnePixel) {
    // At zoom 8 a single pixel needs 16 by 242, so 8 of the width and 234 of the height are not
    // available for pixels.
    EXPECT_FALSE(geometry.Update({15, 500}, large, 8, Point()));
    EXPECT_FALSE(geometry.Update({400, 241}, large, 8, Point()));
    EXPECT_TRUE(geometry.Update({16, 242}, large, 8, Point()));
    EXPECT_FALSE(geometry.Update(loupe, {}, 8, Point()));
}

TEST_F(LoupeGeometryTest, MeasuresWhileFrozen) {
    geometry.Update(loupe, large, 8, Point{500, 300});
    geometry.PickAt(FindInView({490, 290}));
    EXPECT_EQ(geometry.GetMeasured(), Rect::At(490, 290, 1, 1));
    geometry.MeasureTo(FindInView({486, 292}));
    // Both ends count: 486 to 490 makes 5 columns and 290 to 292 makes 3 rows, also when dragging
    // to the left.
    EXPECT_EQ(geometry.GetMeasured(), Rect::At(486, 290, 5, 3));
    geometry.MeasureTo({-100, -100});
    EXPECT_EQ(geometry.GetMeasured().GetPosition(), geometry.GetSourceArea().GetPosition());
    geometry.EndMeasuring();
    EXPECT_EQ(geometry.GetMeasured(), Rect::At(490, 290, 1, 1));
}

TEST_F(LoupeGeometryTest, MagnifiesWhatIsMeasured) {
    geometry.Update(loupe, large, 8, Point{500, 300});
    const Rect before = geometry.GetSourceArea();
    geometry.PickAt(FindInView({478, 300}));
    ASSERT_TRUE(geometry.Update(loupe, large, 16, {}));
    // Centring on pixel 478 would move the left edge; while frozen it stays, as the pixel is still
    // in view.
    EXPECT_EQ(geometry.GetSourceArea().left, before.left);
    EXPECT_TRUE(geometry.GetSourceArea().Contains(Point{478, 300}));
    EXPECT_EQ(geometry.GetMeasured(), Rect::At(478, 300, 1, 1));
}

TEST_F(LoupeGeometryTest, FollowsAFrameThatShrinksWhileFrozen) {
    geometry.Update(loupe, large, 8, Point{900, 600});
    ASSERT_TRUE(geometry.Update(loupe, {100, 80}, 8, {}));
    // The area keeps its 49 by 33 pixels and moves back to the new edges: 100 - 49 = 51 and 80 -
    // 33 = 47.
    EXPECT_EQ(geometry.GetSourceArea(), Rect::At(51, 47, 49, 33));
    EXPECT_TRUE(geometry.GetSourceArea().Contains(geometry.GetMeasured().GetPosition()));
}

} // namespace UI
