/*
 * Draws, measures and, if a truncation mode is set, shortens one line of text. The setters store
 * their value and ask for a new layout, a new drawing or both, depending on what the value
 * affects. Draw combines GetShownText, which picks the characters that fit, with GetBaseline,
 * which places them. Measuring and truncating both go through MakeFont and PrepareText, so they
 * agree on how wide a text is.
 */
#include "Kelvane/Primitive/Label.h"

#include "Platform/Base/Text.h"

#include <cmath>
#include <string_view>

namespace Kelvane::Primitive {

namespace {

constexpr std::string_view Ellipsis = "\u2026";

} // namespace

Platform::Graphics::Font Label::MakeFont() const { return {ResolveTypeface(typeface), typeface.size}; }

void Label::SetText(std::string newText) {
    if (newText == text)
        return;
    text = std::move(newText);
    MarkLayoutDirty();
    SetNeedsLayout();
    SetNeedsDisplay();
}

void Label::SetTextColor(const Color& color) {
    textColor = color;
    SetNeedsDisplay();
}

void Label::SetTextAlignment(TextAlignment newAlignment) {
    alignment = newAlignment;
    SetNeedsDisplay();
}

void Label::SetBaselinePlacement(BaselinePlacement placement) {
    baselinePlacement = placement;
    SetNeedsLayout();
}

// The typeface has to be stored first, as MeasureContent reads it. With a parent, the size is left
// to the next layout; without one, the label resizes its own frame and keeps its origin.
void Label::SetFont(const Typeface& font) {
    typeface = font;
    if (GetParent())
        MarkLayoutDirty();
    else
        SetFrame([this](Rect& viewFrame) { viewFrame = Rect::At(viewFrame.GetOrigin(), MeasureContent()); });
    SetNeedsDisplay();
}

// Rounds up so that a label of this width holds its whole text: 40.2 becomes 41, while 40 would
// make GetShownText cut it. The height comes from the font alone, so another text doesn't change
// it.
Size Label::MeasureContent() {
    auto font = MakeFont();
    const auto& prepared = PrepareText(text, font, typeface);
    return {std::ceil(font.MeasureText(prepared)), std::ceil(font.GetBounds().GetHeight())};
}

float Label::MeasureText(const std::string& otherText) {
    auto font = MakeFont();
    return font.MeasureText(PrepareText(otherText, font, typeface));
}

// Skia measures top and ascent upwards as negative numbers, hence the absolute values. With a
// height of 20, glyph bounds 14 high and a top of -11, CenterGlyphBounds gives 3 + 11 = 14; with
// an ascent of -10, CenterAscent gives 5 + 10 = 15.
float Label::GetBaseline(float height) const {
    const auto font = MakeFont();
    const auto metrics = font.GetMetrics();
    switch (baselinePlacement) {
    case BaselinePlacement::CenterGlyphBounds:
        return (height - font.GetBounds().GetHeight()) * 0.5f + std::abs(metrics.top);
    case BaselinePlacement::CenterAscent:
        return (height - std::abs(metrics.ascent)) * 0.5f + std::abs(metrics.ascent);
    default: return height * 0.5f;
    }
}

void Label::Draw(DrawContext& context, const Rect& viewBounds) {
    // Indexed by the alignment, so the order must stay that of TextAlignment. The cast to
    // DrawContext::TextAlign below relies on the numbering too.
    const float anchors[] = {0, viewBounds.width * 0.5f, viewBounds.width};
    context.antiAlias = true;
    context.strokeColor = textColor;
    context.DrawText(
        typeface, GetShownText(viewBounds.width),
        {std::round(anchors[static_cast<std::size_t>(alignment)]), GetBaseline(viewBounds.height)},
        static_cast<DrawContext::TextAlign>(alignment));
}

void Label::DrawBackground(DrawContext& context, const std::optional<Color>& background,
                           const std::optional<Color>& border) const {
    // Inset by 1, so a border of width 1, centred on this edge, covers 0.5 to 1.5 and stays inside
    // the view. A view no more than 2 wide or high gets no background at all.
    const Rect inner{1, 1, GetBounds().width - 2, GetBounds().height - 2};
    if (!(inner.width > 0 && inner.height > 0))
        return;
    context.antiAlias = true;
    if (background) {
        context.fillColor = *background;
        context.FillRect(inner);
    }
    if (border) {
        context.strokeColor = *border;
        context.opacity = border->alpha;
        context.strokeWidth = 1;
        context.StrokeRect(inner);
    }
}

std::string Label::GetShownText(float width) {
    if (!truncation)
        return text; // for which the context finds the right font itself
    auto font = MakeFont();
    const std::string whole = PrepareText(text, font, typeface);
    const auto fits = [&font, width](const std::string& part) { return font.MeasureText(part) <= width; };
    if (fits(whole))
        return whole;
    // Where even the ellipsis is too wide, nothing is drawn.
    if (!fits(std::string(Ellipsis)))
        return {};

    // Adds characters at the start or at the end, by turns for an ellipsis in the middle.
    std::size_t head = 0, tail = whole.size();
    const auto join = [&whole](std::size_t headEnd, std::size_t tailStart) {
        return whole.substr(0, headEnd).append(Ellipsis) + whole.substr(tailStart);
    };
    bool growsHead = truncation != TextTruncationMode::EllipsizeBeginning;
    // The kept text is what lies before head and from tail on. The joined string is measured each
    // time, and the first character that doesn't fit ends the loop, even if one on the other side
    // would. With "abcdef", an ellipsis in the middle and room for three letters beside it, a, f
    // and b are added, which gives "ab…f".
    while (head < tail) {
        const auto newHead = growsHead ? Platform::GetCharacterEnd(whole, head) : head;
        const auto newTail = growsHead ? tail : Platform::GetPreviousCharacter(whole, tail);
        if (!fits(join(newHead, newTail)))
            break;
        head = newHead;
        tail = newTail;
        if (truncation == TextTruncationMode::EllipsizeCenter)
            growsHead = !growsHead;
    }
    return join(head, tail);
}

} // namespace Kelvane::Primitive
