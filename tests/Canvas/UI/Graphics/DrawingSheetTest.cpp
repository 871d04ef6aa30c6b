/*
 * Draws a sheet of sample cells in memory and compares the results pixel by pixel. Constructing a
 * Sheet does all the drawing: for each area to repaint it resets row, origin and clip and then
 * runs the same drawing methods in the same order. One test wants a sheet painted in overlapping
 * pieces to equal one painted at once; the other sets scale 1 against the averaged pixels of scale
 * 2. The drawing methods share the context's origin and clip, so each begins with NewRow, and the
 * one that narrows the clip runs last.
 */
#include "Canvas/UI/Graphics/AGGInlineRenderer.h"
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "support/PictureFile.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <cstdlib>
#include <vector>

namespace UI {

namespace {

constexpr std::uint32_t Ground = 0x1E2228, Blue = 0x4AA3FF, Orange = 0xFF9F43, White = 0xF2F5F8;

// A disc that fades out, as pictures with soft edges do.
std::shared_ptr<DIBits> MakeDisc(int size, float scale) {
    auto disc = DIBits::Create({size, size});
    disc->hasAlpha = true;
    disc->scale = scale;
    const float middle = (size - 1) / 2.f;
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            // Distances are in radii. Up to half a radius the disc is opaque, then alpha falls in
            // a straight line: at 0.75 it is 2 - 1.5 = 0.5, stored as 127, and the corners beyond
            // 1 are held at 0.
            const float distance = std::hypot(x - middle, y - middle) / middle;
            const float alpha = distance < 0.5f ? 1 : std::max(0.f, 2 - 2 * distance);
            // The colour darkens in four bands from top to bottom, by 3 * 0x200810 = 0x601830 in
            // the last. Each channel of Orange is large enough for that, so nothing is borrowed
            // from the next one.
            disc->GetRow(y)[x] =
                static_cast<std::uint32_t>(255 * alpha) << 24 | (Orange - 0x200810 * (y * 4 / size));
        }
    return disc;
}

constexpr Rect Whole{0, 499, 0, 349};

// Each row shows one kind of drawing, in cells of 50 points. What is repainted may come in several areas.
class Sheet {
public:
    explicit Sheet(float scale, const std::vector<Rect>& areas = {Whole}) {
        context.SetSize(Whole.GetSize(), scale);
        for (const Rect& painted : areas) {
            area = painted;
            // StartRow counts up before it uses the row, so the first one is 0. The origin still
            // stands at the last cell of the pass before and has to go back before the ground is
            // drawn.
            row = -1;
            context.SetOrigin({});
            context.SetClipRect(area);
            // Covers what earlier areas painted here; without it, translucent shapes would be
            // blended twice where areas overlap.
            context.DrawRect(Whole, ShapeStyle::Filled, Ground, 255);
            DrawRects();
            DrawRoundRects();
            DrawLines();
            DrawAntialiasedShapes();
            DrawPictures();
            DrawBuffers();
            DrawClipped();
        }
    }

    OffscreenMemoryDrawContext context{"Sheet"};

private:
    void StartRow() { context.SetOrigin({5, ++row * 50 + 5}); }

    // The origin moves on by a cell.
    Rect Next() {
        // The rectangle is the same for each cell, as drawing is relative to the origin. The first
        // call after NewRow stays where it is, and later ones step 50 points to the right.
        const Rect cell{0, 39, 0, 39};
        if (started)
            context.SetOrigin(context.GetOrigin() + Point{50, 0});
        started = true;
        return cell;
    }

    void DrawRects() {
        NewRow();
        for (const int opacity : {255, 128, 40})
            context.DrawRect(Next(), ShapeStyle::Filled, Blue, opacity);
        for (const int opacity : {255, 128, 40})
            context.DrawRect(Next(), ShapeStyle::Outline, White, opacity);
        for (const int inset : {0, 4, 8, 12})
            context.DrawRect(inset ? Rect{0, 39, 0, 39}.Inset(inset) : Next(), ShapeStyle::Outline, Orange,
                             255);
        Next();
        for (int x = 0; x < 40; x += 2)
            for (int y = 0; y < 40; y += 2)
                context.SetPixel({x, y}, White, static_cast<std::uint8_t>(x * 6));
    }

