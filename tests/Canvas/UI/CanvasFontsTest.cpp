#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Text/Font.h"
#include "VyxBase/Util/ConfigFile.h"

#include <gtest/gtest.h>

namespace {

using namespace UI;

std::shared_ptr<Canvas> MakeCanvas(bool remembersWidths) {
    return std::make_shared<Canvas>("Test", 0, 0, String(), "UI/Layout", false,
                                    FontCacheOptions{.enabled = remembersWidths, .cacheFile{}});
}

TEST(CanvasFontsTest, FallsBackOnTheFirstFont) {
    const auto canvas = MakeCanvas(false);
    EXPECT_EQ(canvas->GetFont(), nullptr);
    const auto first = std::make_shared<Font>(canvas.get(), FontDescription{.name = "Arial", .size = 11});
    const auto large = std::make_shared<Font>(canvas.get(), FontDescription{.name = "Arial", .size = 20});
    canvas->SetFont(0, first);
    canvas->SetFont(4, large);
    EXPECT_EQ(canvas->GetFont(), first.get());
    EXPECT_EQ(canvas->GetFont(4u), large.get());
    EXPECT_EQ(canvas->GetFont(7u), first.get());
    EXPECT_EQ(canvas->GetFont(7u, true), nullptr);
}

TEST(CanvasFontsTest, MakesEachFallbackFaceOnce) {
    const auto canvas = MakeCanvas(false);
    Font* korean = canvas->GetFallbackFontFaces(1u);
    ASSERT_NE(korean, nullptr);
    EXPECT_EQ(korean->GetDescription().name, "New Gulim");
    EXPECT_EQ(canvas->GetFallbackFontFaces(1u), korean);
    EXPECT_EQ(canvas->GetFallbackFontFaces(0u)->GetDescription().name, "Arial Unicode MS");
    EXPECT_EQ(canvas->GetFallbackFontFaces(5u), canvas->GetFallbackFontFaces(0u));
}

TEST(CanvasFontsTest, RemembersWidthsUnlessTheSystemDrawsTheText) {
    EXPECT_FALSE(MakeCanvas(false)->GetStringWidthCache());
    EXPECT_TRUE(MakeCanvas(true)->GetStringWidthCache());
    Util::ConfigFile settings("com.quellmark");
    settings.SetInt("ForceSystemFontRenderer", 1);
    EXPECT_FALSE(MakeCanvas(true)->GetStringWidthCache());
    settings.Remove("ForceSystemFontRenderer");
}

} // namespace
