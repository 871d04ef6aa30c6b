// What design mode draws over the frame.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Design/Design.h"
#include "Canvas/UI/Design/DesignAid.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Image.h"
#include "Canvas/UI/LayoutSaveMode.h"
#include "Canvas/UI/Text/Font.h"

#include <algorithm>

namespace UI {

namespace {

constexpr std::uint32_t white = 0xFFFFFFFF, cyan = 0xFF00FFFF, red = 0xFFFF0000, yellow = 0xFFFFFF00,
                        green = 0xFF00FF00, grey = 0xFFC8C8C8, black = 0xFF000000;
constexpr std::uint8_t opaque = 255, lineOpacity = 136, labelOpacity = 187;

// Lets loops over bothAxes serve both directions: along is the coordinate on the axis itself,
// across the other one. Along 10 and across 3 give {10, 3} for Axis::X and {3, 10} for Axis::Y.
constexpr Point MakePoint(Axis axis, int along, int across) {
    return axis == Axis::X ? Point{along, across} : Point{across, along};
}

void Fill(DrawContext& context, const Rect& rect, std::uint32_t color, std::uint8_t opacity = opaque) {
    context.DrawRect(rect, ShapeStyle::Filled, color, opacity);
}

// Draws a line across the axis, at a position on it.
void DrawLineAt(DrawContext& context, Axis axis, int position, Span across, std::uint32_t color,
                std::uint8_t opacity = opaque, bool antialiased = false) {
    context.DrawLine(MakePoint(axis, position, across.first), MakePoint(axis, position, across.last), color,
                     antialiased, opacity, 1);
}

void DrawDotsAt(DrawContext& context, Axis axis, int position, Span across, std::uint8_t opacity) {
    context.DrawDottedLine(axis == Axis::X, position, across.first, across.last, white, opacity);
}

Rect MakeSquare(Point centre) { return Rect::At(centre.m_x - 2, centre.m_y - 2, 5, 5); }

} // namespace

// Later steps paint over earlier ones, so the guide image lies at the bottom and the rubber band
// on top.
void Design::DrawOverlay(DrawContext& context) {
    if (!active)
        return;
    if (guideImage)
        context.DrawImage(*guideImage, {}, guideImageAlpha);
    if (showCrosshair)
        for (const Axis axis : bothAxes)
            Fill(context, GetStrip(axis, {Get(crosshair, axis), Get(crosshair, axis)}), white);
    DrawGuides(context);
    DrawGrids(context);
    for (DesignItem* item : selection)
        DrawSelected(context, *item);
    if (hoverTarget && !dragStart)
        context.DrawRect(GetFrameRect(*hoverTarget).Inset(-1), ShapeStyle::Outline, white, opaque);
    // A set measureAnchor takes precedence over hoverTarget.
    if (DesignItem* reference = measureAnchor ? measureAnchor : hoverTarget)
        DrawMarkers(context, *reference);
    DrawRubberBand(context);
}

void Design::DrawGuides(DrawContext& context) const {
    for (const Axis axis : bothAxes) {
        const Guides& list = GetGuides(axis);
        const int end = GetFrameSpan(GetOther(axis)).GetLength();
        for (std::size_t i = 0; i < list.positions.size(); ++i) {
            const int position = list.positions[i];
            const bool isSelected = list.selected.contains(i);
            DrawLineAt(context, axis, position, {0, end}, isSelected ? cyan : white);
            // The squares are centred so that they end flush with the frame: with a length of 600
            // they cover 0 to 4 and 595 to 599.
            if (isSelected)
                for (const int centre : {2, end - 3})
                    Fill(context, MakeSquare(MakePoint(axis, position, centre)), cyan);
        }
    }
}

void Design::DrawGrids(DrawContext& context) const {
    if (!aid)
        return;
    for (const auto& grid : aid->GetOverlayGrids())
        for (const Axis axis : bothAxes) {
            // A step of zero or less would keep the loop below from ending, so it counts as 1.
            const int step = std::max(1, axis == Axis::X ? grid.columnStep : grid.rowStep);
            for (int position = 0; position <= GetFrameSpan(axis).last; position += step)
                DrawLineAt(context, axis, position, {0, GetFrameSpan(GetOther(axis)).GetLength()}, grid.color,
                           aid->GetGridOpacity(), true);
        }
}

void Design::DrawExtensionLines(DrawContext& context, const Rect& rect) const {
    const Rect outline = rect.Inset(-1);
    for (const Axis axis : bothAxes) {
        const Span across = GetSpan(outline, GetOther(axis));
        const int end = GetFrameSpan(GetOther(axis)).GetLength();
        // Dots run from the frame's edges up to the outline and leave the window itself clear. A
        // window from 20 to 49 has its outline at 19 and 50, so the dots run from 0 to 19 and from
        // 50 to the end.
        const auto extend = [&](int position) {
            DrawDotsAt(context, axis, position, {0, across.first}, lineOpacity);
            DrawDotsAt(context, axis, position, {across.last, end}, lineOpacity);
        };
        if (showCenterLines)
            extend(GetSpan(outline, axis).GetCentre());
        if (showEdgeLines) {
            extend(GetSpan(rect, axis).first);
            extend(GetSpan(rect, axis).last);
        }
    }
}

void Design::DrawSelected(DrawContext& context, DesignItem& item) const {
    const Rect rect = GetFrameRect(item);
    // Extension lines have switches of their own and can appear even when the outlines are off.
    DrawExtensionLines(context, rect);
    if (!showSelectionOutlines)
        return;
    // NoSave is tested first, so such an item shows red even if the factory made it.
    const std::uint32_t color = item.GetDynamicLayout() == LayoutSaveMode::NoSave ? red
                                : item.IsCreatedByFactory()                       ? cyan
                                                                                  : yellow;
    const Rect outline = rect.Inset(-1);
    context.DrawRect(outline, ShapeStyle::Outline, color, opaque);
    // Two pixels inside the outline, so that the outer side of each 5-pixel square falls on it: a
    // window from 10 to 59 has its outline at 9 and 60 and its squares over 9 to 13 and 56 to 60.
    const Rect centres = outline.Inset(2);
    for (const int x : {centres.left, centres.right})
        for (const int y : {centres.top, centres.bottom})
            Fill(context, MakeSquare({x, y}), color);
    for (const Axis axis : bothAxes) {
        // Squares in the middle of two opposite sides mark a direction in which the size isn't
        // fixed.
        if (axis == Axis::X ? item.IsWidthFixed() : item.IsHeightFixed())
            continue;
        const Span ends = GetSpan(centres, axis);
        for (const int end : {ends.first, ends.last})
            Fill(context, MakeSquare(MakePoint(axis, end, GetSpan(outline, GetOther(axis)).GetCentre())),
                 color);
    }
}

void Design::DrawMarkers(DrawContext& context, DesignItem& reference) const {
    // The reference may itself be selected, and is then skipped.
    for (const Axis axis : bothAxes)
        for (DesignItem* item : selection)
            if (item != &reference)
                DrawMarker(context, axis, GetFrameRect(reference), GetFrameRect(*item));
}

// Draws green lines between the two where they align on the axis, else a dotted one, and the distance.
void Design::DrawMarker(DrawContext& context, Axis axis, const Rect& anchor, const Rect& other) const {
    const Span a = GetSpan(anchor, axis), b = GetSpan(other, axis);
    const Span acrossA = GetSpan(anchor, GetOther(axis)), acrossB = GetSpan(other, GetOther(axis));
    // The pixels strictly between the two on the other axis, whichever comes first: 10 to 19 and
    // 30 to 39 give 20 to 29, a distance of 10. Windows that touch give 0.
    const Span gap{std::min(acrossA.last, acrossB.last) + 1, std::max(acrossA.first, acrossB.first) - 1};
    std::vector<int> positions;
    // Windows of equal size that line up match at the start, the centre and the end, and get three
    // lines.
    for (const auto& [first, second] :
         {std::pair(a.first, b.first), std::pair(a.GetCentre(), b.GetCentre()), std::pair(a.last, b.last)})
        if (first == second)
            positions.push_back(first);
    const bool isAligned = !positions.empty();
    if (isAligned) {
        for (const int position : positions)
            DrawLineAt(context, axis, position, gap, green);
    } else {
        // Without alignment, a line is drawn only if the spans share a position on the axis and
        // the windows don't intersect.
        if (std::max(a.first, b.first) > std::min(a.last, b.last) || anchor.Intersects(other))
            return;
        // The anchor's centre, moved into the other window's span if it lies outside. With 0 to
        // 100 and 70 to 120 the centre 50 becomes 70, a position both windows share.
        positions.push_back(std::clamp(a.GetCentre(), b.first, b.last));
        DrawDotsAt(context, axis, positions[0], gap, opaque);
    }
    // With one window inside the other there is no gap to label; green lines drawn above remain.
    if (anchor.Contains(other) || other.Contains(anchor))
        return;
    const Font& font = *frame.GetCanvas()->GetFont(1);
    const String text = String::FromInt(gap.GetLength());
    const Size size{font.GetStringWidth(text, context.GetScaleFactor()), font.GetHeight()};
    const int middle = (gap.first + gap.last) / 2;
    // The text stands left of a vertical line and above a horizontal one, in the middle of the
    // gap. If several positions match, the first one carries it.
    const Point place = axis == Axis::X
                            ? Point{positions[0] - 5 - size.m_xWidth, middle - size.m_yHeight / 2}
                            : Point{middle - size.m_xWidth / 2, positions[0] - 2 - size.m_yHeight};
    Fill(context, Rect::At(place.m_x - 2, place.m_y, size.m_xWidth + 4, size.m_yHeight), black, labelOpacity);
    context.DrawString(font, place, text, isAligned ? green : white, opaque);
}

void Design::DrawRubberBand(DrawContext& context) const {
    const auto band = GetRubberBand();
    if (!band)
        return;
    context.DrawRect(*band, ShapeStyle::Outline, grey, opaque);
    if (band->GetWidth() == 1 && band->GetHeight() == 1)
        return;
    const Font& font = *frame.GetCanvas()->GetFont();
    const String text = String::FromInt(band->GetWidth()) + " x " + String::FromInt(band->GetHeight());
    const int width = font.GetStringWidth(text, context.GetScaleFactor());
    // Centres the label, which is the text plus 2 pixels on each side. InvalidateRubberBand
    // repaints the same rows, so the two have to change together.
    const int left = GetSpan(*band, Axis::X).GetCentre() - (width + 4) / 2;
    Fill(context, {left, left + width + 3, band->bottom + 2, band->bottom + 14}, black, lineOpacity);
    context.DrawString(font, {left + 2, band->bottom + 2}, text, white, opaque);
}

} // namespace UI
