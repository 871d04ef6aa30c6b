#include "Product/Views/UIStyle.h"

#include "Product/Views/ProductEditor.h"
#include "VyxBase/Property/PropertySerializer.h"
#include "VyxBase/Property/StyleSheet.h"

#include <gtest/gtest.h>

#include <map>

namespace OrvelReverb {
namespace {

// Layout files and the code next to them shall look alike.
TEST(UIStyleTest, LayoutFilesHaveItsColorsAndFonts) {
    const std::map<String, UIStyle::Color> colors{{"Panel", UIStyle::Panel},
                                                  {"DarkGrey", UIStyle::DarkGrey},
                                                  {"Silver", UIStyle::Silver},
                                                  {"Light", UIStyle::Light}};
    const std::map<String, Kelvane::Typeface> fonts{{"DefaultFont12", UIStyle::DefaultFont12},
                                                    {"DefaultFont14", UIStyle::DefaultFont14}};
    ProductEditor editor({100, 100});
    const auto& sheet = *editor.GetCanvas().GetStyleSheet();
    const auto read = [&](const char* type, const String& variable) {
        const String text = sheet.ResolveValue("var(" + variable + ")").Get();
        return editor.GetCanvas().GetPropertySerializer().DeserializeValue(type, text)->value;
    };
    const auto variables = sheet.GetVariableNames();
    EXPECT_EQ(variables.size(), colors.size() + fonts.size());
    for (const auto& variable : variables)
        if (const auto font = fonts.find(variable); font != fonts.end())
            EXPECT_EQ(std::any_cast<Kelvane::Typeface>(read("Kelvane::Font", variable)), font->second)
                << variable.GetView();
        else
            EXPECT_EQ(std::any_cast<UIStyle::Color>(read("Kelvane::Color", variable)), colors.at(variable))
                << variable.GetView();
}

} // namespace
} // namespace OrvelReverb
