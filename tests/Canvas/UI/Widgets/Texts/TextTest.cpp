#include "Canvas/UI/Widgets/Texts/Text.h"

#include "Canvas/UI/FakeWindowSystem.h"
#include "Canvas/UI/FrameFixture.h"
#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "Canvas/UI/Graphics/PixelBuffer.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Widgets/Texts/Legend.h"
#include "Canvas/UI/Widgets/Texts/MultiText.h"
#include "Canvas/UI/Widgets/Texts/SimpleToolTip.h"
#include "support/PictureFile.h"
#include "support/ProjectFolder.h"

#include <gmock/gmock.h>

namespace {

using namespace UI;
using testing::ElementsAre;

class TextTest : public FrameFixture {
protected:
    TextTest() {
        FontDescription description;
        description.path = String(TestSupport::GetResourcesFolder() + "/UI/fonts/Roboto-Regular.ttf");
        description.size = 12;
        description.antialias = description.rendererKind = 1;
        for (const unsigned id : {0, 1})
            canvas->SetFont(id, std::make_shared<Font>(canvas.get(), description));
        description.size = 20;
        canvas->SetFont(2, std::make_shared<Font>(canvas.get(), description));
    }

    int GetWidth(const char* text) const { return canvas->GetFont()->GetStringWidth(text, 1); }

    Text& MakeText(const char* text, const TextOptions& options = {}) {
        return *new Text(shown, nullptr, "Text", text, options);
    }

    // All top-level windows on a dark ground.
    void DrawAll(const std::string& name, Size size) const {
        const float scale = shown->GetScaleFactor();
        OffscreenMemoryDrawContext context("Picture");
        context.SetSize(size, scale);
        context.SetClipRect(Rect::At({}, size));
        context.DrawRect(Rect::At({}, size), ShapeStyle::Filled, 0xFF2A2E33, 255);
        for (Window* window : shown->GetTopLevelWindows()) {
            context.SetOrigin(window->GetPosition());
            context.SetClipRect(window->GetFrameRect());
            window->Draw(context);
        }
        const auto buffer = context.GetPixelBuffer();
        TestSupport::WritePicture(name, {buffer->GetRow(0), buffer->GetWidth(), buffer->GetHeight(),
                                         int(buffer->GetRow(1) - buffer->GetRow(0))});
    }

