/*
 * Draws into small memory contexts and checks the pixels that come out. The fixture's SetSize
 * gives the context a size and a black ground, a test draws on it, and GetRow turns a row of the
 * pixel buffer into text. Drawing calls take points while GetRow counts pixels, so at scale 2
 * point 1 is in rows 2 and 3. Other tests look at buffers, clips, lent renderers and text
 * diagnostics directly.
 */
#include "Canvas/UI/Graphics/MemoryDrawContext.h"

#include "Canvas/UI/Graphics/AGGInlineRenderer.h"
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/RedrawDiagnostics.h"
#include "Canvas/UI/Text/Font.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <string>

namespace UI {

namespace {

constexpr std::uint32_t Black = 0xFF000000, White = 0xFFFFFFFF;

class MemoryDrawContextTest : public testing::Test {
protected:
    void SetSize(Size size, float scale = 1) {
        context.SetSize(size, scale);
        // The context keeps its pixels when the size stays the same, so this wipes what a test has
        // drawn before it asks for the same size again.
        context.DrawRect(Rect::At({}, size), ShapeStyle::Filled, Black, 255);
    }

    // A row as the brightness of its pixels from 0 to 9, dots for black.
    std::string GetRow(int y) const {
        const auto buffer = context.GetPixelBuffer();
        std::string row;
        for (int x = 0; x < buffer->GetWidth(); ++x) {
            // Looks at the lowest byte, which is enough for greys. 128 gives 128 * 9 / 255 = 4,
            // and up to 28 the level is 0, so very dark pixels look black too.
            const unsigned level = (buffer->GetRow(y)[x] & 0xFF) * 9 / 255;
            row += level ? static_cast<char>('0' + level) : '.';
        }
        return row;
    }

