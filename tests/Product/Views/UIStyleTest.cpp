/*
 * Compares what the style sheet, the layout files and the code say about looks, and checks that
 * pictures exist in the sizes needed. The style sheet is taken from a real editor, while palette
 * and layouts are read as plain text from the source folders. FindAll picks names or counts
 * entries in that text, and Resolve asks the sheet for the value of a variable. Anything renamed
 * or added in one place therefore has to be changed in the others.
 */
#include "Product/Views/UIStyle.h"

#include "Canvas/UI/Graphics/DIBits.h"
#include "Canvas/UI/Image.h"
#include "Platform/Window/QuarterScale.h"
#include "Product/Views/ProductEditor.h"
#include "VyxBase/Property/PropertySerializer.h"
#include "VyxBase/Property/StyleSheet.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace OrvelReverb {
namespace {

// What follows each occurrence of the word, up to the closing parenthesis.
std::vector<std::string> FindAll(const std::string& text, const std::string& word) {
    std::vector<std::string> found;
    for (std::size_t at = 0; (at = text.find(word, at)) != std::string::npos;) {
        at += word.size();
        found.push_back(text.substr(at, text.find(')', at) - at));
    }
    return found;
}

// A file that cannot be opened gives an empty text and no error.
std::string ReadText(const std::filesystem::path& file) {
    std::ifstream stream(file);
    return {std::istreambuf_iterator(stream), {}};
}

class StyleSheetTest : public testing::Test {
protected:
    // Empty without such a variable.
    String Resolve(const String& reference) { return sheet.ResolveValue(reference).Get(); }

    // Has to stay above the sheet, which refers into this editor's canvas. Its constructor has
    // already loaded the style sheet again by the time the reference is taken.
    ProductEditor editor{{100, 100}};
    const Util::StyleSheet& sheet = *editor.GetCanvas().GetStyleSheet();
};

// Layout files and the code next to them shall look alike.
TEST_F(StyleSheetTest, HasAllColorsAndFontsOfTheCode) {
    const std::pair<const char*, Kelvane::Typeface> fonts[] = {{"DefaultFont12", UIStyle::DefaultFont12},
                                                               {"DefaultFont14", UIStyle::DefaultFont14}};
    for (const auto& [name, font] : fonts) {
        // The variable is resolved to text and read by the same serializer that the canvas has for
        // properties, so the comparison is between typefaces and not between spellings.
        const auto read = editor.GetCanvas().GetPropertySerializer().DeserializeValue(
            "Kelvane::Font", Resolve(String(fmt::format("var({})", name))));
        ASSERT_TRUE(read) << name;
        EXPECT_EQ(std::any_cast<Kelvane::Typeface>(read->value), font) << name;
    }
    const std::string palette = ReadText(REVERB_RESOURCES "/../src/Product/Views/Palette.h");
    const auto variables = sheet.GetVariableNames();
    for (const auto& variable : variables) {
        if (variable.StartsWith("DefaultFont"))
            continue;
        // Builds the line of code that the palette should contain. The space in front keeps a name
        // from matching the end of a longer one, as "Light" would in "UltraLight".
        const std::string color = fmt::format(" {} = Color::FromRGB(0x{})", variable.GetView(),
                                              Resolve("var(" + variable + ")").GetView());
        EXPECT_TRUE(String(palette).Find(color.c_str(), 0, false)) << color;
    }
    // The loop finds variables that the palette lacks. Comparing the counts finds the opposite, a
    // colour of the palette that has no variable.
    EXPECT_EQ(variables.size(), std::size(fonts) + FindAll(palette, "Color::FromRGB(0x").size());
}

TEST_F(StyleSheetTest, HasEachVariableOfTheLayouts) {
    // Takes the files directly in this folder, not those in folders below it.
    for (const auto& layout : std::filesystem::directory_iterator(REVERB_RESOURCES "/UI/Layout")) {
        const std::string text = ReadText(layout);
        for (const auto& variable : FindAll(text, "var("))
            EXPECT_FALSE(Resolve("var(" + String(variable) + ")").IsEmpty()) << layout << ": " << variable;
    }
}

// Lists and the window's corner show these pictures unscaled.
TEST(PicturesTest, WhatIsNotScaledIsThereForEveryScale) {
    // There is no editor in this test that would have located the resources.
    Util::ResourceRegistry::Instance().LocateResourceArchive(FilePath::AsFolderPath(REVERB_BUNDLE));
    using Platform::QuarterScale;
    for (const char* const name :
         {"ComboBox/carrot", "resize_handle", "resize_handle_hover", "build-up meter/plug-in",
          "build-up meter/dry-wet", "build-up meter/qlm-plugin", "build-up meter/corvane-badge",
          "build-up meter/halvern-badge", "build-up meter/marvesk-badge", "build-up meter/pellora-badge",
          "build-up meter/tavish-badge"}) {
        UI::Image image(String("UI/png/%1.png").Arg(name));
        // Each step is tried, because a picture missing for one scale would be noticed only by
        // users with that scale.
        for (int quarters = QuarterScale::smallest; quarters <= QuarterScale::largest; ++quarters) {
            const float scale = QuarterScale(quarters).GetFactor();
            const auto bitmap = image.GetBitmapForScale(scale);
            // Ends the test here, since the size could not be asked of a null bitmap.
            ASSERT_TRUE(bitmap) << name << ' ' << scale;
            // The size has to match exactly, as a bitmap that is shown unscaled would otherwise
            // come out too large or too small.
            EXPECT_EQ(bitmap->GetSize(), image.GetSize().Scaled(scale)) << name << ' ' << scale;
        }
    }
}

} // namespace
} // namespace OrvelReverb
