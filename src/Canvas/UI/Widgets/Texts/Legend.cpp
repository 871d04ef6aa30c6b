/*
 * Lays out, draws and hit-tests a single row of colour swatches with text labels. AddItem creates
 * an entry and calls UpdateLayout, which sizes the window, moves the labels and stores each
 * swatch's rectangle; Draw and OnMouseDown rely on those stored places and on requiredWidth. If
 * the window is narrower than requiredWidth, no swatches are drawn and clicks select nothing.
 */
#include "Canvas/UI/Widgets/Texts/Legend.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Cursor.h"
#include "Canvas/UI/CursorShape.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Text/Font.h"
#include "Canvas/UI/Widgets/Texts/Text.h"

#include <algorithm>
#include <cmath>

namespace UI {

namespace {

constexpr const char* textOnLeft = "Place Text on Left";
constexpr const char* labelOffset = "Text Labels Y Offset";

constexpr int sideMargin = 14, itemGap = 12, swatchMargin = 8, heightMargin = 6;
constexpr unsigned defaultTextColor = 0xFFAAAAAA, outlineColor = 0xFF000000, hiddenOutlineColor = 0xFFFFFFFF;

} // namespace

Legend::Legend(Frame* windowFrame, Window* windowParent, String windowName)
    : Window(windowFrame, windowParent, std::move(windowName)) {
    SetCursor(CursorShape::Hand);
    // The size follows from the items, so UpdateLayout can work it out again.
    SetSaveSize(false);
    AddProperty<bool>(textOnLeft, "Bool", true);
    AddProperty<int>(labelOffset, "Int", 0);
    for (const char* property : {textOnLeft, labelOffset})
        GetPropertyChangedSignal(property).Connect(&Legend::UpdateLayout, this);
}

void Legend::AddItem(unsigned swatchColor, const String& label, std::optional<unsigned> textColor) {
    auto visibility = std::make_shared<Controller::BoolParamMemory>(true);
    // Whoever shares this switch can flip it, and the legend then repaints. The layout is not
    // touched, as a hidden item keeps its room.
    visibility->GetValueSignal().Connect(*this, [this](bool) { Invalidate(); });
    // The number is the size before the new item is added, so the first label is "Legend Item 0".
    const String labelName =
        String("Legend Item %1").Arg(String::FromUnsigned(static_cast<unsigned>(items.size())));
    auto* text = new Text(GetFrame(), this, labelName, label,
                          {.autoSize = true, .layoutSaveMode = LayoutSaveMode::NoSave});
    text->SetColor(textColor.value_or(defaultTextColor));
    text->usePreRenderedText = true;
    items.push_back({.visibility = std::move(visibility), .colors = {swatchColor}, .label = text});
    UpdateLayout();
    Invalidate();
}

// Layout.
bool Legend::IsTextOnLeft() const { return GetProperty<bool>(textOnLeft); }

int Legend::GetRequiredWidth() const {
    // Without this the formula below would count -1 gaps between items.
    if (items.empty())
        return sideMargin;
    // With the default measures and labels 40 and 60 wide, this is 14 + 1 + 12 = 27, plus 63 and
    // 83 for the items, 173 in all.
    int width = sideMargin + 1 + itemGap * (static_cast<int>(items.size()) - 1);
    for (const Item& item : items)
        width += gap + swatchWidth + item.label->GetWidth();
    return width;
}

void Legend::UpdateLayout() {
    const Font* font = GetFrame() && GetFrame()->GetCanvas() ? GetFrame()->GetCanvas()->GetFont() : nullptr;
    const int lineHeight = font ? font->GetHeight() : 0;
    requiredWidth = GetRequiredWidth();
    // The legend gets its size before anything is placed in it.
    fixedWidth = fixedHeight = false;
    // The fixed flags are lifted just for this call. A line height of 10 gives max(4 + 8, 10) + 6
    // = 18.
    SetWindowRect(GetRect().left, GetRect().top, requiredWidth,
                  std::max(swatchHeight + swatchMargin, lineHeight) + heightMargin);
    fixedWidth = fixedHeight = true;

    // At exactly requiredWidth the difference is -14, so a right-aligned row starts at 0 and the
    // margin is left on the right. In a window 300 wide, a row of 173 starts at 113.
    int x = alignRight ? std::max(GetWidth() - sideMargin - requiredWidth, 0) : sideMargin;
    const int labelTop = (GetHeight() - lineHeight) / 2 + GetProperty<int>(labelOffset);
    // Advances x by the label's width, so it must be called in the order in which the parts stand.
    const auto placeLabel = [&](Text& label) {
        label.SetWindowRect(x, labelTop, label.GetWidth(), label.GetHeight());
        x += label.GetWidth();
    };
    for (Item& item : items) {
        if (IsTextOnLeft()) {
            placeLabel(*item.label);
            x += gap;
        }
        item.swatch = Rect::At(x, (GetHeight() - swatchHeight) / 2, swatchWidth, swatchHeight);
        x += swatchWidth;
        if (!IsTextOnLeft()) {
            x += gap;
            placeLabel(*item.label);
        }
        x += itemGap;
    }
}

bool Legend::OnMouseDown(Point point, unsigned) {
    if (GetWidth() < requiredWidth)
        return true;
    for (std::size_t i = 0; i < items.size(); ++i) {
        // Half of the gap after an item still belongs to it. With the text on the left and a label
        // whose right edge is 39, the item ends at 63 and takes clicks up to 69. Only the
        // horizontal place counts, and a point before the first item selects that one.
        const int end = items[i].label->GetRect().right + 1 + (IsTextOnLeft() ? gap + swatchWidth : 0);
        if (point.m_x > end + itemGap / 2)
            continue;
        ItemClickedSignal(static_cast<unsigned>(i));
        return true;
    }
    return false;
}

// Painting.
void Legend::Draw(DrawContext& context) {
    // The colour's top byte serves as the opacity, which is 0 by default.
    context.DrawRect(GetClientRect(), ShapeStyle::Filled, backgroundColor,
                     static_cast<std::uint8_t>(backgroundColor >> 24));
    if (requiredWidth <= GetWidth())
        for (const Item& item : items)
            DrawSwatch(context, item);
    Window::Draw(context);
}

void Legend::DrawSwatch(DrawContext& context, const Item& item) const {
    const std::uint8_t opacity = GetEffectiveAlpha();
    const Rect& swatch = item.swatch;
    if (!item.visibility->GetValue())
        return context.DrawRect(swatch, ShapeStyle::Outline, hiddenOutlineColor, opacity);
    // One step outside the swatch, so that the filling doesn't cover the outline.
    context.DrawRect(swatch.Inset(-1), ShapeStyle::Outline, outlineColor, opacity);

    int left = swatch.left;
    // A swatch 15 wide with a ratio of 0.5 is filled for 7.5, rounded to 8.
    const int end =
        left + (item.fillRatio
                    ? static_cast<int>(std::round(static_cast<float>(swatch.GetWidth()) * *item.fillRatio))
                    : swatch.GetWidth());
    const int count = static_cast<int>(item.colors.size());
    // Two colours share the filled part: of 15, the first gets 7 and the second 8. With more than
    // two, nothing is filled.
    for (int i = 0; i < count && count <= 2; ++i) {
        const int next = i + 1 < count ? left + (end - left) / 2 : end;
        context.DrawRect({left, next - 1, swatch.top, swatch.bottom}, ShapeStyle::Filled,
                         item.colors[static_cast<std::size_t>(i)], opacity);
        left = next;
    }
}

} // namespace UI
