/*
 * Checks the path from a Typeface description to the font, text and colour that get drawn:
 * choosing a family, composing characters, falling back to a font that has the glyphs, and packing
 * colours.
 */
#include "Kelvane/Typeface.h"

#include "Kelvane/SkiaSupport.h"

#include <gmock/gmock.h>

namespace Kelvane {

TEST(TypefaceTest, TakesTheFirstFamilyThereIs) {
    Typeface typeface;
    EXPECT_EQ(ResolveTypeface(typeface), MakeNamedTypeface("Arial", 0, 0));
    typeface.families = {FontResource{"UI/fonts/Missing.ttf"}, GenericFamily::Monospace};
    // Neither value is 0 or 1: the 5 is taken as 1, while the style of 2 is taken as 0.
    typeface.bold = 5;
    typeface.style = 2;
    EXPECT_EQ(ResolveTypeface(typeface), MakeNamedTypeface("Courier", 1, 0));
    typeface.families.clear();
    EXPECT_EQ(ResolveTypeface(typeface), MakeNamedTypeface("Arial", 0, 0));
    EXPECT_EQ(MakeSkTypeface({12, 1, 0, GenericFamily(7)}), MakeNamedTypeface("Arial", 0, 1));
    EXPECT_EQ(Typeface::FromFontSource(Typeface::Family("Times")).families,
              std::vector<Typeface::Family>{"Times"});
}

TEST(TypefaceTest, ComposesCharacters) {
    EXPECT_EQ(PrecomposedUTF8("e\u0301"), "\u00E9");
    EXPECT_EQ(PrecomposedUTF8("\u00E9a"), "\u00E9a");
    EXPECT_EQ(PrecomposedUTF8(""), "");
    EXPECT_EQ(PrecomposedUTF8("\xFF!"), "\xFF!");
}

TEST(TypefaceTest, FindsAnotherFontForMissingCharacters) {
    DrawsWithSkia view;
    const Typeface typeface;
    const auto arial = ResolveTypeface(typeface);
    Platform::Graphics::Font font{arial, 12};
    const std::string latin = "Größe", korean = "e\u0301 한국어";
    // Comparing addresses shows that text needing no change is returned by reference, not copied,
    // so the caller's string must outlive the result.
    EXPECT_EQ(&view.PrepareText(latin, font, typeface), &latin);
    EXPECT_EQ(font.typeface, arial);
    EXPECT_EQ(view.PrepareText(korean, font, typeface), "\u00E9 한국어");
    EXPECT_NE(font.typeface, arial);
    EXPECT_TRUE(font.typeface->HasAllCharacters("한국어"));
}

TEST(TypefaceTest, RoundsAndWrapsColours) {
    EXPECT_EQ(MakeSkiaColor({1, 0, 0, 1}, 0.5F), 0x80FF0000);
    // Channels above 1 wrap: 1.2 * 255 = 306, which is 0x132, and the low byte 0x32 remains.
    EXPECT_EQ(MakeSkiaColor({1.2F, 0, 0.5F, 1}), 0xFF320080);
}

} // namespace Kelvane
