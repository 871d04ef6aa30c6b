/*
 * Draws through Fennick::DrawContext into memory and reads the pixels back. Sheet supplies a
 * surface with a scale, a clip rectangle and an origin of 10 points, and DrawAll puts shapes,
 * pictures and text on it in points. A point p of the drawing is thus found at pixel (p + 10) *
 * scale. Colours are compared exactly, so a blended edge or a shift by one pixel fails.
 */
#include "Fennick/DrawContext.h"

#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "support/PictureFile.h"

#include <gmock/gmock.h>

#include <cmath>

using Kelvane::Image;
using testing::Each;

namespace {

using Graphics = Platform::Graphics::Canvas;

constexpr UI::Size Extent{300, 160};

// A frame around a lighter field, in pixels of that scale.
std::vector<std::uint8_t> MakePicture(int scale) {
    const int side = 20 * scale;
    const float edge = 4.0F * static_cast<float>(scale);
    std::vector<std::uint32_t> words(std::size_t(side) * side);
    Graphics canvas({words.data(), side, side, side});
    canvas.DrawRect({0, 0, float(side), float(side)}, {.color = 0xFF1BAED8});
    canvas.DrawRect({edge, edge, float(side) - edge, float(side) - edge}, {.color = 0xFF8FA0B0});
    std::vector<std::uint8_t> bytes;
    // The surface uses the words in place, so they have to outlive it. Its stride counts bytes,
    // while the canvas above counts words.
    cairo_surface_t* surface = cairo_image_surface_create_for_data(
        reinterpret_cast<unsigned char*>(words.data()), CAIRO_FORMAT_ARGB32, side, side, side * 4);
    // Cairo hands over the file in pieces, so each call appends. The lambda captures nothing
    // because cairo takes a plain function pointer; the vector comes in as the first argument.
    const auto write = [](void* target, const unsigned char* data, unsigned length) {
        auto& all = *static_cast<std::vector<std::uint8_t>*>(target);
        all.insert(all.end(), data, data + length);
        return CAIRO_STATUS_SUCCESS;
    };
    cairo_surface_write_to_png_stream(surface, write, &bytes);
    cairo_surface_destroy(surface);
    return bytes;
}

Image LoadPicture() {
    // Static because the loader hands out spans, which don't own the bytes they show.
    static const auto plain = MakePicture(1), fine = MakePicture(2);
    return Image::Load("test/frame.png", Kelvane::ImageLoadMode::Immediate,
                       [](const std::string& path) {
                           // Any other name, such as that of a finer version, gets the picture
                           // with twice the pixels.
                           return std::span<const std::uint8_t>(path == "test/frame.png" ? plain : fine);
                       })
        .GetValue();
}

struct Sheet {
    explicit Sheet(float scale) : classic("Test") {
        classic.SetSize(Extent, scale);
        // The order is left, right, top, bottom, and the last pixel is included: 299 and 159 are
        // the ends of 300 by 160.
        classic.SetClipRect({10, 299, 10, 159});
        classic.SetOrigin({10, 10});
    }

    // Takes pixels from the corner of the surface, not points from the origin.
    std::uint32_t At(int x, int y) const { return classic.GetPixelBuffer()->GetRow(y)[x]; }

    UI::MemoryDrawContext classic;
};

void DrawAll(Kelvane::DrawContext& context) {
    context.antiAlias = true;
    context.fillColor = Kelvane::Color::FromRGB(0x1BAED8);
    context.FillRect({0, 0, 40, 30});
    context.FillRoundedRect({50, 0, 40, 30}, 8.0F);
    // The radii go round the rectangle from the top left, so square and round corners alternate.
    context.FillRoundedRect({100, 0, 40, 30}, std::array{0.0F, 15.0F, 0.0F, 15.0F});
    context.FillOval({150, 0, 40, 30});
    context.FillRectWithGradient({{1, 0, 0, 1}, {1, 1, 0, 1}}, {200, 0, 40, 30}, {200, 0}, {240, 0});
    context.strokeWidth = 2;
    context.StrokeRect({0, 40, 40, 30});
    context.StrokeRoundedRect({50, 40, 40, 30}, 8.0F);
    context.StrokeOval({100, 40, 40, 30});
    context.DrawLines({{{150, 40}, {190, 70}}, {{150, 70}, {190, 40}}});
    context.strokeWidth = 6;
    context.DrawPoint({210, 55});

    Image image = LoadPicture();
    context.DrawImage(image, Kelvane::Point{0, 80});
    context.DrawImage(image, {0, 0, 10, 10}, Kelvane::Point{30, 80});
    // The tint stays on this image, so the stretched picture below has it too. The dimmed one is
    // loaded anew and hasn't.
    image.SetTint(Kelvane::Color{1, 0.5F, 0.5F, 1});
    context.DrawImage(image, Kelvane::Point{60, 80});
    image.SetStretchInsets(Image::Insets{4, 4, 4, 4});
    // Insets of 4 leave a middle of 12 by 12, which is stretched to 92 by 22 while the corners
    // keep their size.
    context.DrawImage(image, {0, 0, 20, 20}, {90, 80, 100, 30});
    context.DrawText(Kelvane::Typeface(), "Room Size 한국어", {0, 130});
    context.opacity = 0.5F;
    context.DrawImage(LoadPicture(), Kelvane::Point{200, 80});
    context.DrawText(Kelvane::SingleFamilyFont{18}, "Half", {240, 130},
                     Kelvane::DrawContext::TextAlign::Right);
}

} // namespace

