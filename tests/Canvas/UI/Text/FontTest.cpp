/*
 * Checks how fonts measure, draw, shorten and cache texts, mostly by drawing into a bitmap in
 * memory and looking for pixels that differ from the ground colour. Describe and MakeBuffer
 * prepare the font and the bitmap, and GetInk gives the bounds of what was drawn. Positions and
 * clips passed to DrawString are in unscaled units while GetInk counts pixels, so the tests
 * convert between them by the scale. The last test writes pictures for people to look at.
 */
#include "Canvas/UI/Text/Font.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Text/FreeTypeFont.h"
#include "Canvas/UI/Text/RenderedTextCache.h"
#include "support/PictureFile.h"
#include "support/ProjectFolder.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <fstream>

using namespace UI;

namespace {

constexpr std::uint32_t Ground = 0xFF2A2E33, White = 0xFFFFFFFF;

class FontTest : public testing::Test {
protected:
    static FontDescription Describe(const char* file, float size, std::uint32_t kind = 1) {
        FontDescription description;
        description.path = String(TestSupport::GetResourcesFolder() + "/UI/fonts/" + file);
        description.size = size;
        description.antialias = 1;
        description.rendererKind = kind;
        return description;
    }

    std::shared_ptr<Native::DIBSection> MakeBuffer(Size size, float scale) const {
        auto buffer = std::make_shared<Native::DIBSection>();
        // The size comes in units and the bitmap in pixels: 200 by 40 at scale 1.5 gives 300 by
        // 60.
        buffer->Create(size.Scaled(scale), scale);
        for (int y = 0; y < buffer->GetHeight(); ++y)
            std::fill_n(buffer->GetRow(y), buffer->GetWidth(), Ground);
        return buffer;
    }

    // What isn't background any more, in pixels.
    static Rect GetInk(const Native::DIBSection& buffer) {
        // Starts inside out, with left at the width and right at -1, so the first pixel found sets
        // all four sides. If nothing was drawn it stays that way.
        Rect ink{buffer.GetWidth(), -1, buffer.GetHeight(), -1};
        for (int y = 0; y < buffer.GetHeight(); ++y)
            for (int x = 0; x < buffer.GetWidth(); ++x)
                if (buffer.GetRow(y)[x] != Ground)
                    ink = ink.United({x, x, y, y});
        return ink;
    }

    const std::shared_ptr<Canvas> canvas =
        std::make_shared<Canvas>("Test", 0, 0, String(), String(), false, FontCacheOptions{true, {}});
};

} // namespace

TEST_F(FontTest, MeasuresWhatItDraws) {
    for (const float scale : {1.0F, 1.5F, 2.0F})
        for (const char* text : {"Wet Level", "g", "Size 한 中", "  x"}) {
            const Font font(canvas.get(), Describe("Roboto-Regular.ttf", 14));
            const auto buffer = MakeBuffer({200, 40}, scale);
            const Rect drawn = font.DrawString({10, 10}, text, White, 255, {0, 199, 0, 39}, buffer);
            const Rect ink = GetInk(*buffer);
            EXPECT_EQ(drawn.left, 10);
            // Measured at the scale of the drawing, the width may be off by one unit. Measured at
            // scale 1 it may be off by two, as widths don't grow exactly with the scale.
            EXPECT_NEAR(drawn.GetWidth(), font.MeasureString(text, scale), 1);
            EXPECT_NEAR(drawn.GetWidth(), font.MeasureString(text, 1), 2);
            // Two pixels on each side are allowed for edges that reach past the measured box.
            EXPECT_TRUE(drawn.Scaled(scale).Inset(-2).Contains(ink)) << text;
            // Containment alone would also accept a box that is far too wide, so the right edges
            // are compared. The left ones aren't, because "  x" begins with blanks.
            EXPECT_NEAR(ink.right, drawn.Scaled(scale).right, 3) << text;
        }
}

TEST_F(FontTest, DrawsPostScriptOutlines) {
    // A CFF font whose "!" is a disc as wide as 0.8 of its size.
    constexpr unsigned char disc[] = {
        1,   0,   4,   1,   0,   1,   1,   1,   2,   'D', 0,   1,   1,   1,   10, 139, 139, 250,
        124, 250, 124, 5,   167, 17,  0,   0,   0,   0,   0,   3,   1,   1,   2,  3,   52,  14,
        14,  250, 124, 250, 24,  248, 136, 21,  139, 247, 112, 251, 72,  247, 72, 251, 112, 139,
        251, 112, 139, 251, 72,  251, 72,  139, 251, 112, 139, 251, 112, 247, 72, 251, 72,  247,
        112, 139, 247, 112, 139, 247, 72,  247, 72,  139, 247, 112, 8,   14};
    const TemporaryFolder folder;
    std::ofstream(folder / "disc.cff").write(reinterpret_cast<const char*>(disc), sizeof disc);
    // Describe looks only in the resources folder, so the path is replaced on the next line. Size
    // 50 and renderer 2 remain.
    FontDescription description = Describe("", 50, 2);
    description.path = String(folder / "disc.cff");
    // Without extra weight the disc is 0.8 * 50 = 40 pixels wide. A weight of 3 makes it about 5
    // pixels wider and -3 about 5 narrower.
    for (const auto& [weight, width] : {std::pair(0.0F, 40), {3.0F, 45}, {-3.0F, 35}}) {
        description.styleFloats[0] = weight;
        const auto buffer = MakeBuffer({80, 80}, 1);
        Font(canvas.get(), description).DrawString({10, 10}, "!", White, 255, {0, 79, 0, 79}, buffer);
        EXPECT_NEAR(GetInk(*buffer).GetWidth(), width, 1) << weight;
    }
}

