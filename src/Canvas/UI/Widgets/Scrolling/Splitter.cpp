/*
 * Turns a mouse drag into requests for a new edge position, without moving the window itself. A
 * press records where the splitter was grabbed and captures the mouse; moves and the release count
 * only while that capture lasts. Report then sends Moved and Dragged, during the drag if live,
 * otherwise once at the release.
 */
#include "Canvas/UI/Widgets/Scrolling/Splitter.h"

#include "Canvas/UI/Cursor.h"
#include "Canvas/UI/CursorShape.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"

namespace UI {

Splitter::Splitter(Frame* windowFrame, Window* windowParent, String windowName, Orientation barOrientation,
                   bool isLive)
    : Window(windowFrame, windowParent, std::move(windowName)), orientation(barOrientation), live(isLive) {
    constexpr int thickness = 3;
    const bool isHorizontal = orientation == Orientation::Horizontal;
    SetWindowRect(GetRect().left, GetRect().top, isHorizontal ? thickness : GetWidth(),
                  isHorizontal ? GetHeight() : thickness);
    (isHorizontal ? fixedWidth : fixedHeight) = true;
    SetCursor(isHorizontal ? CursorShape::ArrowWE : CursorShape::ArrowNS);
}

void Splitter::Draw(DrawContext& context) {
    context.DrawRect(GetClientRect(), ShapeStyle::Filled, GetFillColor(), GetEffectiveAlpha());
}

void Splitter::Report(Point point) {
    // The point is relative to the splitter, so its own edge is added: at 100, grabbed at 1, with
    // the mouse at 21, the request is for 120.
    const int grabbed =
        orientation == Orientation::Horizontal ? point.m_x + GetRect().left : point.m_y + GetRect().top;
    const auto alive = GetToken();
    Moved(this, grabbed - grabOffset);
    if (!alive.expired())
        Dragged();
}

bool Splitter::OnMouseDown(Point point, unsigned) {
    grabOffset = orientation == Orientation::Horizontal ? point.m_x : point.m_y;
    if (GetFrame())
        GetFrame()->SetCapture(this);
    return true;
}

bool Splitter::OnMouseMove(Point point, unsigned) {
    if (!GetFrame() || GetFrame()->GetCaptureWindow() != this)
        return false;
    if (live)
        Report(point);
    return true;
}

bool Splitter::OnMouseUp(Point point, unsigned) {
    if (!GetFrame() || GetFrame()->GetCaptureWindow() != this)
        return true;
    // Released before reporting, because a handler may destroy the splitter.
    GetFrame()->ReleaseCapture();
    if (!live)
        Report(point);
    return true;
}

} // namespace UI