TEST(DrawContextTest, DrawsInPointsOfTheWindow) {
    for (const int scale : {1, 2}) {
        Sheet sheet(static_cast<float>(scale));
        Fennick::DrawContext context(sheet.classic);
        DrawAll(context);
        const auto& buffer = *sheet.classic.GetPixelBuffer();
        TestSupport::WritePicture(
            "toolkit-" + std::to_string(scale),
            {buffer.GetPixels(), buffer.GetWidth(), buffer.GetHeight(), buffer.GetStride()});
        EXPECT_EQ(sheet.At(10 * scale, 10 * scale), 0xFF1BAED8);
        EXPECT_EQ(sheet.At(10 * scale - 1, 10 * scale), 0xFF000000);
        // The rectangle is 40 by 30 points from the origin, so at scale 2 it fills columns 20 to
        // 99 and rows 20 to 79.
        EXPECT_EQ(sheet.At(50 * scale - 1, 40 * scale - 1), 0xFF1BAED8);
        EXPECT_EQ(sheet.At(50 * scale, 40 * scale - 1), 0xFF000000);
        // Each corner has its own radius.
        const int left = 110 * scale, right = 150 * scale - 1, top = 10 * scale, bottom = 40 * scale - 1;
        EXPECT_EQ(sheet.At(left, top), 0xFF1BAED8);
        EXPECT_EQ(sheet.At(right, top), 0xFF000000);
        EXPECT_EQ(sheet.At(right, bottom), 0xFF1BAED8);
        EXPECT_EQ(sheet.At(left, bottom), 0xFF000000);
        // One pixel of the picture for each pixel of the screen.
        EXPECT_EQ(sheet.At(14 * scale - 1, 94 * scale - 1), 0xFF1BAED8);
        // At scale 2 the border is 8 pixels wide: it begins at column 20, and column 28 is the
        // first of the field. The coarse picture blown up would blend the two here.
        EXPECT_EQ(sheet.At(14 * scale, 94 * scale), 0xFF8FA0B0);
        EXPECT_EQ(sheet.At(30 * scale, 91 * scale), 0xFF000000);
        // The stretched picture keeps its borders.
        EXPECT_EQ(sheet.At(104 * scale - 1, 105 * scale), 0xFF1B576C);
        EXPECT_EQ(sheet.At(104 * scale, 105 * scale), 0xFF8F5058);
        EXPECT_EQ(sheet.At(196 * scale - 1, 105 * scale), 0xFF8F5058);
        EXPECT_EQ(sheet.At(196 * scale, 105 * scale), 0xFF1B576C);
        // Half of 8FA0B0 over black.
        EXPECT_EQ(sheet.At(220 * scale, 100 * scale), 0xFF485058); // dimmed
    }
}

// Seven boxes in a row, each with a border of one point, followed by a dividing line.
TEST(DrawContextTest, BoxesHaveNoSeamsAndEvenLines) {
    constexpr std::uint32_t black = 0xFF000000, fill = 0xFF0000FF, border = 0xFFFF0000;
    constexpr int count = 7, width = 9;
    for (const float scale : {1.F, 1.25F, 1.5F, 1.75F, 2.F, 2.5F}) {
        Sheet sheet(scale);
        Fennick::DrawContext context(sheet.classic);
        const Kelvane::Color red{1, 0, 0, 1}, blue{0, 0, 1, 1};
        for (int i = 0; i < count; ++i)
            context.DrawBox({float(i * width), 0, width, 20}, 0.F, blue, red, 1);
        // The dividing line is a box filled with red, without a border, and must come out as thick
        // as the borders.
        context.DrawBox({count * width, 0, 1, 20}, 0.F, red, {}, 0);

        std::string row;
        for (int x = int(10 * scale + 0.5F), last = 0; x < int(100 * scale); ++x) {
            const std::uint32_t pixel = sheet.At(x, int(20 * scale));
            // A blended pixel, as at an edge between two pixels, has none of the three colours.
            ASSERT_TRUE(pixel == black || pixel == fill || pixel == border) << scale << std::hex << pixel;
            const int color = pixel == fill ? 'b' : pixel == border ? 'r' : '.';
            // Each red pixel adds a letter, but a run of another colour adds only one. Boxes may
            // thus differ in width by a pixel through rounding, while the thickness of every line
            // counts.
            if (color == 'r' || color != last)
                row += char(color);
            last = color;
        }
        // A line has whole pixels, rounded down: 1 at a scale of 1.75, 2 at 2.5. At scale 2 each
        // box reads "rrbrr".
        const std::string line(std::size_t(scale), 'r');
        std::string expected;
        for (int i = 0; i < count; ++i)
            expected += line + "b" + line;
        EXPECT_EQ(row, expected + line + ".") << scale;
    }
}