TEST_F(FontTest, LeavesOutCharactersThatNoFontHas) {
    const Font font(canvas.get(), Describe("Roboto-Regular.ttf", 12));
    // U+E123 belongs to the private use area, where Unicode assigns no characters. It must add no
    // width, rather than that of a placeholder box.
    EXPECT_EQ(font.MeasureString("Level\uE123", 1), font.MeasureString("Level", 1));
    EXPECT_EQ(font.MeasureString("\uE123", 1), 0);
    EXPECT_EQ(font.MeasureString("", 1), 0);
}

TEST_F(FontTest, WritesBorrowedLettersInItsOwnSize) {
    const Font large(canvas.get(), Describe("Roboto-Regular.ttf", 30));
    for (const float scale : {1.0F, 2.0F}) {
        const auto buffer = MakeBuffer({60, 60}, scale);
        large.DrawString({5, 5}, "한", White, 255, {0, 59, 0, 59}, buffer);
        // Roboto has no Hangul, so another font supplies the letter. It must still follow the size
        // of 30 that was asked for, and after division by the scale the same height is expected in
        // both rounds.
        EXPECT_NEAR(static_cast<float>(GetInk(*buffer).GetHeight()) / scale, 27, 3);
    }
}

TEST_F(FontTest, DrawsOnlyInsideItsClip) {
    // The underline helps to fill the clip: it runs on between the strokes of the letters, so the
    // ink reaches both edges.
    FontDescription description = Describe("Roboto-Bold.ttf", 20);
    description.underline = true;
    const Font font(canvas.get(), description);
    const auto buffer = MakeBuffer({60, 40}, 2);
    font.DrawString({-5, 2}, "WWWWWWWW", White, 255, {10, 20, 5, 30}, buffer);
    EXPECT_EQ(GetInk(*buffer).left, 20);
    // The clip includes unit 20, whose pixels at scale 2 are 40 and 41. The left edge is 10 * 2 =
    // 20.
    EXPECT_EQ(GetInk(*buffer).right, 41);
    // The text begins at 100, beyond the clip that ends at 59, so the returned rectangle is empty.
    EXPECT_TRUE(font.DrawString({100, 2}, "W", White, 255, {0, 59, 0, 39}, buffer).IsEmpty());
}

TEST_F(FontTest, ShortensTexts) {
    const Font font(canvas.get(), Describe("Roboto-Regular.ttf", 12));
    const String text = "Größe der Räume";
    EXPECT_EQ(font.TruncateWithEllipsis(text, 1000), text);
    // A text exactly as wide as the limit is already shortened.
    EXPECT_FALSE(font.TruncateWithEllipsis(text, font.GetStringWidth(text, 1)) == text);
    std::optional<String> ellipsis;
    // Three units are too narrow for any shortened text. The result is empty, and the dots come
    // back separately in the last argument.
    EXPECT_EQ(font.TruncateWithEllipsis(text, 3, EllipsisMode::End, ellipsis), "");
    EXPECT_EQ(*ellipsis, "...");
    for (int width = 10; width < font.GetStringWidth(text, 1); ++width) {
        const String end = font.TruncateWithEllipsis(text, width);
        const String middle = font.TruncateWithEllipsis(text, width, EllipsisMode::Middle);
        for (const String& shortened : {end, middle}) {
            EXPECT_LE(font.GetStringWidth(shortened, 1), width);
            // ö, ß and ä take two bytes each in UTF-8. A cut between the two would leave a text
            // that can't be converted properly, which the length in UTF-16 is meant to reveal.
            EXPECT_GT(shortened.ToUTF16().size(), 1U) << "a letter was cut";
        }
        // Without its three dots the result must be a beginning of the text.
        EXPECT_TRUE(text.StartsWith(end.Left(end.GetLength() - 3)));
        const unsigned dots = *middle.Find("...");
        // With the dots in the middle, what stands before them must begin the text and what
        // follows must end it.
        EXPECT_TRUE(text.StartsWith(middle.Left(dots)) && text.EndsWith(middle.Mid(dots + 3)));
    }
}

