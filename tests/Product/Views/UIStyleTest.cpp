#include "Product/Views/UIStyle.h"

#include "Product/Views/ProductEditor.h"
#include "VyxBase/Property/PropertySerializer.h"
#include "VyxBase/Property/StyleSheet.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <regex>

namespace OrvelReverb {
namespace {

std::vector<std::smatch> FindAll(const std::string& text, const std::regex& pattern) {
    return {std::sregex_iterator(text.begin(), text.end(), pattern), {}};
}

std::string ReadText(const std::filesystem::path& file) {
    std::ifstream stream(file);
    return {std::istreambuf_iterator(stream), {}};
}

class StyleSheetTest : public testing::Test {
protected:
    // Empty without such a variable.
    String Resolve(const std::string& reference) { return sheet.ResolveValue(String(reference)).Get(); }

    ProductEditor editor{{100, 100}};
    const Util::StyleSheet& sheet = *editor.GetCanvas().GetStyleSheet();
};

// Layout files and the code next to them shall look alike.
TEST_F(StyleSheetTest, HasAllColorsAndFontsOfTheCode) {
    const std::pair<const char*, Kelvane::Typeface> fonts[] = {{"DefaultFont12", UIStyle::DefaultFont12},
                                                               {"DefaultFont14", UIStyle::DefaultFont14}};
    for (const auto& [name, font] : fonts) {
        const auto read = editor.GetCanvas().GetPropertySerializer().DeserializeValue(
            "Kelvane::Font", Resolve(fmt::format("var({})", name)));
        ASSERT_TRUE(read) << name;
        EXPECT_EQ(std::any_cast<Kelvane::Typeface>(read->value), font) << name;
    }
    const std::string palette = ReadText(REVERB_RESOURCES "/../src/Product/Views/Palette.h");
    const auto colors = FindAll(palette, std::regex(R"((\w+) = Color::FromRGB\(0x(\w+)\))"));
    for (const auto& color : colors)
        EXPECT_EQ(Resolve(fmt::format("var({})", color.str(1))), String(color.str(2)).ToLower()) << color[1];
    EXPECT_EQ(sheet.GetVariableNames().size(), std::size(fonts) + colors.size());
}

TEST_F(StyleSheetTest, HasEachVariableOfTheLayouts) {
    for (const auto& layout : std::filesystem::directory_iterator(REVERB_RESOURCES "/UI/Layout")) {
        const std::string text = ReadText(layout);
        for (const auto& reference : FindAll(text, std::regex(R"(var\([^"]*)")))
            EXPECT_FALSE(Resolve(reference.str()).IsEmpty()) << layout << ": " << reference.str();
    }
}

} // namespace
} // namespace OrvelReverb
