/*
 * Draws a flat scroll bar as two rounded rectangles and registers it as the factory's default
 * during static initialization. Draw takes the track from GetTrackRect and the thumb's offset and
 * length from the base class, so the thumb follows whatever range was set there.
 */
#include "Canvas/UI/Widgets/Scrolling/SimpleScrollBar.h"

#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/WidgetFactory.h"

namespace UI {

namespace {

constexpr int thickness = 12, cornerRadius = 3;
constexpr int endMargin = 2, sideMargin = 3; // of the track

constexpr unsigned defaultTrackColor = 0xFFD5D5D5, defaultThumbColor = 0xFF7F7F7F;

// The value is not used; its initializer is there to register the function.
const bool isDefault = [] {
    WidgetFactory::GetDefault().createScrollBar = [](Frame* frame, Window* parent, const String& name,
                                                     Orientation orientation) -> ScrollBar* {
        return new SimpleScrollBar(frame, parent, name, orientation);
    };
    return true;
}();

} // namespace

SimpleScrollBar::SimpleScrollBar(Frame* windowFrame, Window* windowParent, String windowName,
                                 Orientation barOrientation)
    : ScrollBar(windowFrame, windowParent, std::move(windowName), barOrientation) {
    const bool isHorizontal = barOrientation == Orientation::Horizontal;
    // Only the length is left to the owner; the size across the bar is set here and marked as
    // fixed.
    SetWindowRect(GetRect().left, GetRect().top, isHorizontal ? GetWidth() : thickness,
                  isHorizontal ? thickness : GetHeight());
    (isHorizontal ? fixedHeight : fixedWidth) = true;
}

Rect SimpleScrollBar::GetTrackRect() const {
    const bool isHorizontal = GetOrientation() == Orientation::Horizontal;
    const int x = isHorizontal ? endMargin : sideMargin, y = isHorizontal ? sideMargin : endMargin;
    // Right and bottom belong to the rectangle, hence the -1: a vertical bar 12 wide has its track
    // in columns 3 to 8.
    return {x, GetWidth() - 1 - x, y, GetHeight() - 1 - y};
}

void SimpleScrollBar::Draw(DrawContext& context) {
    const std::uint8_t opacity = GetEffectiveAlpha();
    const Rect track = GetTrackRect();
    context.DrawRoundRect(track, cornerRadius, ShapeStyle::Filled,
                          ResolvePaletteColor("SliderColor").value_or(defaultTrackColor), opacity);
    if (!GetRange().IsValid() || GetThumbLength() <= 0)
        return;
    Rect thumb = track;
    const bool isHorizontal = GetOrientation() == Orientation::Horizontal;
    // A reference into the thumb, so the end below is computed from the shifted start: a track
    // from 2, an offset of 10 and a length of 20 give 12 to 31.
    int& start = isHorizontal ? thumb.left : thumb.top;
    start += GetThumbOffset();
    (isHorizontal ? thumb.right : thumb.bottom) = start + GetThumbLength() - 1;
    context.DrawRoundRect(thumb, cornerRadius, ShapeStyle::Filled,
                          ResolvePaletteColor("SliderHandleColor").value_or(defaultThumbColor), opacity);
}

} // namespace UI
