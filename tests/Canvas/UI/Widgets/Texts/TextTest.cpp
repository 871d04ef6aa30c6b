/*
 * Checks the widgets that show text: plain texts, wrapped texts, tool tips and the legend.
 * Expected sizes are measured with the same font that the widgets use, so the tests hold no pixel
 * widths of words. Most tests change one property or rectangle and then look at the resulting
 * size, edge or lines; one draws a tool tip and counts pixels.
 */
#include "Canvas/UI/Widgets/Texts/Text.h"

#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Widgets/Texts/Legend.h"
#include "Canvas/UI/Widgets/Texts/MultiText.h"
#include "Canvas/UI/Widgets/Texts/SimpleToolTip.h"
#include "Canvas/UI/Widgets/WidgetFixture.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cmath>
#include <span>

namespace {

using namespace UI;
using testing::ElementsAre;

class TextTest : public WidgetFixture {
protected:
    // Makes font 2 larger than the others, so that a change to it shows in a text's height.
    TextTest() { SetFont(2, 20); }

    int GetWidth(const char* text) const { return canvas->GetFont()->GetStringWidth(text, 1); }

    Text& MakeText(const char* text, const TextOptions& options = {}) {
        return *new Text(frame.get(), nullptr, "Text", text, options);
    }
};

TEST_F(TextTest, FitsToItsTextAndKeepsTheAlignedEdge) {
    auto& text = MakeText("Wet", {.position = Point{50, 10}, .autoSize = true});
    const int height = canvas->GetFont()->GetHeight();
    EXPECT_EQ(text.GetRect(), Rect::At(50, 10, GetWidth("Wet"), height));
    // With autoSize the rectangle just moves the text; the size of 500 is ignored.
    text.SetWindowRect(60, 20, 500, 500);
    EXPECT_EQ(text.GetRect(), Rect::At(60, 20, GetWidth("Wet"), height));
    text.SetProperty<HAlignment>("HAlignment", HAlignment::Right);
    text.SetTextProperty("Wet level");
    // Aligned right, the text grows to the left and its right edge stays. Edges are inclusive,
    // hence the -1.
    EXPECT_EQ(text.GetRect().right, 60 + GetWidth("Wet") - 1);
    EXPECT_EQ(text.GetWidth(), GetWidth("Wet level"));

    int changes = 0;
    text.fontChanged.Connect(text, [&] { ++changes; });
    // Setting the same font again must not send the signal a second time.
    for (int i = 0; i < 2; ++i)
        text.SetProperty<unsigned>("Font", 2);
    EXPECT_EQ(changes, 1);
    EXPECT_GT(text.GetHeight(), height);
}

TEST_F(TextTest, ShortensWhatIsTooWide) {
    const auto& text = MakeText("");
    EXPECT_EQ(text.TruncateToWidth("Größe", 1000), "Größe");
    // The exact width still fits. One pixel less costs a whole character, never half of a two-byte
    // one, and where not even the ellipsis fits nothing is left.
    EXPECT_EQ(text.TruncateToWidth("Größe", GetWidth("Grö…")), "Grö…");
    EXPECT_EQ(text.TruncateToWidth("Größe", GetWidth("Grö…") - 1), "Gr…");
    EXPECT_EQ(text.TruncateToWidth("Größe", 2), "");
}

TEST_F(TextTest, WrapsToolTipsBetweenCharacters) {
    SimpleToolTip tip(frame.get());
    tip.wrap = true;
    // The first line has no blanks, so it can be broken between characters only.
    tip.wrapWidth = GetWidth("日本日本");
    tip.SetText("日本日本日本日本\nA short one");
    std::string joined;
    for (const String& line : tip.GetLines()) {
        EXPECT_LE(canvas->GetFont()->GetStringWidth(line, 1), tip.wrapWidth);
        joined += line.GetBytes();
    }
    EXPECT_EQ(joined, "日本日本日本日本A short one");
    // Narrower than any letter: a line still takes one character, or wrapping would never come to
    // an end.
    tip.wrapWidth = 1;
    tip.SetText("WWW");
    EXPECT_THAT(tip.GetLines(), ElementsAre("W", "W", "W"));
    // The text itself stays unwrapped.
    EXPECT_EQ(tip.GetText(), "WWW");
}

TEST_F(TextTest, ToolTipsHaveAnEvenFrame) {
    constexpr std::uint32_t black = 0xFF000000;
    SimpleToolTip tip(frame.get());
    // The fractional scales and the varying text widths put the right edge on different fractions
    // of a pixel, where a frame could come out thicker on one side.
    for (const float scale : {1.f, 1.25f, 1.5f, 1.75f, 2.f})
        for (const char* const text : {"i", "ii", "iii", "iiii"}) {
            tip.SetText(text);
            OffscreenMemoryDrawContext context("Tip");
            context.SetSize(tip.GetRect().GetSize(), scale);
            tip.Draw(context);
            const auto pixels = context.GetPixelBuffer();
            // A row near the bottom crosses the frame's left and right sides. Its halves are
            // counted apart, and both must hold the scale rounded to whole pixels: 1 for 1.25, 2
            // for 1.5.
            const auto row =
                std::span(pixels->GetRow(pixels->GetHeight() - 3), std::size_t(pixels->GetWidth()));
            EXPECT_EQ(std::ranges::count(row.first(row.size() / 2), black), std::lround(scale)) << scale;
            EXPECT_EQ(std::ranges::count(row.last(row.size() / 2), black), std::lround(scale)) << scale;
        }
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
    // With lazyLayout a hidden text drops its lines and does not build new ones for the new text.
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
    // The border between the two entries lies 7 pixels behind this point: end + 6 still counts for
    // the first entry and end + 7 for the second. A click behind them all is not handled and sends
    // no signal.
    const int end = legend.GetItems()[0].swatch.right + 1;
    for (const int x : {0, end + 6, end + 7})
        EXPECT_TRUE(legend.OnMouseDown({x, 0}, 0));
    EXPECT_FALSE(legend.OnMouseDown({1000, 0}, 0));
    EXPECT_THAT(clicked, ElementsAre(0, 0, 1));
}

} // namespace