    MemoryDrawContext context{"Test"};
};

TEST_F(MemoryDrawContextTest, KeepsItsPixelsWhileSizeAndScaleStay) {
    EXPECT_EQ(context.GetScaleFactor(), 1);
    EXPECT_TRUE(context.GetClipRect().IsEmpty());
    context.DrawRect({0, 9, 0, 9}, ShapeStyle::Filled, White, 255); // nothing to draw on
    context.SetSize({100, 50}, 2);
    EXPECT_EQ(context.GetPixelBuffer()->GetSize(), (Size{200, 100}));
    EXPECT_EQ(context.GetPixelBuffer()->GetRow(99)[199], Black);
    EXPECT_EQ(context.GetClipRect(), (Rect{0, 99, 0, 49}));
    const auto pixels = context.GetPixelBuffer();
    context.SetSize({100, 50}, 2);
    EXPECT_EQ(context.GetPixelBuffer(), pixels);
    context.SetSize({200, 100}, 1);
    EXPECT_NE(context.GetPixelBuffer(), pixels);
    // Clips are cut to the picture. Here the bottom lies above the top and becomes 9, one less
    // than the top, which is how an empty rectangle looks.
    context.SetClipRect({-5, 500, 10, 5});
    EXPECT_EQ(context.GetClipRect(), (Rect{0, 199, 10, 9}));
    context.FlushRects({});
    context.SetClipRect({0, 9, 0, 9});
    EXPECT_TRUE(context.GetClipRect().IsEmpty()); // until the next SetSize
}

TEST_F(MemoryDrawContextTest, DrawsNothingWhereAPictureIsTooLargeForPixels) {
    // One row more than 2^25 pixels. The buffer stays empty, and the drawing calls below have
    // nothing to show but that they return.
    SetSize({8192, 4097});
    EXPECT_TRUE(context.GetPixelBuffer()->GetSize().IsEmpty());
    context.DrawRoundRect({0, 99, 0, 99}, 5, ShapeStyle::Filled, White, 255);
    const AGGInlineRenderer renderer(&context);
    renderer->FillRoundRect(5, 5, {0, 99, 0, 99}, White);
}

TEST_F(MemoryDrawContextTest, OutlinesAreAPointThick) {
    // A point is rounded to whole pixels: at 1.4 the five points are 7 pixels and the line is 1
    // thick, at 2 it is 2 thick and fills the second row as well.
    for (const auto& [scale, first, second, third] : {std::tuple{1.f, "99999", "9...9", "9...9"},
                                                      {1.4f, "9999999", "9.....9", "9.....9"},
                                                      {2.f, "9999999999", "9999999999", "99......99"}}) {
        SetSize({5, 5}, scale);
        context.DrawRect({0, 4, 0, 4}, ShapeStyle::Outline, White, 255);
        EXPECT_EQ(GetRow(0), first);
        EXPECT_EQ(GetRow(1), second);
        EXPECT_EQ(GetRow(2), third);
    }
}

TEST_F(MemoryDrawContextTest, RoundedOutlinesAreSharp) {
    for (const float scale : {1.f, 1.25f, 1.5f, 1.75f, 2.f, 2.5f, 3.f})
        for (int width = 9; width < 13; ++width) {
            SetSize({16, 16}, scale);
            // A whole number of pixels, such as round(1.875) = 2 at scale 1.25, which the call
            // gets in points. The right edge may fall between pixels, as at 11 * 1.25 = 13.75, and
            // still has to come out sharp.
            const float line = std::round(1.5f * scale);
            AGGInlineRenderer(&context)->StrokeRoundRect(2, 2, line / scale, 1, Rect::At(2, 2, width, 12),
                                                         White);
            // The middle row meets just the two sides, away from the corners.
            const std::string row = GetRow(static_cast<int>(8 * scale));
            EXPECT_EQ(row.find_first_not_of(".9"), std::string::npos) << row;
            EXPECT_EQ(std::ranges::count(row, '9'), 2 * line) << row;
        }
}

TEST_F(MemoryDrawContextTest, DottedLinesKeepTheirPhase) {
    SetSize({12, 12});
    // The dots start at 1 and lie on odd places; the clip's edge at 4 must not shift them.
    context.SetClipRect({4, 8, 0, 11});
    context.DrawDottedLine(false, 5, 1, 10, White, 255);
    EXPECT_EQ(GetRow(5), ".....9.9....");
    context.DrawDottedLine(true, 6, -1000000000, 1000000000, White, 128);
    EXPECT_EQ(GetRow(0), "......4.....");
    EXPECT_EQ(GetRow(1), "............");
}

TEST_F(MemoryDrawContextTest, PointsCoverWholePoints) {
    SetSize({3, 3}, 2);
    context.SetOrigin({1, 0});
    context.SetPixel({0, 0}, White, 255);
    context.SetPixel({-9, 0}, White, 255);
    EXPECT_EQ(GetRow(1), "..99..");
    EXPECT_EQ(GetRow(2), "......");
}

TEST_F(MemoryDrawContextTest, AntialiasedShapesCoverWhatTheySay) {
    SetSize({12, 6});
    context.DrawLine({2, 2}, {8, 2}, White, true, 255, 1); // from middle to middle
    EXPECT_EQ(GetRow(1), "............");
    EXPECT_EQ(GetRow(2), "..499999"
                         "4...");
    EXPECT_EQ(GetRow(3), "............");

    SetSize({12, 6});
    AGGInlineRenderer(&context)->StrokeRoundRect(0, 0, 1, 1, {0, 5, 0, 5}, White);
    EXPECT_EQ(GetRow(0), "999999......");
    EXPECT_EQ(GetRow(2), "9....9......");

    SetSize({12, 6});
    const std::array<float, 3> x{0, 12, 6}, y{0, 0, 6};
    AGGInlineRenderer renderer(&context);
    renderer->AddFilledPolygon(x, y);
    renderer->DrawPath(White);
    // Polygon corners are on pixel edges. Between y 2 and 3 the left side runs from x 2 to 3 and
    // the right one from 10 to 9, so pixels 2 and 9 are half covered.
    EXPECT_EQ(GetRow(2), "..49999994..");

    // These draw nothing at all, instead of going on without end.
    renderer->DrawDashedPolyline(1, {0, 0}, 1, x, y, White);
    renderer->AddFilledPolygon({}, {});
    renderer->DrawPath(White);
    context.SetClipRect({10, 9, 0, 5});
    renderer->FillCircle(5, 3, 5, White);
    // Still the tip of the triangle, half of pixels 5 and 6; anything more would come from the
    // calls since.
    EXPECT_EQ(GetRow(5), ".....44.....");
}

TEST_F(MemoryDrawContextTest, LendsOneRendererPerBuffer) {
    SetSize({12, 6});
    const auto helper = AGGInlineRenderer(&context).GetHelper();
    EXPECT_EQ(AGGInlineRenderer(&context).GetHelper(), helper);
    SetSize({6, 6});
    EXPECT_NE(AGGInlineRenderer(&context).GetHelper(), helper);
    EXPECT_EQ(AGGInlineRenderer(nullptr).GetHelper(), nullptr);

    AGGInlineRenderer retained(&context);
    retained.SetRetained(context);
    const std::array<float, 2> x{1, 2}, y{3, 4}, other{3, 5};
    // The first question makes the renderer remember the points, which is why the same one is
    // answered with yes the second time.
    EXPECT_FALSE(retained.IsCachedPolygon(x, y, 1));
    EXPECT_TRUE(retained.IsCachedPolygon(x, y, 1));
    EXPECT_FALSE(retained.IsCachedPolygon(x, other, 1));
    EXPECT_FALSE(retained.IsCachedPolygon(x, other, 2));
}

TEST_F(MemoryDrawContextTest, DrawsPicturesOfOtherScales) {
    const auto picture = DIBits::Create({2, 1}, White);
    picture->pixels[0] = 0xFF808080;
    SetSize({4, 2}, 2);
    // The rectangle is the part of the picture, the point its place. Each of its pixels takes one
    // point, which is two pixels here.
    context.DrawBitmap(*picture, {0, 1, 0, 0}, {1, 0}, 255);
    EXPECT_EQ(GetRow(1), "..4499..");
    EXPECT_EQ(GetRow(2), "........");
    // Asks for more than there is of the picture.
    context.DrawBitmap(*picture, {0, 100, 0, 100}, {0, 0}, 255);

    OffscreenMemoryDrawContext other("Other");
    other.SetSize({4, 2}, 2);
    other.DrawContextContent(context, {0, 1, 0, 1}, {1, 0}, true, 255);
    EXPECT_EQ(other.GetPixelBuffer()->GetRow(0)[2], context.GetPixelBuffer()->GetRow(0)[0]);

    picture->scale = 2; // the source is in its own pixels, whatever the context's scale
    SetSize({4, 2}, 3);
    context.DrawBitmap(*picture, {0, 1, 0, 0}, {1, 0}, 255);
    EXPECT_EQ(GetRow(1), "...444999...");
}

// Covers a square instead of writing.
class SquareFont final : public Font {
public:
    SquareFont() : Font(nullptr, {}, 1, 1, 2) {}

