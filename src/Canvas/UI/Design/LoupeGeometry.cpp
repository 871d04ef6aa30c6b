/*
 * Works out which cells of a frame a magnified view shows, and converts points between the two.
 * Update sets the zoom, source area and view that GetOutline and ToFrame read, so it has to run
 * before them. PickAt and MeasureTo then move the measured corners, which an Update without a
 * mouse keeps only while both lie in the shown area.
 */
#include "Canvas/UI/Design/LoupeGeometry.h"

#include <algorithm>

namespace UI {

namespace {

constexpr int sideMargins = 8, controlsHeight = 234, controlsBelowView = 230;

Point ClampInto(const Rect& rect, Point point) {
    return {std::max(rect.left, std::min(point.m_x, rect.right)),
            std::max(rect.top, std::min(point.m_y, rect.bottom))};
}

// The first of count cells: around the centre, or keeping the end that is nearer to what is measured.
int PlaceStart(int centre, int count, int measuredMiddle, int formerFirst, int formerLast) {
    // With cells 10 to 29 shown and room for 10 after zooming, a middle left of the centre keeps
    // 10 as the first cell. One right of it keeps 29 as the last, so the start is 29 - 10 + 1 =
    // 20.
    if (measuredMiddle < centre)
        return formerFirst;
    if (measuredMiddle > centre)
        return formerLast - count + 1;
    return centre - count / 2;
}

} // namespace

bool LoupeGeometry::Update(Size loupe, Size frame, int newZoom, std::optional<Point> mouse) {
    int columns = (loupe.m_xWidth - sideMargins) / newZoom,
        rows = (loupe.m_yHeight - controlsHeight) / newZoom;
    if (columns <= 0 || rows <= 0 || frame.IsEmpty())
        return false;
    columns = std::min(columns, frame.m_xWidth);
    rows = std::min(rows, frame.m_yHeight);
    const Rect whole = Rect::At({}, frame);

    cursor = ClampInto(whole, mouse.value_or(cursor));
    if (mouse)
        centre = cursor;
    Point start = centre - Point{columns / 2, rows / 2};
    // Only zooming in while frozen shifts the area towards what is measured, as fewer cells fit
    // then.
    if (!mouse && zoom < newZoom) {
        const Rect measured = GetMeasured();
        const Point middle =
            measured.GetPosition() + Point{measured.GetWidth() / 2, measured.GetHeight() / 2};
        start = {PlaceStart(centre.m_x, columns, middle.m_x, sourceArea.left, sourceArea.right),
                 PlaceStart(centre.m_y, rows, middle.m_y, sourceArea.top, sourceArea.bottom)};
        centre = start + Point{columns / 2, rows / 2};
    }
    zoom = newZoom;
    // Columns and rows were limited to the frame above, so the upper bounds can't be negative.
    start = ClampInto({0, frame.m_xWidth - columns, 0, frame.m_yHeight - rows}, start);
    sourceArea = Rect::At(start, {columns, rows});
    // The frame may have become smaller meanwhile.
    centre = ClampInto(sourceArea, centre);
    if (!sourceArea.Contains(cursor) || !sourceArea.Contains(anchor))
        cursor = anchor = centre;
    if (mouse)
        anchor = cursor;

    const Size view{columns * zoom, rows * zoom};
    viewRect = Rect::At(
        {(loupe.m_xWidth - view.m_xWidth) / 2, (loupe.m_yHeight - controlsBelowView - view.m_yHeight) / 2},
        view);
    return true;
}

Rect LoupeGeometry::GetMeasured() const {
    return {std::min(cursor.m_x, anchor.m_x), std::max(cursor.m_x, anchor.m_x),
            std::min(cursor.m_y, anchor.m_y), std::max(cursor.m_y, anchor.m_y)};
}

Rect LoupeGeometry::GetOutline() const {
    const Rect measured = GetMeasured().Moved(Point() - sourceArea.GetPosition());
    return Rect::At(viewRect.GetPosition() + Point{measured.left * zoom, measured.top * zoom},
                    {measured.GetWidth() * zoom, measured.GetHeight() * zoom});
}

Point LoupeGeometry::ToFrame(Point viewPoint) const {
    const Point inView = viewPoint - viewRect.GetPosition();
    // The zoom is 0 until the first successful Update, which would divide by zero.
    const Point cell{inView.m_x / std::max(1, zoom), inView.m_y / std::max(1, zoom)};
    // A drag beyond the view measures up to its edge.
    return ClampInto(sourceArea, sourceArea.GetPosition() + cell);
}

void LoupeGeometry::PickAt(Point viewPoint) { cursor = anchor = ToFrame(viewPoint); }

void LoupeGeometry::MeasureTo(Point viewPoint) { anchor = ToFrame(viewPoint); }

} // namespace UI
