// How a window takes part in painting, and which cursor shows over it.
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Cursor.h"
#include "Canvas/UI/CursorShape.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Native/DragInfo.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Window.h"
#include "Canvas/UI/WindowReference.h"

namespace UI {

// Children are drawn in list order, so later ones cover earlier ones. The self reference is asked
// before the list is read again, because a child's drawing may delete this window as well.
void Window::Draw(DrawContext& context) {
    const Point offset = frame ? frame->GetDrawingOffset() : Point();
    const Rect area = GetFrameRect().Moved(offset).Intersected(context.GetClipRect());
    const WindowReference self(this);
    // By index, since a child may remove itself or another one as it draws.
    for (std::size_t i = 0; self.Get() && i < children.size(); ++i) {
        Window& child = *children[i];
        if (child.visible && child.effectiveAlpha != 0 && child.GetFrameRect().Moved(offset).Intersects(area))
            DrawChild(context, child);
    }
}

void Window::DrawChild(DrawContext& context, Window& child) {
    const Point offset = child.frame ? child.frame->GetDrawingOffset() : Point();
    Canvas* canvas = child.frame ? child.frame->GetCanvas() : nullptr;
    const Rect formerClip = context.GetClipRect();
    const Point formerOrigin = context.GetOrigin();
    Rect clip = formerClip;
    // Keeps a child inside its parent even where the context's clip is wider: a child from 50 to
    // 150 in a parent from 0 to 100 is drawn from 50 to 100.
    if (child.parent)
        clip = clip.Intersected(child.parent->GetFrameRect().Moved(offset));

    if (canvas)
        canvas->GetDrawingStack().push_back(&child);
    // Runs even if drawing throws. The child may be deleted by then, so its address is compared
    // but not dereferenced, and the stack is popped only if the child is still on top.
    const Util::ScopeGuard restore([&] {
        context.SetClipRect(formerClip);
        context.SetOrigin(formerOrigin);
        if (canvas && !canvas->GetDrawingStack().empty() && canvas->GetDrawingStack().back() == &child)
            canvas->GetDrawingStack().pop_back();
    });
    context.SetClipRect(clip.Intersected(child.GetFrameRect().Moved(offset)));
    context.SetOrigin(child.position + offset);
    child.Draw(context);
}

// The override is relative to the window: left 2 in a window at x 30 becomes 32.
Rect Window::GetFocusRect() const {
    const auto override = GetProperty<checked_value<Rect>>("Focus Rect Override");
    return override ? override.Get().Moved(position) : GetFrameRect();
}

// Purely horizontal movement is left unhandled; in a diagonal one only deltaY counts.
bool Window::OnMouseWheel(Point point, unsigned flags, float deltaX, float deltaY) {
    if (deltaX != 0 && deltaY == 0)
        return false;
    return OnScrollSteps(point, RoundToInt(deltaY), flags);
}

unsigned Window::OnDragEnter(Point, Native::DragInfo& drag) {
    return drag.GetSourceOperations() & DragOperation::Copy;
}

unsigned Window::OnDragOver(Point, Native::DragInfo& drag) {
    return drag.GetSourceOperations() & DragOperation::Copy;
}

void Window::SetAcceptedDragTypes(std::set<String> types) {
    acceptedDragTypes = std::move(types);
    // Told after the new types are stored, so that the frame can read them from the window.
    if (frame)
        frame->UpdateWindowDragTypes(this);
}

void Window::SetCursor(const Cursor& newCursor, bool force) {
    const Cursor former = cursor ? *cursor : Cursor();
    if (!force && former.GetShape() == newCursor.GetShape() && former.GetBadge() == newCursor.GetBadge())
        return;
    // An arrow is stored as no cursor at all, which ApplyCursor turns back into the arrow.
    if (newCursor.GetShape() == CursorShape::Arrow) {
        cursor.reset();
    } else {
        cursor = std::make_unique<Cursor>(newCursor);
        ownsCursor = true;
    }
    if (!frame || !frame->GetNativeView())
        return;

    // A window that has captured the mouse decides the cursor wherever the mouse is.
    bool shows = frame->GetCaptureWindow() == this;
    if (!shows) {
        const Point mouse = Native::GetPlatformSupportFactory().GetMousePosition(*frame);
        if (frame->GetCaptureWindow() || !GetFrameRect().Contains(mouse))
            return;
        // Raised just for the lookup and then put back, so that the false set by ResetCursor
        // outlasts it.
        const bool ownedBefore = std::exchange(ownsCursor, true);
        shows = frame->FindCursorWindow(mouse) == this;
        ownsCursor = ownedBefore;
    }
    // By now the mouse is over this window or captured by it, so force overrides only the result
    // of the lookup.
    if (shows || force)
        ApplyCursor();
}

void Window::ApplyCursor() const {
    if (cursor)
        cursor->Apply();
    else
        Cursor::ApplyArrow();
}

// Going through SetCursor updates the screen at once where this window's cursor shows. If the
// cursor already equals the default, only the flag changes.
void Window::ResetCursor() {
    ownsCursor = false;
    SetCursor(Cursor());
}

} // namespace UI
