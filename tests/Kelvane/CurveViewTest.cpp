/*
 * Checks how a curve view thins its points and fills the area between curve and line, and how a
 * selection overlay draws its rectangle. Most checks set properties and points, render the view
 * and read single pixels. As y grows downwards, above the line means a smaller y.
 */
#include "Kelvane/CurveView.h"

#include "Kelvane/SelectionOverlay.h"
#include "Kelvane/ViewPicture.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Kelvane {

namespace {

using Points = std::vector<Point>;

TEST(CurveView, KeepsOnlyPointsWhereTheCurveBends) {
    const struct {
        // In the first case (2, 1) is only about 0.07 off the line from (0, 0) to (3, 1.4), so it
        // is dropped as well. Of two points with the same x the later one stays, a straight run
        // keeps its ends, and a single point makes no curve.
        Points given, kept;
    } cases[] = {{{{0, 0}, {1, 0.5f}, {2, 1}, {3, 1.4f}, {4, 5}}, {{0, 0}, {3, 1.4f}, {4, 5}}},
                 {{{0, 0}, {0, 5}, {1, 1}}, {{0, 5}, {1, 1}}},
                 {{{0, 0}, {5, 5}, {9, 9}}, {{0, 0}, {9, 9}}},
                 {{{3, 3}}, {}}};

    const auto view = MakeView<CurveView>(Rect{0, 0, 100, 50});
    for (const auto& test : cases) {
        view->SetPoints(test.given);
        EXPECT_EQ(view->GetPoints(), test.kept);
    }
}

// Red above the line, nothing elsewhere; the curve begins and ends below it.
TEST(CurveView, FillsWhatLiesBetweenTheCrossings) {
    const auto view = MakeView<CurveView>(Rect{0, 0, 100, 50});
    SetProperty<CurveViewProperties::DrawCurve>(*view, false);
    SetProperty<CurveViewProperties::FillCurve>(*view, true);
    SetProperty<CurveViewProperties::FillLineHeight>(*view, 25);
    SetProperty<CurveViewProperties::FillColor>(*view, {1, 0, 0, 1});
    SetProperty<CurveViewProperties::FillDirection>(*view, CurveViewFillDirection::Above);
    // The sides fall and rise by one point per point, so the curve crosses the line at x = 20 and
    // x = 80.
    view->SetPoints({{0, 45}, {40, 5}, {60, 5}, {100, 45}});
    const ViewPicture above(*view);
    // The slope from the crossing at 20 to the first point above is a part of the area.
    EXPECT_EQ(above.At(30, 22), 0xFF0000u);
    EXPECT_EQ(above.At(50, 10), 0xFF0000u);
    // The curve is at y = 15 here, so this pixel lies beyond the filled area.
    EXPECT_EQ(above.At(30, 10), 0u);
    EXPECT_EQ(above.At(50, 30), 0u);
    // Here the curve is at y = 40 and the area lies below the line, which this direction leaves
    // out.
    EXPECT_EQ(above.At(5, 30), 0u);

    SetProperty<CurveViewProperties::FillDirection>(*view, CurveViewFillDirection::Both);
    const ViewPicture both(*view);
    // The same kind of area is filled now, while x = 50 stays empty below the line because the
    // curve is above it there.
    EXPECT_EQ(both.At(2, 30), 0xFF0000u);
    EXPECT_EQ(both.At(97, 30), 0xFF0000u);
    EXPECT_EQ(both.At(50, 30), 0u);
}

TEST(CurveView, ItsGradientsBeginAtTheLine) {
    const auto sheet = MakeView<View>(Rect{0, 0, 640, 120});
    sheet->SetFlexEnabled(false);
    Points points;
    // The sine swings 45 points to either side of the line at y = 60.
    for (int x = 0; x < 200; ++x)
        points.push_back({static_cast<float>(x), 60 - 45 * static_cast<float>(std::sin(x * 0.04))});
    float left = 5;
    for (const auto mode :
         {CurveViewGradientMode::Off, CurveViewGradientMode::Mask, CurveViewGradientMode::Proportional}) {
        const auto view = MakeView<CurveView>(Rect{left, 0, 200, 120});
        // 200 points of width and a gap of 15, so the views begin at 5, 220 and 435.
        left += 215;
        SetProperty<CurveViewProperties::AntiAlias>(*view, true);
        SetProperty<CurveViewProperties::FillCurve>(*view, true);
        SetProperty<CurveViewProperties::FillLineHeight>(*view, 60);
        SetProperty<CurveViewProperties::GradientMode>(*view, mode);
        SetProperty<CurveViewProperties::FillColor>(*view, {1, 0.3f, 0.3f, 0.1f});
        SetProperty<CurveViewProperties::GradientColor>(*view, {0, 0.6f, 0.8f, 0.9f});
        if (mode == CurveViewGradientMode::Mask)
            SetProperty<CurveViewProperties::DashIntervals>(*view, std::vector<float>{4, 2});
        view->SetPoints(points);
        sheet->AddChild(view);
    }
    const ViewPicture picture(*sheet, 2);
    picture.Write("curves");
    // The gradient colour has far more blue than the fill colour, so blue shows how strong the
    // gradient is.
    const auto getBlue = [&](int x, int y) { return picture.At(x, y) & 0xFF; };
    // All three columns are 39 points into their view, where the curve peaks at y = 15. y = 20 is
    // close to the curve and y = 55 close to the line.
    EXPECT_EQ(getBlue(44, 20), getBlue(44, 55));
    EXPECT_GT(getBlue(259, 20), getBlue(259, 55) + 50);
    EXPECT_GT(getBlue(474, 20), getBlue(259, 20) + 50);
}

TEST(SelectionOverlay, ShowsTheRectangleWhicheverWayItIsDrawn) {
    const auto overlay = MakeView<SelectionOverlay>(Rect{0, 0, 50, 50});
    // Negative sizes reach back from the corner: x from 20 to 40 and y from 10 to 40.
    overlay->SetSelection(Rect{40, 40, -20, -30});
    const ViewPicture shown(*overlay, 2);
    EXPECT_GT(shown.At(30, 20), 0u);
    EXPECT_EQ(shown.At(10, 20), 0u);
    overlay->SetSelection({});
    EXPECT_EQ(ViewPicture(*overlay).At(30, 20), 0u);
}

} // namespace

} // namespace Kelvane