    void DrawRoundRects() {
        NewRow();
        for (const unsigned radius : {3u, 8u, 15u, 20u})
            context.DrawRoundRect(Next(), radius, ShapeStyle::Filled, Blue, 255);
        context.DrawRoundRect(Next(), 12, ShapeStyle::Filled, Blue, 128);
        for (const unsigned radius : {3u, 8u, 16u})
            context.DrawRoundRect(Next(), radius, ShapeStyle::Outline, White, 200);
        for (const unsigned thickness : {1u, 2u})
            context.DrawRoundRectFrame(Next(), 10 * thickness, thickness, Orange, thickness == 1 ? 255 : 128);
    }

    void DrawLines() {
        NewRow();
        for (const bool smooth : {false, true}) {
            Next();
            for (int i = 0; i < 40; i += 6)
                context.DrawLine({0, 0}, {39, i}, White, smooth, 255, 1);
        }
        for (const float width : {0.5f, 1.f, 2.f, 5.f}) {
            Next();
            context.DrawLine({4, 4}, {35, 35}, Blue, true, 255, width);
            context.DrawLine({35, 4}, {4, 35}, Orange, true, 128, width);
        }
        Next();
        for (int i = 0; i < 40; i += 5) {
            context.DrawDottedLine(true, i, 0, 39, White, 255);
            context.DrawDottedLine(false, i, 0, 39, Orange, 128);
        }
    }

    void DrawAntialiasedShapes() {
        NewRow();
        AGGInlineRenderer renderer(&context);
        for (const float radius : {3.f, 10.f, 20.f}) {
            Next();
            renderer->FillCircle(20, 20, radius, 0xFF000000 | Blue);
        }
        const std::array<float, 4> x{4, 36, 20, 8}, y{6, 12, 36, 30};
        for (const LineJoin join : {LineJoin::Miter, LineJoin::Round, LineJoin::Bevel}) {
            Next();
            // A path is gathered first and then painted by DrawPath in one colour, so the fill has
            // to be painted before the outline is added.
            renderer->AddFilledPolygon(x, y);
            renderer->DrawPath(0x80000000 | Blue);
            renderer->AddStrokedPolyline(4, 1, x, y, join, join == LineJoin::Bevel);
            renderer->DrawPath(0xFF000000 | White);
        }
        Next();
        renderer->DrawDashedPolyline(3, {6, 3, 0, true}, 1, x, y, 0xFF000000 | Orange);
        Next();
        renderer->StrokeRoundRect(12, 0, 2, 1, {0, 39, 0, 39}, 0xFF000000 | Orange);
        Next();
        renderer->FillRoundRect(0, 12, {0, 39, 0, 39}, 0xFF000000 | Orange);
    }

    void DrawPictures() {
        NewRow();
        const float scale = context.GetScaleFactor();
        const auto exact = MakeDisc(static_cast<int>(40 * scale), scale), coarse = MakeDisc(20, 0.5f);
        const Rect whole{0, 39, 0, 39};
        for (const int opacity : {255, 128}) {
            Next();
            context.DrawBitmap(*exact, whole, {0, 0}, opacity);
        }
        Next();
        // The rectangle picks the part of the picture and the point says where it goes, so this
        // half lands where the whole picture would show it.
        context.DrawBitmap(*exact, {20, 39, 0, 39}, {20, 0}, 255);
        // Scaled drawing takes its source in the picture's own pixels, 80 by 80 at scale 2, and
        // its target in points.
        const Rect source = Rect::At({}, exact->GetSize()), coarseSource = Rect::At({}, coarse->GetSize());
        for (const auto filter : {Blit::ScaleFilter::Box, Blit::ScaleFilter::Bilinear}) {
            Next();
            context.DrawBitmapScaledFiltered(*coarse, coarseSource, whole, 255, filter);
            Next();
            context.DrawBitmapScaledFiltered(*exact, source, {8, 31, 8, 31}, 255, filter);
        }
    }

