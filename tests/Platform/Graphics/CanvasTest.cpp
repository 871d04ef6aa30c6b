/*
 * Draws into small bitmaps in memory and checks single pixels, the box around what was drawn, and
 * font measurements. A sheet starts out all zero, so a word that isn't zero proves that something
 * was drawn there. Images are made in code, while fonts come from the resources folder or the
 * system, so the results for text depend on those files.
 */
#include "Platform/Graphics/Canvas.h"

#include "Platform/Graphics/SystemFonts.h"
#include "support/ProjectFolder.h"

#include <gmock/gmock.h>

#include <cmath>
#include <limits>
#include <vector>

using namespace Platform::Graphics;
using testing::Each;

namespace {

constexpr int Side = 32;
constexpr Color White = 0xFFFFFFFF;

// The words must be declared before the canvas, as the canvas is built from their address.
struct Sheet {
    std::vector<std::uint32_t> words = std::vector<std::uint32_t>(Side * Side);
    Canvas canvas{{words.data(), Side, Side, Side}};

    std::uint32_t At(int x, int y) const { return words[std::size_t(y) * Side + x]; }

    // Encloses all that isn't transparent.
    PixelRect GetInk() const {
        // The box starts inside out, so the first drawn pixel sets all four sides. Right and
        // bottom lie one past the last pixel, and a blank sheet gives {32, 32, 0, 0}.
        PixelRect ink{Side, Side, 0, 0};
        for (int y = 0; y < Side; ++y)
            for (int x = 0; x < Side; ++x)
                if (At(x, y))
                    ink = {std::min(ink.left, x), std::min(ink.top, y), std::max(ink.right, x + 1),
                           std::max(ink.bottom, y + 1)};
        return ink;
    }
};

ImagePointer MakeStripes() { // red, green, blue columns, two pixels wide
    std::vector<std::uint32_t> words(6 * 6);
    // Column pairs 0, 1 and 2 shift the red byte by 0, 8 and 16 bits, which yields red, green and
    // blue. The shift binds tighter than the OR, so the alpha stays 0xFF.
    for (std::size_t i = 0; i < words.size(); ++i)
        words[i] = 0xFF000000 | 0xFF0000 >> (i % 6 / 2 * 8);
    return Image::Copy({words.data(), 6, 6, 6});
}

Font MakeRoboto(float size) {
    return {Typeface::FromFile(TestSupport::GetResourcesFolder() + "/UI/fonts/Roboto-Regular.ttf"), size};
}

} // namespace

TEST(Canvas, DrawsNothingOutsideItsClip) {
    // Each shape covers far more than the clip, so the ink shows the clip's exact edges.
    const auto drawAll = [](Canvas& canvas) {
        const Rect all{-10, -10, 50, 50};
        canvas.DrawRect(all, {.color = White});
        canvas.DrawOval(all, {.color = White, .antiAlias = true});
        canvas.DrawLine({-5, 16}, {60, 17}, {.color = White, .strokeWidth = 60});
        canvas.DrawImage(MakeStripes(), {0, 0, 6, 6}, all);
        canvas.DrawText("WWWWWW", {-3, 24}, MakeRoboto(30), {.color = White});
        canvas.Clear(White);
    };
    Sheet upright;
    upright.canvas.Scale(2, 2);
    upright.canvas.ClipRect({2, 3, 10, 12});
    drawAll(upright.canvas);
    // The clip was given after scaling by 2, so 2, 3, 10, 12 become pixels 4, 6, 20, 24.
    EXPECT_EQ(upright.GetInk(), (PixelRect{4, 6, 20, 24}));

    Sheet turned;
    turned.canvas.Rotate(45, {16, 16});
    turned.canvas.ClipRect({10, 10, 22, 22});
    drawAll(turned.canvas);
    // The turned clip is a diamond that reaches about 8.5 pixels from (16, 16) along the axes. (8,
    // 8) lies inside its bounding box but outside the diamond, while (16, 9) is just within its
    // upper corner.
    EXPECT_EQ(turned.At(8, 8), 0U);
    EXPECT_EQ(turned.At(16, 9), White);

    turned.canvas.Save();
    // An empty clip lets nothing through, not even Clear, so the white pixel must survive the
    // green.
    turned.canvas.ClipRect({0, 0, 0, 0});
    turned.canvas.Clear(0xFF00FF00);
    turned.canvas.Restore();
    EXPECT_EQ(turned.At(16, 9), White);
}

