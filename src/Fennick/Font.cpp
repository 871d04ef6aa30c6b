/*
 * Measures and draws text for classic windows with the toolkit's typefaces. The constructor
 * resolves a description into a State once, and the state stays constant afterwards. MeasureString
 * and DrawString each copy its font and let Prepare transform the text and fit it to that copy, so
 * both work on the same prepared text. DrawString then turns the alignment into an anchor and a
 * baseline, draws into the buffer and returns the area of the text in whole pixels.
 */
#include "Fennick/Font.h"

#include "Canvas/UI/Graphics/DIBSection.h"
#include "Platform/Graphics/Canvas.h"

#include <cmath>

namespace Fennick {

namespace {

using Align = Platform::Graphics::Canvas::Align;

Align GetAlign(int horizontal) {
    return horizontal == 1 ? Align::Centre : horizontal == 2 ? Align::Right : Align::Left;
}

// The x position in the rectangle that a text is aligned to.
int GetAnchor(const UI::Rect& rect, int horizontal) {
    if (horizontal == 1)
        return rect.left + rect.GetWidth() / 2;
    return horizontal == 2 ? rect.right : rect.left;
}

// The baseline's y position relative to the point where the text is drawn.
float GetBaseline(const Platform::Graphics::Font::Metrics& metrics, const UI::TextAlignment& alignment) {
    // An empty rectangle means that the text is aligned to the drawing point itself, so nothing is
    // added for the rectangle.
    const UI::Rect& rect = alignment.rect;
    const bool hasRect = !rect.IsEmpty();
    switch (alignment.vertical) {
    case 0: return -metrics.ascent + static_cast<float>(hasRect ? rect.top : 0);
    case 1:
        // Centres the span from top to bottom. With top -12, bottom 4 and a rectangle from 10 to
        // 30, the baseline is 8 - 4 + 20 = 24, so the text spans 12 to 28 around the middle, 20.
        return (metrics.bottom - metrics.top) / 2 - metrics.bottom +
               static_cast<float>(hasRect ? rect.top + rect.GetHeight() / 2 : 0);
    case 2: return hasRect ? static_cast<float>(rect.bottom) - metrics.bottom : 0;
    default: return 0;
    }
}

} // namespace

Font::State Font::MakeState(const UI::FontDescription& description) {
    Kelvane::Typeface typeface;
    const std::string& name = description.name.GetBytes();
    if (description.name.EndsWith(".ttf"))
        typeface.families = {Kelvane::FontResource{name}};
    else
        typeface.families = {name};
    typeface.size = description.size;
    return {typeface, {Kelvane::ResolveTypeface(typeface), typeface.size}};
}

Font::Font(UI::Canvas* owner, const UI::FontDescription& given) : Font(owner, given, MakeState(given)) {}

// The base class is initialised before the member, so the metrics are read before newState is
// moved from. Ascent is negative above the baseline, hence the minus: -11.6 becomes 12.
Font::Font(UI::Canvas* owner, const UI::FontDescription& given, State newState)
    : UI::Font(owner, given, static_cast<int>(std::lround(-newState.font.GetMetrics().ascent)),
               static_cast<int>(std::lround(newState.font.GetMetrics().descent)),
               static_cast<int>(std::lround(newState.font.GetBounds().GetHeight()))),
      state(std::move(newState)) {}

std::string Font::Prepare(const String& text, Platform::Graphics::Font& font) const {
    const std::string shown = ApplyTextTransform(text).GetBytes();
    Kelvane::DrawsWithSkia scratch;
    return scratch.PrepareText(shown, font, state.typeface);
}

int Font::MeasureString(const String& text, float) const {
    // A copy, since Prepare may put another typeface into it, and the measuring below has to use
    // that one.
    Platform::Graphics::Font font = state.font;
    const std::string prepared = Prepare(text, font);
    return static_cast<int>(std::ceil(font.MeasureText(prepared)));
}

UI::Rect Font::DrawString(UI::Point point, const String& text, std::uint32_t color, std::uint8_t alpha,
                          UI::Rect clip, const std::shared_ptr<UI::Native::DIBSection>& buffer,
                          const UI::TextAlignment& alignment) const {
    const int anchor = alignment.rect.IsEmpty() ? 0 : GetAnchor(alignment.rect, alignment.horizontal);
    const int x = UI::WrapAdd(point.m_x, anchor);
    Platform::Graphics::Font font = state.font;
    const std::string prepared = Prepare(text, font);
    const auto metrics = font.GetMetrics();
    const float y = static_cast<float>(point.m_y) + GetBaseline(metrics, alignment);
    const Align align = GetAlign(alignment.horizontal);

    const auto clipRect = Platform::Graphics::Rect::FromXYWH(
        static_cast<float>(clip.left), static_cast<float>(clip.top), static_cast<float>(clip.GetWidth()),
        static_cast<float>(clip.GetHeight()));
    UI::BufferCanvas target = Kelvane::MakeSkiaSurface({clipRect}, buffer);
    // The top byte of the colour is replaced by alpha: 0x00336699 with alpha 0x80 gives
    // 0x80336699.
    target->DrawText(prepared, {static_cast<float>(x), y}, font,
                     {.color = (color & 0xFFFFFF) | std::uint32_t(alpha) << 24}, align);

    const int width = static_cast<int>(std::ceil(font.MeasureText(prepared)));
    const int rows = static_cast<int>(std::ceil(font.GetBounds().GetHeight()));
    // An odd width is rounded up before halving, so a centred text 7 wide starts at x - 4.
    const int left = align == Align::Left ? x : align == Align::Right ? x - width : x - (width + 1) / 2;
    return UI::Rect::At(left, static_cast<int>(std::floor(y + metrics.top)), width, rows);
}

} // namespace Fennick