    void DrawBuffers() {
        NewRow();
        OffscreenMemoryDrawContext picture("Picture");
        picture.SetSize({40, 40}, context.GetScaleFactor());
        picture.Clear();
        picture.DrawRoundRect({4, 35, 4, 35}, 10, ShapeStyle::Filled, Blue, 128);
        picture.DrawRect({10, 39, 10, 19}, ShapeStyle::Filled, Orange, 128);
        picture.DrawLine({2, 37}, {37, 2}, White, true, 255, 3);
        for (const int opacity : {255, 128}) {
            Next();
            context.DrawContextContent(picture, {0, 39, 0, 39}, {0, 0}, true, opacity);
        }
    }

    void DrawClipped() {
        NewRow();
        // The clip isn't relative to the origin, so it is moved there: row 6 starts at {5, 305},
        // which gives 15 to 94 across and 315 to 334 down. It also replaces the area's clip, so
        // without the intersection this row would paint outside the area. Where the two don't
        // meet, nothing is drawn.
        context.SetClipRect(Rect{10, 89, 10, 29}.Moved(context.GetOrigin()).Intersected(area));
        context.DrawRect(Next(), ShapeStyle::Filled, Blue, 128);
        context.DrawLine({0, 0}, {39, 39}, White, true, 255, 5);
        context.DrawRoundRect(Next(), 20, ShapeStyle::Filled, Orange, 255);
        context.DrawRect({0, 39, 0, 39}, ShapeStyle::Outline, White, 255);
    }

    void NewRow() {
        started = false;
        StartRow();
    }

    Rect area;
    int row = -1;
    bool started = false;
};

class DrawingSheetTest : public testing::TestWithParam<float> {};

// With WRITE_PICTURES set there is a picture to look at.
TEST_P(DrawingSheetTest, LooksTheSameHoweverItIsRepainted) {
    const auto whole = Sheet(GetParam()).context.CreateCompatibleBitmap();
    TestSupport::WritePicture("Sheet@" + std::to_string(static_cast<int>(GetParam())),
                              {whole->pixels.get(), whole->width, whole->height, whole->stride});
    // The first three cover the sheet without gaps, and the last lies across the seams between
    // them. The edges cut through cells, so shapes have to come out the same wherever the clip
    // begins.
    const std::vector<Rect> areas{
        {0, 233, 0, 349}, {234, 499, 0, 20}, {234, 499, 21, 349}, {7, 307, 17, 317}};
    const auto pieces = Sheet(GetParam(), areas).context.CreateCompatibleBitmap();
    for (int y = 0; y < whole->height; ++y)
        for (int x = 0; x < whole->width; ++x)
            ASSERT_EQ(pieces->GetRow(y)[x], whole->GetRow(y)[x]) << x << ' ' << y;
}

INSTANTIATE_TEST_SUITE_P(Scales, DrawingSheetTest, testing::Values(1.f, 2.f));

TEST(DrawingSheetTest, LooksTheSameAtEveryScale) {
    const auto plain = Sheet(1).context.CreateCompatibleBitmap(),
               fine = Sheet(2).context.CreateCompatibleBitmap();
    // Averages the two by two pixels of the fine sheet that cover one pixel of the plain one. If
    // these hold 90, 110, 100 and 120 in a channel and the plain pixel 100, that channel differs
    // by 5; the result is the mean of the three channels.
    const auto getDifference = [&](int x, int y) {
        double difference = 0;
        for (const int shift : {0, 8, 16}) {
            int sum = 0;
            for (int i = 0; i < 4; ++i)
                sum += fine->GetRow(2 * y + i / 2)[2 * x + i % 2] >> shift & 0xFF;
            difference += std::abs(sum / 4. - (plain->GetRow(y)[x] >> shift & 0xFF));
        }
        return difference / 3;
    };
    constexpr int cell = 50; // points
    int different = 0;
    for (int top = 0; top < plain->height; top += cell)
        for (int left = 0; left < plain->width; left += cell) {
            double sum = 0;
            for (int i = 0; i < cell * cell; ++i)
                sum += getDifference(left + i % cell, top + i / cell);
            different += sum / (cell * cell) > 3;
        }
    EXPECT_EQ(different, 7); // cells with lines, which are meant to be thicker at scale 1
}

} // namespace

} // namespace UI
