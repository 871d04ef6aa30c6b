/*
 * Decides once, when a cursor is made, whether the system or a picture of our own provides it;
 * Apply then hands the result to the platform. A system cursor is preferred, and a picture is
 * looked up only if there is none for the shape or the platform lacks it.
 */
#include "Canvas/UI/Cursor.h"

#include "Canvas/UI/CursorImages.h"
#include "Canvas/UI/CursorShape.h"
#include "Canvas/UI/Native/PlatformSupport.h"

namespace UI {

namespace {

Cursor::SystemCursor GetSystemCursor(CursorShape shape) {
    using enum Cursor::SystemCursor;
    switch (shape) {
    case CursorShape::Arrow:
    case CursorShape::Hourglass: return Arrow;
    case CursorShape::Hand: return PointingHand;
    case CursorShape::ArrowAll:
    case CursorShape::HandGrabOpen: return OpenHand;
    case CursorShape::ArrowNESW:
    case CursorShape::ArrowNWSE:
    case CursorShape::HandGrabClosed: return ClosedHand;
    case CursorShape::ArrowNS: return ResizeUpDown;
    case CursorShape::ArrowWE: return ResizeLeftRight;
    case CursorShape::IBeam: return IBeam;
    case CursorShape::HBeam: return VerticalIBeam;
    case CursorShape::Cross: return Crosshair;
    default: return None;
    }
}

} // namespace

Cursor::Cursor() : Cursor(CursorShape::Arrow) {}

// The free function needs its qualifier, since the member of the same name hides it.
Cursor::Cursor(CursorShape cursorShape, Badge cursorBadge)
    : shape(cursorShape), badge(cursorBadge), systemCursor(UI::GetSystemCursor(shape)) {
    // Returning here means that a system cursor is shown without its badge.
    if (systemCursor != SystemCursor::None &&
        Native::GetPlatformSupportFactory().HasSystemCursor(systemCursor))
        return;
    resource = GetCursorImage(shape, badge);
    systemCursor = SystemCursor::None;
}

void Cursor::Apply() const {
    // With neither a picture nor a system cursor, the one on the screen stays.
    if (resource || systemCursor != SystemCursor::None)
        Native::GetPlatformSupportFactory().SetCursor(*this);
}

void Cursor::ApplyArrow() { Cursor().Apply(); }

Point Cursor::GetMouseScreenPosition() {
    return Native::GetPlatformSupportFactory().GetMouseScreenPosition();
}

} // namespace UI