// However the edges of the view and of what is inside it are rounded, no gap is left between them.
TEST(DrawContextTest, ThickBordersReachWhatIsInside) {
    constexpr int border = 7, side = 30;
    for (int quarters = 4; quarters <= 12; ++quarters)
        for (int place = 10; place < 14; ++place) {
            // Scales from 1 to 3 in quarters, with four places each, let the edges fall on
            // different fractions of a pixel.
            const float scale = float(quarters) / 4;
            UI::MemoryDrawContext context("Test");
            context.SetSize({60, 60}, scale);
            context.SetClipRect(UI::Rect::At(place, place, side, side));
            context.SetOrigin({place, place});
            Fennick::DrawContext(context).DrawBox({0, 0, side, side}, 0.F, {}, Kelvane::Color{1, 0, 0, 1},
                                                  border);

            std::string expected(std::size_t(60 * scale), '.'), row = expected, column = expected;
            // Each edge is rounded by itself, not the thickness. At scale 1.25 and place 10 the
            // outer edges 12.5 and 50 become 13 and 50, the inner ones 21.25 and 41.25 become 21
            // and 41, so the borders are 8 and 9 pixels thick.
            const auto fill = [&](int from, int to, char color) {
                for (int i = int(std::round(float(from) * scale)); i < int(std::round(float(to) * scale));
                     ++i)
                    expected[i] = color;
            };
            fill(place, place + side, 'r');
            fill(place + border, place + side - border, '.');
            const auto& buffer = *context.GetPixelBuffer();
            // Halfway through the hole, so the row and the column each cross two borders. All is
            // square, and one expected string serves both.
            const int middle = int(float(place + side / 2) * scale);
            const auto name = [](std::uint32_t pixel) {
                return pixel == 0xFFFF0000 ? 'r' : pixel == 0xFF000000 ? '.' : '?';
            };
            for (int i = 0; i < int(expected.size()); ++i) {
                row[i] = name(buffer.GetRow(middle)[i]);
                column[i] = name(buffer.GetRow(i)[middle]);
            }
            EXPECT_EQ(row, expected) << scale << " at " << place;
            EXPECT_EQ(column, expected) << scale << " at " << place;
        }
}

TEST(DrawContextTest, FillsNothingWithoutAColour) {
    Sheet sheet(1);
    Fennick::DrawContext context(sheet.classic);
    context.FillRect({0, 0, 100, 100});
    // The gradient's own colours are opaque, but the fill colour's alpha, still zero, applies to
    // it as well.
    context.FillRectWithGradient({{1, 0, 0, 1}, {1, 1, 0, 1}}, {0, 0, 100, 100}, {0, 0}, {100, 0});
    EXPECT_EQ(sheet.At(50, 50), 0xFF000000);
    context.fillColor.alpha = 1;
    context.opacity = 0.5F;
    context.FillRect({0, 0, 100, 100});
    // White at half opacity over black: 127.5, rounded up to 0x80.
    EXPECT_EQ(sheet.At(50, 50), 0xFF808080);
    context.Clear();
    EXPECT_EQ(sheet.At(50, 50), 0U);
    // Outside the clip rectangle, which begins at 10: Clear reaches there too, and leaves
    // transparent pixels instead of opaque black.
    EXPECT_EQ(sheet.At(5, 5), 0U);
}

TEST(DrawContextTest, MeasuresInk) {
    Sheet sheet(2);
    Fennick::DrawContext context(sheet.classic);
    const Kelvane::Size size = context.MeasureText(Kelvane::Typeface(), "Mix");
    EXPECT_NEAR(size.height, 9, 0.7);
    EXPECT_EQ(context.MeasureText(Kelvane::Typeface(), ""), Kelvane::Size());
}