TEST(Canvas, LeavesOutWhatIsNotFinite) {
    constexpr float nan = std::numeric_limits<float>::quiet_NaN(),
                    endless = std::numeric_limits<float>::infinity();
    Sheet sheet;
    const Paint stroke{.color = White, .style = Paint::Style::Stroke, .antiAlias = true, .strokeWidth = 3};
    sheet.canvas.DrawLine({nan, 3}, {20, 20}, stroke);
    sheet.canvas.DrawRect({0, 0, endless, 9}, {.color = White});
    sheet.canvas.Save();
    // Scaling by 0 squeezes the oval to no width, and such a transform can't be inverted.
    sheet.canvas.Scale(0, 1);
    sheet.canvas.DrawOval({0, 0, 20, 20}, stroke);
    sheet.canvas.Restore();
    EXPECT_THAT(sheet.words, Each(0U));

    // Lines far away don't wrap around, and drawing goes on.
    Path path;
    path.MoveTo({4, 4});
    path.LineTo({nan, 0});
    path.LineTo({1e9F, 4});
    sheet.canvas.DrawPath(path, stroke);
    // A stroke of width 3 around y = 4 covers 2.5 to 5.5, so row 2 is the first one touched. The
    // point with NaN must not keep the line to x = 1e9 from being drawn.
    EXPECT_EQ(sheet.GetInk().top, 2);
    EXPECT_EQ(sheet.At(31, 4), White);
    EXPECT_EQ(sheet.At(2, 4), 0U);
}

TEST(Canvas, ShowsOnlyTheAskedPartOfAPicture) {
    Sheet sheet;
    // Only the green columns are asked for. Enlarged to the whole sheet, they must not mix with
    // the red and blue ones next to them.
    sheet.canvas.DrawImage(MakeStripes(), {2, 0, 4, 6}, {0, 0, Side, Side});
    EXPECT_THAT(sheet.words, Each(0xFF00FF00));

    // Borders keep their size; in too small a target they shrink alike.
    sheet.canvas.DrawNinePatch(MakeStripes(), {2, 2, 4, 4}, {0, 0, Side, 8});
    EXPECT_EQ(sheet.At(1, 4), 0xFFFF0000);
    EXPECT_EQ(sheet.At(2, 4), 0xFF00FF00);
    EXPECT_EQ(sheet.At(29, 4), 0xFF00FF00);
    EXPECT_EQ(sheet.At(30, 4), 0xFF0000FF);
    // Two pixels can't hold borders of 2 + 2, so each shrinks to one and no green is left.
    sheet.canvas.DrawNinePatch(MakeStripes(), {2, 2, 4, 4}, {0, 10, 2, 20});
    EXPECT_EQ(sheet.At(0, 12), 0xFFFF0000);
    EXPECT_EQ(sheet.At(1, 12), 0xFF0000FF);

    // Placed between pixels, the parts still meet.
    Sheet line;
    const std::uint32_t upperHalf[] = {White, White, White, 0, 0, 0};
    // The white half covers 4.4 to 5.4. The centre of row 4 is inside it and that of row 5 isn't,
    // so one full row is white, without a seam where the three columns meet.
    line.canvas.DrawNinePatch(Image::Copy({upperHalf, 3, 2, 3}), {1, 0, 2, 2}, {0, 4.4F, Side, 6.4F});
    EXPECT_EQ(line.GetInk(), (PixelRect{0, 4, Side, 5}));
    EXPECT_EQ(line.At(16, 4), White);

    // A mask clears what is under its transparent parts, and nothing beside it.
    const std::uint32_t mask[] = {White, 0};
    // DestinationIn keeps what is already there in proportion to the alpha of the image. Column 12
    // lies beyond the two pixels of the mask and must stay as it was.
    sheet.canvas.DrawImage(Image::Copy({mask, 2, 1, 2}), {10, 10}, {.blend = Paint::Blend::DestinationIn});
    EXPECT_EQ(sheet.At(10, 10), 0xFF00FF00);
    EXPECT_EQ(sheet.At(11, 10), 0U);
    EXPECT_EQ(sheet.At(12, 10), 0xFF00FF00);
}

