/*
 * Checks the fonts that InstallDefaultFonts puts into a canvas. The fixture first points the
 * resource registry at the test resources and then installs the fonts, since their file is named
 * relative to such a folder. The tests look at metrics and lookup by number or name, at the
 * typeface used when the system has none, and at where the ink of a drawn text lands.
 */
#include "Fennick/Font.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/Text/DefaultFont.h"
#include "Fennick/DefaultFonts.h"
#include "VyxBase/Property/PropertySerializer.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "support/ProjectFolder.h"
#include "support/TemporaryHome.h"

#include <gmock/gmock.h>

#include <cmath>
#include <cstdlib>
#include <fstream>

namespace {

class FennickFontTest : public testing::Test {
protected:
    FennickFontTest() {
        Util::ResourceRegistry::Instance().SetOverrideFolder(String(TestSupport::GetResourcesFolder()));
        UI::InstallDefaultFonts(canvas.get(), "UI/fonts/Roboto-Regular.ttf");
    }

    // The registry is shared by the whole process, so the folder would otherwise stay set for
    // later tests.
    ~FennickFontTest() override { Util::ResourceRegistry::Instance().SetOverrideFolder({}); }

    const std::shared_ptr<UI::Canvas> canvas =
        std::make_shared<UI::Canvas>("Test", 0, 0, String(), String(), false, UI::FontCacheOptions{});
};

} // namespace

TEST_F(FennickFontTest, FillsTwoFontsOfTheCanvas) {
    const UI::Font* const normal = canvas->GetFont(0U);
    ASSERT_NE(dynamic_cast<const Fennick::Font*>(normal), nullptr);
    EXPECT_EQ(normal->GetAscent(), 11);
    EXPECT_EQ(normal->GetDescent(), 3);
    EXPECT_EQ(normal->GetHeight(), 16);
    EXPECT_NE(canvas->GetFont(4U, true), normal);
    // With true as the second argument, a number without a font of its own gives null.
    EXPECT_EQ(canvas->GetFont(1U, true), nullptr);

    auto& serializer = canvas->GetPropertySerializer();
    const auto* const type = serializer.FindTypeRegistration("Font");
    UI::InstallDefaultFonts(canvas.get(), "UI/fonts/Roboto-Regular.ttf");
    // Installing a second time must keep the registered type, not replace it: the pointer is the
    // same.
    EXPECT_EQ(serializer.FindTypeRegistration("Font"), type);
    const auto read = serializer.DeserializeValue("Font", "defaultfont_Monospace");
    ASSERT_TRUE(read);
    EXPECT_EQ(std::any_cast<UI::DefaultFont>(read->value), UI::DefaultFont::Monospace);
    EXPECT_FALSE(serializer.DeserializeValue("Font", "DEFAULTFONT_MONOSPACE "));
}

// In a process of its own, since the system's fonts are read once.
TEST_F(FennickFontTest, StandsInForASystemWithoutFonts) {
    // In this style the child starts the test program afresh instead of forking, so it inherits no
    // fonts that earlier tests have read.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto home = TestSupport::GetTemporaryHome(); // which that process shares, and leaves to this one
    // The stream is a temporary, closed at the end of the statement, so the file is complete
    // before the child reads it.
    std::ofstream(home / "fonts.conf") << "<fontconfig><dir>" << home.string() << "</dir></fontconfig>";
    const auto askForArial = [&] {
        setenv("FONTCONFIG_FILE", (home / "fonts.conf").c_str(), 1);
        // The comparison becomes the exit code. _Exit runs no destructors, so the child doesn't
        // clear away the shared folder.
        std::_Exit(Kelvane::MakeNamedTypeface("Arial", 0, 0) == canvas->GetFont()->GetTypeface() ? 0 : 1);
    };
    EXPECT_EXIT(askForArial(), testing::ExitedWithCode(0), "");
}

TEST_F(FennickFontTest, PlacesTextInItsRectangle) {
    const UI::Font& font = *canvas->GetFont();
    const int width = font.MeasureString("Level", 2);
    const auto buffer = std::make_shared<UI::Native::DIBSection>();
    buffer->Create({200, 80}, 2);
    const UI::Rect all{0, 99, 0, 39}, rect{10, 89, 5, 34};

    struct Case {
        // Left and top are expected in points. For a width of 27 the centred text begins at 50 -
        // 14 = 36 and the right-aligned one at 89 - 27 = 62.
        int horizontal, vertical, left, top;
    };

    // Left, centred, right; at the top, in the middle, at the bottom.
    for (const auto& [horizontal, vertical, left, top] :
         {Case{0, 0, 10, 5}, Case{1, 1, 50 - (width + 1) / 2, 12}, Case{2, 2, 89 - width, 18}}) {
        buffer->Clear();
        const UI::Rect drawn =
            font.DrawString({0, 0}, "Level", 0xFFFFFF, 255, all, buffer, {horizontal, vertical, rect});
        EXPECT_NEAR(drawn.left, left, 1);
        EXPECT_NEAR(drawn.top, top, 2);
        EXPECT_EQ(drawn.GetWidth(), width);
        int inkLeft = 1000, inkTop = 1000, inkBottom = 0;
        for (int y = 0; y < 80; ++y)
            for (int x = 0; x < 200; ++x)
                if (buffer->GetRow(y)[x]) {
                    inkLeft = std::min(inkLeft, x);
                    inkTop = std::min(inkTop, y);
                    // Rows are visited downwards, so the last one with ink is the lowest.
                    inkBottom = y;
                }
        // Ink is counted in pixels, two to a point; the tolerance leaves room for the blank beside
        // the first letter.
        EXPECT_NEAR(inkLeft, 2 * left, 4);
        EXPECT_GE(inkTop, 2 * drawn.top);
        // The bottom is inclusive, and its point covers the pixels 2 * bottom and 2 * bottom + 1.
        EXPECT_LE(inkBottom, 2 * drawn.bottom + 1);
    }
}