    Frame* shown = frame.get();
};

TEST_F(TextTest, FitsToItsTextAndKeepsTheAlignedEdge) {
    auto& text = MakeText("Wet", {.position = Point{50, 10}, .autoSize = true});
    const int height = canvas->GetFont()->GetHeight();
    EXPECT_EQ(text.GetRect(), Rect::At(50, 10, GetWidth("Wet"), height));
    text.SetWindowRect(60, 20, 500, 500);
    EXPECT_EQ(text.GetRect(), Rect::At(60, 20, GetWidth("Wet"), height));
    text.SetProperty<HAlignment>("HAlignment", HAlignment::Right);
    text.SetTextProperty("Wet level");
    EXPECT_EQ(text.GetRect().right, 60 + GetWidth("Wet") - 1);
    EXPECT_EQ(text.GetWidth(), GetWidth("Wet level"));

    int changes = 0;
    text.fontChanged.Connect(text, [&] { ++changes; });
    for (int i = 0; i < 2; ++i)
        text.SetProperty<unsigned>("Font", 2);
    EXPECT_EQ(changes, 1);
    EXPECT_GT(text.GetHeight(), height);
}

TEST_F(TextTest, ShortensWhatIsTooWide) {
    const auto& text = MakeText("");
    EXPECT_EQ(text.TruncateToWidth("Größe", 1000), "Größe");
    EXPECT_EQ(text.TruncateToWidth("Größe", GetWidth("Grö…")), "Grö…");
    EXPECT_EQ(text.TruncateToWidth("Größe", GetWidth("Grö…") - 1), "Gr…");
    EXPECT_EQ(text.TruncateToWidth("Größe", 2), "");
}

TEST_F(TextTest, WrapsToolTipsBetweenCharacters) {
    SimpleToolTip tip(frame.get());
    tip.wrap = true;
    tip.wrapWidth = GetWidth("日本日本");
    tip.SetText("日本日本日本日本\nA short one");
    std::string joined;
    for (const String& line : tip.GetLines()) {
        EXPECT_LE(canvas->GetFont()->GetStringWidth(line, 1), tip.wrapWidth);
        joined += line.GetBytes();
    }
    EXPECT_EQ(joined, "日本日本日本日本A short one");
    tip.wrapWidth = 1;
    tip.SetText("WWW");
    EXPECT_THAT(tip.GetLines(), ElementsAre("W", "W", "W"));
    EXPECT_EQ(tip.GetText(), "WWW");
}

TEST_F(TextTest, RebuildsItsLinesForANewWidth) {
    MultiText text(frame.get(), nullptr, "Lines", "One two three", {.justification = Justification::Right});
    text.SetWindowRect(0, 0, GetWidth("One two"), 100);
    ASSERT_EQ(text.GetLineCount(), 2u);
    EXPECT_EQ(text.GetChildren()[1]->GetRect().right, text.GetWidth() - 1);
    text.SetWindowRect(0, 0, GetWidth("One two three"), 100);
    EXPECT_EQ(text.GetLineCount(), 1u);

    MultiText fitted(frame.get(), nullptr, "Fitted", "One\nTwo", {.sizeToText = true, .lazyLayout = true});
    EXPECT_EQ(fitted.GetWidth(), std::max(GetWidth("One"), GetWidth("Two")));
    EXPECT_EQ(fitted.GetHeight(), 2 * canvas->GetFont()->GetHeight());
    fitted.Hide();
    fitted.SetTextProperty("Three");
    EXPECT_EQ(fitted.GetLineCount(), 0u);
}

TEST_F(TextTest, ALegendTellsWhichEntryWasClicked) {
    Legend legend(frame.get(), nullptr, "Legend");
    legend.AddItem(0xFFFF0000, "Hidden");
    legend.AddItem(0xFF00FF00, "Shown");
    EXPECT_EQ(legend.GetWidth(), 15 + 2 * (8 + 15) + GetWidth("Hidden") + GetWidth("Shown") + 12);
    std::vector<unsigned> clicked;
    legend.ItemClickedSignal.Connect(legend, [&](unsigned index) { clicked.push_back(index); });
    const int end = legend.GetItems()[0].swatch.right + 1;
    for (const int x : {0, end + 6, end + 7})
        EXPECT_TRUE(legend.OnMouseDown({x, 0}, 0));
    EXPECT_FALSE(legend.OnMouseDown({1000, 0}, 0));
    EXPECT_THAT(clicked, ElementsAre(0, 0, 1));
}

TEST_F(TextTest, DrawsItsKinds) {
    for (const float scale : {1.f, 2.f}) {
        FakeHostWindow host(canvas.get(), "Host", nullptr, nullptr);
        host.scale = scale;
        shown = host.GetFrame();
        auto& plain =
            MakeText("Plain label", {.position = Point{10, 8}, .color = 0xFFDDE3EA, .autoSize = true});
        (void)plain;
        auto& shadowed = MakeText("With a shadow", {.font = 2u, .position = Point{10, 28}, .autoSize = true});
        shadowed.SetProperty<unsigned>("Drop Shadow Color", 0xFF0060FF);
        auto& rendered =
            MakeText("With a shadow", {.font = 2u, .position = Point{150, 28}, .autoSize = true});
        rendered.SetProperty<unsigned>("Drop Shadow Color", 0xFF0060FF);
        rendered.usePreRenderedText = true;
        for (const auto alignment : {HAlignment::Left, HAlignment::Center, HAlignment::Right}) {
            auto& boxed = MakeText("Aligned", {.color = 0xFF101418});
            boxed.SetWindowRect(10 + 95 * int(alignment), 60, 85, 18);
            boxed.SetProperty<HAlignment>("HAlignment", alignment);
            boxed.SetBackgroundColor(0xFF9FB4C7, 3 * unsigned(alignment));
            boxed.usePreRenderedText = alignment == HAlignment::Center;
        }
        auto* lines =
            new MultiText(shown, nullptr, "Lines",
                          "1. \tA paragraph that is longer than its window, with an indent.\nAnother one",
                          {.color = 0xFFDDE3EA});
        lines->SetWindowRect(10, 90, 150, 80);
        auto* legend = new Legend(shown, nullptr, "Legend");
        legend->AddItem(0xFFE0503C, "Wet");
        legend->AddItem(0xFF3C9DE0, "Dry");
        legend->GetItems()[0].colors.push_back(0xFFE0C03C);
        legend->GetItems()[1].visibility->Set(false);
        legend->SetWindowRect(170, 90, 0, 0);
        auto* tip = new SimpleToolTip(shown);
        tip->SetText("A tool tip\nof two lines");
        tip->SetWindowRect(180, 125, 0, 0);
        DrawAll("texts" + std::to_string(int(scale)), {300, 180});
    }
}

} // namespace