TEST(Image, RefusesWhatIsNoPicture) {
    const std::uint8_t damaged[] = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n', 0, 0, 0,
                                    13,   'I', 'H', 'D', 'R',  0,    0,    1,    0, 0, 0,
                                    1,    0,   8,   6,   0,    0,    0,    1,    2, 3, 4};
    EXPECT_EQ(Image::Decode({}), nullptr);
    EXPECT_EQ(Image::Decode(damaged), nullptr);
    // With decoding put off, the header is enough to make an image of known size. The failure then
    // shows as transparent pixels instead of a null pointer.
    const ImagePointer later = Image::Decode(damaged, Image::Decoding::WhenDrawn);
    ASSERT_NE(later, nullptr);
    EXPECT_EQ(later->GetWidth(), 256);
    EXPECT_EQ(later->GetPixels().GetRow(255)[255], 0U);
    EXPECT_EQ(later->MakeSubset({5000, 0, 5010, 10}), nullptr);
}

TEST(Font, MeasuresInTheFontsOwnUnits) {
    const Font font = MakeRoboto(12);
    const auto metrics = font.GetMetrics();
    // Y grows downwards from the baseline, so distances above it are negative.
    EXPECT_NEAR(metrics.ascent, -11.133, 0.001);
    EXPECT_NEAR(metrics.descent, 2.930, 0.001);
    EXPECT_NEAR(font.GetBounds().top, -12.674, 0.001);
    EXPECT_NEAR(font.GetBounds().bottom, 3.252, 0.001);
    // Holds only if the pair "VA" in the middle adds no kerning.
    EXPECT_FLOAT_EQ(font.MeasureText("AVAV"), 2 * font.MeasureText("AV"));
    // Widths must grow in step with the size, so they can't be rounded to whole pixels.
    EXPECT_FLOAT_EQ(Font(font.typeface, 24).MeasureText("Mix"), 2 * font.MeasureText("Mix"));
    EXPECT_TRUE(font.typeface->HasAllCharacters("Größe"));
    EXPECT_FALSE(font.typeface->HasAllCharacters("Size 한"));
    EXPECT_EQ(Typeface::FromData({}), nullptr);

    // The text is drawn where its bounds say.
    Sheet sheet;
    sheet.canvas.DrawText("g", {31, 20}, MakeRoboto(24), {.color = White}, Canvas::Align::Right);
    const Rect bounds = MakeRoboto(24).GetTextBounds("g");
    const PixelRect ink = sheet.GetInk();
    // With right alignment the text ends at x = 31, so the pen starts one text width before it.
    // Bounds count from the pen, and a tolerance of 1 allows for partly covered pixels.
    const float pen = 31 - MakeRoboto(24).MeasureText("g");
    EXPECT_NEAR(static_cast<float>(ink.left), pen + bounds.left, 1);
    EXPECT_NEAR(static_cast<float>(ink.right), pen + bounds.right, 1);
    EXPECT_NEAR(static_cast<float>(ink.top), 20 + bounds.top, 1);
    EXPECT_NEAR(static_cast<float>(ink.bottom), 20 + bounds.bottom, 1);
}

TEST(SystemFonts, FindsFamiliesAndTheirStandIns) {
    // Passes only where the system offers Liberation Sans for Arial.
    const auto arial = SystemFonts::FindFamily({"Arial", 700, true});
    ASSERT_TRUE(arial);
    EXPECT_EQ(arial->postScriptName, "LiberationSans-BoldItalic");
    EXPECT_EQ(SystemFonts::FindByPostScriptName("LiberationSans-BoldItalic")->file, arial->file);
    EXPECT_FALSE(SystemFonts::FindFamily({"No family of this name"}));
    // Unlike FindFamily, the nearest search answers even for an unknown name.
    EXPECT_TRUE(SystemFonts::FindNearest({"No family of this name"}));
    EXPECT_TRUE(Typeface::FromCharacters("한국어", "Arial Unicode MS")->HasAllCharacters("한국어"));
}