    Rect DrawString(Point point, const String&, std::uint32_t, std::uint8_t, Rect,
                    const std::shared_ptr<Native::DIBSection>&, const TextAlignment&) const override {
        return Rect::At(point, {2, 2});
    }
};

TEST_F(MemoryDrawContextTest, ReportsAndMarksTextsForDevelopers) {
    SetSize({8, 4}, 2);
    context.SetOrigin({1, 1});
    context.SetClipRect({0, 6, 0, 3});
    RedrawDiagnostics& diagnostics = RedrawDiagnostics::Get();
    unsigned length = 0;
    // The settings are shared by the process and hold a pointer to a local variable, so they are
    // put back right after the drawing.
    diagnostics = {3,
                   true,
                   {[](void* target, const char* text, unsigned bytes) {
                        EXPECT_EQ(text, nullptr);
                        *static_cast<unsigned*>(target) = bytes;
                    },
                    &length}};
    context.DrawString(SquareFont(), {2, 0}, "text", White, 255);
    diagnostics = {};
    EXPECT_EQ(length, 4u);
    const auto buffer = context.GetPixelBuffer();
    // Origin and place add up to point {3, 1}, which is pixel {6, 2}, and two points reach to
    // pixel {9, 5}; {10, 5} is the first one outside.
    EXPECT_GT(buffer->GetRow(2)[6], Black);
    EXPECT_GT(buffer->GetRow(5)[9], Black);
    EXPECT_EQ(buffer->GetRow(5)[10], Black);
    EXPECT_EQ(context.GetOrigin(), (Point{1, 1}));
    EXPECT_EQ(context.GetClipRect(), (Rect{0, 6, 0, 3}));
}

} // namespace

} // namespace UI
