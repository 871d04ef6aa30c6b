/*
 * Draws a frame in one of several styles along a rectangle of a window. Plain styles are single
 * calls to the context, while shadows are tables of lines whose ends are tied to the edges, so one
 * table serves rectangles of different sizes. What reaches the screen is the product of the
 * colour's alpha, the line's strength and the window's own alpha. The window is held by reference
 * and must outlive the object.
 */
#include "Canvas/UI/Widgets/Scrolling/Borders.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Window.h"
#include "VyxBase/Property/PropertySerializer.h"

#include <cmath>
#include <span>
#include <utility>

namespace UI {

namespace {

// An end of a line: x and y points inwards from two of the edges.
struct Corner {
    enum Edge : std::uint8_t { Near, Far } horizontal, vertical;

    int x, y;

    // Offsets from a far edge are subtracted, so positive values point inwards on each side. In a
    // rectangle from 0 to 99, {Far, Near, 1, 3} is the point (98, 3).
    Point In(const Rect& rect) const {
        return {horizontal == Near ? rect.left + x : rect.right - x,
                vertical == Near ? rect.top + y : rect.bottom - y};
    }
};

struct Line {
    Corner from, to;
    int strength; // of 255
};

constexpr auto Near = Corner::Near, Far = Corner::Far;

// Four lines at the top, with the second the strongest, then two each at the bottom, the left and
// the right.
constexpr Line ShadowFromTop[]{
    {{Near, Near, 0, 0}, {Far, Near, 0, 0}, 220}, {{Near, Near, 0, 1}, {Far, Near, 0, 1}, 255},
    {{Near, Near, 0, 2}, {Far, Near, 0, 2}, 117}, {{Near, Near, 0, 3}, {Far, Near, 0, 3}, 29},
    {{Near, Far, 0, 0}, {Far, Far, 0, 0}, 91},    {{Near, Far, 0, 1}, {Far, Far, 0, 1}, 26},
    {{Near, Near, 0, 0}, {Near, Far, 0, 0}, 170}, {{Near, Near, 1, 0}, {Near, Far, 1, 0}, 56},
    {{Far, Near, 0, 0}, {Far, Far, 0, 0}, 170},   {{Far, Near, 1, 0}, {Far, Far, 1, 0}, 56},
};

// Three fading lines along the top and the left, and one faint line on the other sides. The starts
// are staggered, so that no point of the top left corner is painted twice, which would darken it.
constexpr Line ShadowFromTopLeft[]{
    {{Near, Near, 1, 0}, {Far, Near, 0, 0}, 128}, {{Near, Near, 2, 1}, {Far, Near, 0, 1}, 64},
    {{Near, Near, 3, 2}, {Far, Near, 0, 2}, 21},  {{Near, Far, 0, 0}, {Far, Far, 1, 0}, 21},
    {{Near, Near, 0, 0}, {Near, Far, 0, 0}, 128}, {{Near, Near, 1, 1}, {Near, Far, 1, 0}, 64},
    {{Near, Near, 2, 2}, {Near, Far, 2, 0}, 21},  {{Far, Near, 0, 0}, {Far, Far, 0, 0}, 21},
};

// These lie along the right and bottom edges, mostly in the two points that Draw leaves free
// beside the smaller frame. The last entry starts and ends at the same spot and is a single dot.
constexpr Line ShadowBottomRight[]{
    {{Near, Far, 4, 0}, {Far, Far, 4, 0}, 12}, {{Near, Far, 3, 1}, {Far, Far, 3, 1}, 39},
    {{Far, Near, 0, 4}, {Far, Far, 0, 3}, 12}, {{Far, Near, 1, 3}, {Far, Far, 1, 3}, 39},
    {{Far, Far, 2, 2}, {Far, Far, 2, 2}, 39},
};

constexpr unsigned CornerRadius = 2;

// Scales one strength by another, where 255 leaves it as it is: 128 and 64 give 32.
std::uint8_t Share(int of255, int whole) {
    return static_cast<std::uint8_t>(
        std::lround(static_cast<float>(of255) * static_cast<float>(whole) / 255));
}

} // namespace

Borders::Borders(Window& bordered, BorderStyle borderStyle, std::optional<unsigned> borderColor,
                 const Rect& place, std::optional<String> paletteEntry)
    : rect(place),
      color(borderColor),
      style(borderStyle),
      window(bordered),
      paletteColor(std::move(paletteEntry)) {
    ApplyAppearance();
    if (window.GetFrame() && window.GetFrame()->GetCanvas())
        window.GetFrame()->GetCanvas()->GetPropertySerializer().RegisterNamedEnumType<BorderStyle>(
            "Border Style", BorderStyleNames);
}

void Borders::ApplyAppearance() {
    // Without a palette entry the present colour stays, be it the constructor's, one set by the
    // window or one found earlier.
    if (const auto resolved = window.ResolvePaletteColor(paletteColor))
        color = resolved;
}

void Borders::Draw(DrawContext& context) const {
    if (!color)
        return;
    const int whole = window.GetEffectiveAlpha(), alpha = static_cast<int>(*color >> 24);
    const std::uint8_t opacity = Share(alpha, whole);
    // With a colour alpha of 128, a line of strength 220 and an opaque window, a line is drawn
    // with 110.
    const auto drawLines = [&](std::span<const Line> lines, unsigned lineColor, int strength) {
        for (const Line& line : lines)
            context.DrawLine(line.from.In(rect), line.to.In(rect), lineColor, false,
                             Share(Share(strength, line.strength), whole), 1);
    };
    const Rect inner{rect.left, rect.right - 2, rect.top, rect.bottom - 2};
    switch (style) {
    case BorderStyle::None: break;
    case BorderStyle::Outline: context.DrawRect(rect, ShapeStyle::Outline, *color, opacity); break;
    case BorderStyle::ShadowFromTop: drawLines(ShadowFromTop, *color, alpha); break;
    case BorderStyle::ShadowFromTopLeft: drawLines(ShadowFromTopLeft, *color, alpha); break;
    case BorderStyle::RoundedRect: context.DrawRoundRectFrame(rect, CornerRadius, 1, *color, opacity); break;
    case BorderStyle::RoundedRectShadowBottomRight:
        context.DrawRoundRectFrame(inner, CornerRadius, 1, *color, opacity);
        // This shadow is black at full strength whatever the frame's colour and its alpha; only
        // the window's alpha weakens it.
        drawLines(ShadowBottomRight, 0, 255);
        break;
    }
}

} // namespace UI