TEST_F(FontTest, FallsBackOnTheSystemsText) {
    FontDescription description;
    description.name = "Arial";
    description.size = 11;
    // A name without a path is enough to get a FreeType font. Only systemRenderer, set below,
    // leads to none.
    EXPECT_NE(Font(canvas.get(), description).GetFreeTypeFont(), nullptr);
    description.systemRenderer = 1;
    const Font font(canvas.get(), description);
    EXPECT_EQ(font.GetFreeTypeFont(), nullptr);
    EXPECT_EQ(font.GetAscent(), 10);
    const int width = font.MeasureString("Level", 2);
    const auto buffer = MakeBuffer({100, 40}, 2);
    // With these options the text ends at 99 instead of beginning there. In pixels its right edge
    // is near 198 and its left edge near 2 * (99 - width).
    font.DrawString({99, 5}, "Level", White, 255, {0, 99, 0, 39}, buffer, {2, 0, {}});
    EXPECT_NEAR(GetInk(*buffer).right, 2 * 99, 3);
    EXPECT_NEAR(GetInk(*buffer).left, 2 * (99 - width), 4);
}

TEST_F(FontTest, TellsRenderedTextsApart) {
    RenderedTextCache cache;
    // The address only tells one window from another. No window lies behind it, so this works only
    // as long as the cache doesn't look into it.
    const auto* const window = reinterpret_cast<const Window*>(this);
    RenderedTextCache::Key key{Describe("Roboto-Regular.ttf", 12), 2, "Level", White};
    cache.Insert(window, key, DIBits::Create({4, 4}));
    // Nothing is kept for a window until caching has been switched on for it, so this first
    // insertion is lost.
    EXPECT_EQ(cache.Find(window, key), nullptr);
    cache.SetWindowCaching(window, true);
    cache.Insert(window, key, DIBits::Create({4, 4}));
    EXPECT_NE(cache.Find(window, key), nullptr);
    // The style belongs to the key. Otherwise a text would appear with the weight it had when it
    // was first rendered.
    key.description.styleFloats[0] = 1;
    EXPECT_EQ(cache.Find(window, key), nullptr);
}

TEST_F(FontTest, HashesDescriptions) {
    const FontDescription description = Describe("Roboto-Regular.ttf", 12);
    FontDescription other = description;
    other.kerning = !other.kerning;
    other.fallbackName = "Arial";
    other.styleFloats = {1, 1, 1, 1};
    // Kerning, fallback name and style don't enter the hash, so equal hashes don't mean equal
    // descriptions. The size does enter it.
    EXPECT_EQ(other.ComputeHash(), description.ComputeHash());
    EXPECT_EQ(other.ComputeHash() & 0xFFFF, 0U);
    other.size = 13;
    EXPECT_NE(other.ComputeHash(), description.ComputeHash());
}

// To look at: every kind of renderer, plain and styled, light on dark and dark on light.
TEST_F(FontTest, WritesASheet) {
    for (const float scale : {1.0F, 2.0F}) {
        const auto buffer = MakeBuffer({560, 420}, scale);
        const std::uint32_t* const begin = buffer->GetPixels();
        const std::uint32_t* const end = begin + buffer->GetStride() * buffer->GetHeight();
        const auto draw = [&](const FontDescription& description, Point place, const char* text,
                              std::uint32_t color) {
            // A copy of all pixels, so that each text can be shown to have changed at least one,
            // even on top of what was drawn earlier.
            const std::vector before(begin, end);
            Font(canvas.get(), description).DrawString(place, text, color, 255, {0, 559, 0, 419}, buffer);
            EXPECT_FALSE(std::equal(begin, end, before.begin()))
                << text << ", renderer " << description.rendererKind;
        };
        // The lower half becomes light. The first round writes light text on the dark upper half,
        // the second dark text down here.
        for (int y = buffer->GetHeight() / 2; y < buffer->GetHeight(); ++y)
            std::fill_n(buffer->GetRow(y), buffer->GetWidth(), 0xFFE0E0E0);
        for (int half = 0; half < 2; ++half) {
            int y = 5 + half * 210;
            for (const std::uint32_t kind : {0U, 1U, 2U})
                for (const float size : {11.0F, 16.0F}) {
                    const FontDescription plain = Describe("Roboto-Regular.ttf", size, kind);
                    FontDescription styled = plain;
                    styled.underline = true;
                    styled.styleFloats = {0.6F, 0.6F, 0.5F, 0.1F};
                    const std::uint32_t color = half ? 0xFF202020 : 0xFFEBEBEB;
                    draw(plain, {8, y}, "Reverb Time 2.45 s, 한국어, 混響時間", color);
                    draw(styled, {330, y}, "Reverb Time 2.45 s 한", color);
                    // The steps are 26 for size 11 and 36 for size 16, so three renderers take
                    // 186. The system's text then starts at 5 + 186 = 191, still within its half
                    // of 210.
                    y += static_cast<int>(size) * 2 + 4;
                }
            FontDescription system;
            system.name = "Arial";
            system.systemRenderer = 1;
            // Off in the upper half and on in the lower one, so the sheet shows both.
            system.antialias = static_cast<std::uint32_t>(half);
            draw(system, {8, y}, "Window + system text", 0xFF40A0C0);
        }
        TestSupport::WritePicture(
            scale == 1 ? "text-1" : "text-2",
            {buffer->GetPixels(), buffer->GetWidth(), buffer->GetHeight(), buffer->GetStride()});
    }
}
