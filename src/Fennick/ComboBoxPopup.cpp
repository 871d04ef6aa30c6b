#include "Fennick/ComboBoxPopup.h"

#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Image.h"
#include "Canvas/UI/Text/Font.h"
#include "Fennick/ComboBox.h"

#include <algorithm>

namespace Fennick {

namespace {

constexpr int inset = 1; // of highlight and dividers, at the sides
constexpr unsigned swatchBorderColor = 0xFF000000;

std::uint8_t GetOpacity(unsigned color) { return static_cast<std::uint8_t>(color >> 24); }

} // namespace

ComboBoxPopup::ComboBoxPopup(UI::Native::HostWindow& host, ComboBox& openedBy)
    : UI::ComboBoxPopup(host, openedBy), box(openedBy) {}

int ComboBoxPopup::GetWidestImage() const {
    int widest = 0;
    for (std::size_t item = 0; item < box.GetItems().size(); ++item)
        if (const UI::Image* image = box.GetItemImage(item))
            widest = std::max(widest, image->GetSize().m_xWidth);
    return widest;
}

// The first row covers the box's last line.
UI::Point ComboBoxPopup::GetPopupOffset() const { return {0, box.GetHeight() - 1}; }

void ComboBoxPopup::Draw(UI::DrawContext& context) {
    context.DrawRect(GetClientRect(), UI::ShapeStyle::Filled, box.GetStyle().fillColor, GetEffectiveAlpha());
    context.DrawRect(GetClientRect(), UI::ShapeStyle::Outline, box.GetBorderColor(),
                     GetOpacity(box.GetBorderColor()));
    DrawHighlight(context);
    for (std::size_t item = 0; item < box.GetItems().size(); ++item)
        DrawItem(context, item);
}

// The highlight stays inside the border.
void ComboBoxPopup::DrawHighlight(UI::DrawContext& context) const {
    const auto item = GetHighlight();
    if (!item)
        return;
    const bool isFirst = *item == 0, isLast = *item + std::size_t(1) == box.GetItems().size();
    const int pitch = GetRowPitch(), top = pitch * static_cast<int>(*item) + isFirst;
    context.DrawRect(
        {inset, GetWidth() - 1 - inset - GetScrollBarWidth(), top, top + pitch - 1 - (isFirst || isLast)},
        UI::ShapeStyle::Filled, box.GetStyle().highlightColor,
        static_cast<std::uint8_t>(std::min(GetEffectiveAlpha() + 100, 255)));
}

void ComboBoxPopup::DrawItem(UI::DrawContext& context, std::size_t item) const {
    const UI::Font* used = GetListFont();
    if (!used)
        return;
    const auto& style = box.GetStyle();
    const std::uint8_t opacity = GetEffectiveAlpha();
    const String& text = box.GetItems()[item];
    const int pitch = GetRowPitch(), top = pitch * static_cast<int>(item);
    const int textTop = top + (pitch - used->GetHeight()) / 2;
    UI::Image* const image = box.GetItemImage(item);
    const int imageRoom = image ? style.imageTextMargin + image->GetSize().m_xWidth : 0;

    int x = box.textMargin + imageRoom;
    if (style.centersItems)
        x = imageRoom / 2 + (GetWidth() - GetScrollBarWidth()) / 2 -
            used->GetStringWidth(text, context.GetScaleFactor()) / 2;
    if (!box.itemColors.empty()) {
        const UI::Rect swatch{2, pitch - 3, top + 2, top + pitch - 3};
        if (item < box.itemColors.size())
            context.DrawRect(swatch.Inset(1), UI::ShapeStyle::Filled, box.itemColors[item], opacity);
        context.DrawRect(swatch, UI::ShapeStyle::Outline, swatchBorderColor, opacity);
        x += pitch;
    }
    const bool isEnabled = item < box.itemEnabled.size() && box.itemEnabled[item];
    context.DrawString(*used, {x, textTop}, text, isEnabled ? style.textColor : style.disabledTextColor,
                       opacity);
    if (item < box.itemDividers.size() && box.itemDividers[item]) {
        const int y = textTop + pitch + style.dividerOffset;
        context.DrawLine({inset, y}, {GetWidth() - 1 - inset - GetScrollBarWidth(), y}, box.GetBorderColor(),
                         false, 255, 1);
    }
    if (image)
        context.DrawImage(*image, {x - imageRoom, top + (pitch - image->GetSize().m_yHeight) / 2}, opacity);
}

} // namespace Fennick
