/*
 * Paints one row of a list from its own fields and a look shared with the other rows. Text, number
 * and swatch value are joined into one string, which starts after whatever stands on the left:
 * icon, accessory, swatch or attached control. Painting goes from back to front, with the
 * background first and the base class last. Colours and margins are read anew at each painting,
 * but attached controls take theirs once, when they are attached.
 */
#include "Canvas/UI/Widgets/Lists/ListBoxItem.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Image.h"
#include "Canvas/UI/Widgets/Buttons/CheckBox.h"
#include "Canvas/UI/Widgets/Entry/ScrubText.h"

namespace UI {

namespace {

constexpr unsigned textColor = 0xFFBCBCBC, selectedTextColor = 0xFF262626, swatchBorderColor = 0xFF000000;
constexpr unsigned highlightColor = 0x94AFAFAF, selectedColor = 0x94FFFFFF;
// With a left margin of 4, a scrub text ends at 4 + 25 = 29, so text at 35 clears it.
constexpr int controlHeight = 14, textAfterControl = 35;

constexpr std::uint8_t GetAlphaOf(unsigned argb) { return static_cast<std::uint8_t>(argb >> 24); }

// The mask lets callers pass a shifted colour as it is: 0xFF1A2B3C >> 16 is 0xFF1A, of which 0x1A
// remains.
String ToHex(unsigned byte) { return String::FromUnsigned(byte & 0xFF, 16, 2); }

} // namespace

ListBoxItem::ListBoxItem(Frame* windowFrame, Window* windowParent, String windowName,
                         std::shared_ptr<const ListBoxLook> listLook)
    : Window(windowFrame, windowParent, std::move(windowName)), look(std::move(listLook)) {
    // The list holds its rows by shared pointers, so the parent window must not delete them too.
    ownedByParent = false;
}

void ListBoxItem::AttachScrubText(std::shared_ptr<Controller::FloatParam> param) {
    if (numberParam)
        return;
    numberParam = std::move(param);
    auto* const control = new ScrubText(GetFrame(), this, "Scrub Text", numberParam.get());
    // Centred for the height at the time of the call: a row of 18 gives (18 - 14) / 2 = 2.
    control->SetWindowRect(look->leftMargin, (GetHeight() - controlHeight) / 2, 25, controlHeight);
    control->SetColor(look->colors.text.value_or(textColor));
    control->SetDecimalPrecision(0);
    control->showDottedUnderline = true;
}

void ListBoxItem::AttachCheckBox(std::shared_ptr<Controller::BoolParam> param) {
    if (switchParam)
        return;
    switchParam = std::move(param);
    auto* const control = new CheckBox(GetFrame(), this, "Checkbox", "", switchParam.get(),
                                       look->colors.text.value_or(textColor));
    control->SetWindowRect(look->leftMargin, (GetHeight() - controlHeight) / 2, controlHeight, controlHeight);
}

// The text "Sky" with number 3 and colour 0x80112233 gives "Sky: 3: 0x112233 (alpha: 0x80)"; an
// opaque colour gets no alpha part.
String ListBoxItem::GetWholeText() const {
    String whole = text;
    if (number)
        whole += String(": %1").Arg(String::FromInt(*number));
    if (swatchColor && showsSwatchValue) {
        const unsigned argb = *swatchColor;
        whole += ": 0x" + ToHex(argb >> 16) + ToHex(argb >> 8) + ToHex(argb);
        if (GetAlphaOf(argb) < 255)
            whole += String(" (alpha: 0x%1)").Arg(ToHex(argb >> 24));
    }
    return whole;
}

int ListBoxItem::GetLeftIconEnd() const {
    return icon && look->iconOnLeft ? 2 * look->leftMargin + icon->GetSize().m_xWidth : 0;
}

// The first that applies wins, and an icon end of 0 counts as no icon. An accessory 20 wide with a
// margin of 4 puts the text at 28.
int ListBoxItem::GetTextLeft() const {
    if (const int iconEnd = GetLeftIconEnd())
        return iconEnd;
    if (accessory)
        return accessory->GetWidth() + 2 * look->leftMargin;
    return swatchColor || numberParam || switchParam ? textAfterControl : look->leftMargin;
}

// Painting.
void ListBoxItem::Draw(DrawContext& context) {
    DrawBackground(context);
    const std::uint8_t opacity = GetEffectiveAlpha();
    const int height = GetHeight();
    if (swatchColor) {
        // The order is left, right, top, bottom, with the last pixel included: a height of 18 and
        // a margin of 4 give 4 to 17 and 2 to 15, a square of 14 like the check box.
        const Rect box{look->leftMargin, look->leftMargin + height - 5, 2, height - 3};
        context.DrawRect(box, ShapeStyle::Outline, swatchBorderColor, opacity);
        context.DrawRect(box.Inset(1), ShapeStyle::Filled, *swatchColor, opacity);
    }
    DrawText(context);
    DrawIcon(context);
    if (look->dividerColor)
        context.DrawRect({0, GetWidth() - 1, height - 1, height - 1}, ShapeStyle::Outline,
                         *look->dividerColor, opacity);
    Window::Draw(context);
}

Rect ListBoxItem::GetBackgroundRect() const {
    Rect area = GetClientRect().Inset(look->margin);
    if (!icon || look->highlightsIcon)
        return area;
    const int taken = icon->GetSize().m_xWidth + look->leftMargin;
    if (look->iconOnLeft)
        area.left += taken;
    else
        area.right -= taken;
    return area;
}

void ListBoxItem::DrawBackground(DrawContext& context) const {
    const ListBoxColors& colors = look->colors;
    // Selection goes before highlight here, while in DrawText a highlight colour, if set, goes
    // before selection. Only a plain row can end up without a fill.
    const std::optional<unsigned> fill = selected      ? colors.selectedBackground.value_or(selectedColor)
                                         : highlighted ? colors.highlightBackground.value_or(highlightColor)
                                                       : colors.background;
    if (!fill)
        return;
    // Colour and opacity are passed separately: 0x94AFAFAF is drawn as 0xFFAFAFAF with alpha 0x94.
    const unsigned opaque = *fill | 0xFF000000;
    if (look->cornerRadius > 0)
        context.DrawRoundRect(GetBackgroundRect(), look->cornerRadius, ShapeStyle::Filled, opaque,
                              GetAlphaOf(*fill));
    else
        context.DrawRect(GetBackgroundRect(), ShapeStyle::Filled, opaque, GetAlphaOf(*fill));
}

void ListBoxItem::DrawText(DrawContext& context) const {
    const Canvas* const canvas = GetFrame() ? GetFrame()->GetCanvas() : nullptr;
    const Font* const font = canvas ? canvas->GetFont(static_cast<unsigned>(look->font)) : nullptr;
    if (!font)
        return;
    const ListBoxColors& colors = look->colors;
    const unsigned ink = highlighted && colors.highlightText ? *colors.highlightText
                         : selected                          ? colors.selectedText.value_or(selectedTextColor)
                                                             : colors.text.value_or(textColor);
    const int left = GetTextLeft();
    String shown = GetWholeText();
    if (look->ellipsisMode) {
        std::optional<String> ellipsis("…");
        // Leaves as much room on the right as on the left: a row 200 wide with text at 35 and no
        // margin has 200 - 70 = 130 for it.
        shown = font->TruncateWithEllipsis(shown, GetWidth() - 2 * (left + look->margin), *look->ellipsisMode,
                                           ellipsis);
    }
    context.DrawString(*font, {left, (GetHeight() - font->GetHeight()) / 2}, shown, ink, GetEffectiveAlpha());
}

void ListBoxItem::DrawIcon(DrawContext& context) const {
    if (!icon)
        return;
    const Size size = icon->GetSize();
    const int margin = look->margin;
    const int left =
        look->iconOnLeft ? look->leftMargin : GetWidth() - size.m_xWidth - 2 * margin - look->leftMargin;
    context.DrawImage(*icon, {left, (GetHeight() - size.m_yHeight - 2 * margin) / 2 + margin},
                      GetEffectiveAlpha());
}

} // namespace UI
