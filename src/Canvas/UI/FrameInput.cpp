// Which window gets a mouse or key message, in which order.
#include "Canvas/UI/ActiveDialog.h"
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Cursor.h"
#include "Canvas/UI/DesignTools.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "VyxBase/Util/Types.h"

#include <algorithm>

namespace UI {
namespace {

// Finds the window whose cursor shows: the first owner of a cursor, or the innermost one inside it.
void TrackCursor(WindowReference& tracked, Window& window) {
    // Once a window is tracked, an owner elsewhere, such as a sibling behind it, can't replace it;
    // only one of its descendants can.
    if (window.OwnsCursor() && (!tracked.Get() || window.IsDescendantOf(tracked.Get())))
        tracked = &window;
}

} // namespace

void Frame::SetCapture(Window* window) {
    if (window == captureWindow)
        return;
    // The new capture is in place before the former window is told, so its handler sees the
    // current state. The cancelled mouse-up lets it end what it began with the press.
    const WindowReference former(std::exchange(captureWindow, window));
    if (former.Get())
        former.Get()->OnMouseUp({}, InputFlag::Cancelled);
}

void Frame::CancelCapture() { SetCapture(nullptr); }

bool Frame::deliverMouseMessageToPoint(MouseMessage message, Point viewPoint, unsigned flags, float deltaX,
                                       float deltaY) {
    if (!nativeView || !AcceptsInput())
        return false;
    const auto lifetime = GetToken();
    // From here on the point is in frame coordinates. With a content offset of (20, 30), the view
    // point (120, 80) becomes (100, 50), and a window at (90, 40) is given (10, 10).
    const Point point = viewPoint - contentOffset;
    const bool isPress = message == MouseMessage::LeftDown || message == MouseMessage::RightDown;
    // A press ends the use by keys; other messages leave the flag as it is.
    usedByKeys &= !isPress;
    if (canvas)
        canvas->ToolTipMouseEvent(this, message, point);
    // The host window is asked to become key before the press is delivered, because a SetFocus
    // from the press handler would only defer the focus while it isn't key.
    if (isPress && canvas && canvas->activateHostWindowOnFocus) {
        auto& platform = Native::GetPlatformSupportFactory();
        if (!platform.IsKeyWindow(nativeView))
            platform.MakeKeyWindow(nativeView);
    }
    // The token is checked on both sides of the call, since the tool tip, the activation and the
    // translation may each end the frame. True then tells the caller that nothing is left to do.
    if (lifetime.expired() || PreTranslateMouseMessage(message, point, flags, deltaX, deltaY) ||
        lifetime.expired())
        return true;
    // A dialog in transition holds back the mouse, but a window that has the capture still gets
    // the rest of its drag, including the release.
    if (IsDialogShown() && activeDialog->IsOpeningOrClosing() && !captureWindow)
        return false;
    if (IsDesignActive()) {
        design->HandleMouse(message, point);
        return true;
    }
    // Arms one hover update for this message. A move uses it up in deliverMouseExited; with the
    // mouse outside the view there is nothing to update.
    hoverUpdatePending = mouseInside;
    mousePoint = point;
    // Each new press forgets the last receiver. The double click that follows is swallowed if that
    // receiver has meanwhile gone, been hidden or moved away from the point.
    if (message == MouseMessage::LeftDown || message == MouseMessage::RightDown)
        pressedWindow.reset();
    else if ((message == MouseMessage::LeftDoubleClick || message == MouseMessage::RightDoubleClick) &&
             HasPressedWindowLeft(point))
        return true;

    bool handled = false;
    WindowReference cursorWindow;
    // The capturing window gets the message wherever the mouse is, even outside its rectangle, and
    // no other window is asked.
    if (captureWindow) {
        handled = deliverMouseToWindow(message, captureWindow, point - captureWindow->position, flags, deltaX,
                                       deltaY);
        if (!lifetime.expired())
            cursorWindow = captureWindow;
    } else if (message != MouseMessage::CursorUpdate) {
        FunctionWindowVisitor visitor(
            [&](Window& window) {
                // Taken before delivery because the handler may delete the window; pressedWindow
                // then holds an empty reference, which still records that someone took the press.
                const WindowReference receiver(&window);
                if (!deliverMouseToWindow(message, &window, point - window.position, flags, deltaX, deltaY))
                    return false;
                if (!lifetime.expired() &&
                    (message == MouseMessage::LeftDown || message == MouseMessage::RightDown))
                    pressedWindow = receiver;
                return true;
            },
            [&cursorWindow](Window& window) {
                TrackCursor(cursorWindow, window);
                return false;
            });
        handled = IsPointInVisibleWindow(point, visitor);
    }
    // The wheel may have scrolled something else under the mouse, and what a drag passes lights only at its
    // end.
    if ((message == MouseMessage::Wheel || message == MouseMessage::LeftUp ||
         message == MouseMessage::RightUp) &&
        !lifetime.expired() && !captureWindow && mouseInside && mousePoint == point)
        deliverMouseMessageToPoint(MouseMessage::Move, viewPoint,
                                   flags & ~(InputFlag::LeftButton | InputFlag::RightButton));
    // The move sent above can't lead to another one, as only the wheel and the releases send it.
    // Its result isn't used: the caller learns what became of the original message.
    if (lifetime.expired() || (message != MouseMessage::Move && message != MouseMessage::CursorUpdate))
        return handled;
    // ChooseCursor stands first so that the cursor is set even if the message has been handled
    // already.
    return ChooseCursor(cursorWindow.Get(), point) || handled;
}

// Whether the window of the first press has left the point: then the second press of a double click is for
// nobody, least of all for the window that is there now.
bool Frame::HasPressedWindowLeft(Point point) const {
    // No value means that no window took the press, so the double click may go to anyone. A value
    // with an empty reference means that the receiver was deleted, which counts as having left.
    if (!pressedWindow)
        return false;
    const Window* const window = pressedWindow->Get();
    return !window || window->frame != this || !window->IsEffectivelyVisible() ||
           !window->GetFrameRect().Contains(point);
}

// Whether a window of the frame has chosen the cursor.
bool Frame::ChooseCursor(const Window* cursorWindow, Point point) const {
    // A dialog that covers the point also covers the cursors behind it: the arrow shows unless the
    // cursor window is the dialog or lies inside it.
    const bool isBehindDialog = IsDialogShown() && activeDialog->GetFrameRect().Contains(point) &&
                                cursorWindow != activeDialog && cursorWindow &&
                                !cursorWindow->IsDescendantOf(activeDialog);
    if (!cursorWindow || isBehindDialog) {
        Cursor::ApplyArrow();
        return false;
    }
    cursorWindow->ApplyCursor();
    return true;
}

bool Frame::deliverMouseToWindow(MouseMessage message, Window* window, Point point, unsigned flags,
                                 float deltaX, float deltaY) {
    const auto lifetime = GetToken();
    const WindowReference receiver(window);
    // The redirect is asked first, and the window itself only if that declines. The point goes
    // through frame coordinates: (5, 5) in a window at (100, 40) is (15, 15) for a redirect at
    // (90, 30). A redirect may have its own, which the recursion follows.
    if (Window* redirect = window->messageRedirect.Get())
        if (deliverMouseToWindow(message, redirect, point + window->position - redirect->position, flags,
                                 deltaX, deltaY))
            return true;
    // If the frame is gone, true stops the callers from touching it. If only the window is gone,
    // false lets them go on to the next one.
    if (lifetime.expired() || !receiver.Get())
        return lifetime.expired();
    switch (message) {
    case MouseMessage::LeftDown: return window->OnMouseDown(point, flags);
    case MouseMessage::LeftUp: return window->OnMouseUp(point, flags);
    case MouseMessage::LeftDoubleClick: return window->OnDoubleClick(point, flags);
    case MouseMessage::RightDown: return window->OnRightMouseDown(point, flags);
    case MouseMessage::RightUp: return window->OnRightMouseUp(point, flags);
    case MouseMessage::RightDoubleClick: return window->OnRightDoubleClick(point, flags);
    case MouseMessage::Wheel: return window->OnMouseWheel(point, flags, deltaX, deltaY);
    case MouseMessage::Move:
        // Hover comes first, so leave and enter messages precede the move itself. Adding the
        // position turns the point back into frame coordinates, and the handlers may delete the
        // receiver, hence the check after it.
        deliverMouseExited(point + window->position, flags, false);
        if (lifetime.expired() || !receiver.Get())
            return lifetime.expired();
        // Without a pressed button, only the capturing window and those that ask for moves get
        // them; the others count as not having handled the message.
        if ((flags & (InputFlag::LeftButton | InputFlag::RightButton)) || window == captureWindow ||
            window->wantsMouseMoves)
            return window->OnMouseMove(point, flags);
        return false;
    case MouseMessage::CursorUpdate: break;
    }
    return false;
}

bool Frame::IsPointInVisibleWindow(Point point, WindowVisitor& visitor) {
    // A modal dialog keeps the visit inside its own tree; under any other dialog, all top-level
    // windows take part.
    if (IsDialogShown() && activeDialog->IsModal())
        return VisitWindow(activeDialog, point, visitor);
    return VisitChildren(topLevelWindows, point, visitor);
}

bool Frame::VisitWindow(Window* window, Point point, WindowVisitor& visitor) {
    // The point must also lie in the frame's own area, so the part of a window that hangs over the
    // edge gets nothing.
    if (!window->GetFrameRect().Contains(point) || !Rect::At({}, size).Contains(point))
        return false;
    const auto lifetime = GetToken();
    const WindowReference visited(window);
    if (visitor.VisitBefore(*window))
        return true;
    // True ends the whole visit. VisitBefore runs on the way down and VisitAfter on the way back
    // up, each able to stop it.
    if (!lifetime.expired() && visited.Get() && VisitChildren(window->children, point, visitor))
        return true;
    if (lifetime.expired())
        return true;
    // Handlers of the children may have deleted this window or moved it to another frame, so it is
    // checked again before its second call.
    return visited.Get() && window->frame == this && visitor.VisitAfter(*window);
}

// Visits the front ones first. A window may be gone, or have left the frame, by the time its turn comes.
bool Frame::VisitChildren(const std::vector<Window*>& windows, Point point, WindowVisitor& visitor) {
    // The visit walks over a copy made of references, since handlers may change the vector passed
    // in. The focus indicator is left out and so doesn't catch the mouse meant for the window it
    // surrounds.
    std::vector<WindowReference> underPoint;
    for (Window* window : windows)
        if (window && window->GetFrameRect().Contains(point) && window != focusIndicatorWindow)
            underPoint.push_back(window);
    const auto lifetime = GetToken();
    for (auto next = underPoint.rbegin(); next != underPoint.rend(); ++next) {
        Window* window = next->Get();
        // Visibility and enabling are read when the window's turn comes, so a change made by a
        // handler further in front already counts.
        if (window && window->frame == this && window->visible && window->enabled &&
            VisitWindow(window, point, visitor))
            return true;
        if (lifetime.expired())
            return true;
    }
    return false;
}

// Makes the same visit as a mouse message but delivers nothing; the search ends early once an
// owner has been found.
Window* Frame::FindCursorWindow(Point point) {
    WindowReference found;
    FunctionWindowVisitor visitor([&found](Window&) { return found.Get() != nullptr; },
                                  [&found](Window& window) {
                                      TrackCursor(found, window);
                                      return false;
                                  });
    IsPointInVisibleWindow(point, visitor);
    return found.Get();
}

void Frame::deliverMouseEntered() {
    mouseInside = true;
    // The last point is forgotten until the next message brings one.
    mousePoint.reset();
    if (design)
        design->OnPointerEntered();
}

void Frame::UpdateHover(Point mouse) {
    if (!AcceptsInput() || IsDesignActive())
        return;
    // deliverMouseExited does nothing unless this is set, so an update without a mouse message has
    // to arm it first.
    hoverUpdatePending = true;
    deliverMouseExited(mouse, 0, false);
}

void Frame::OnMouseLeftView(Point point, unsigned flags) {
    const auto lifetime = GetToken();
    if (canvas)
        canvas->ToolTipMouseLeft();
    hoverUpdatePending = true;
    // Leaving compares the hovered windows with an empty list, so each of them that is still in
    // the frame gets OnMouseLeave.
    deliverMouseExited(point, flags, true);
    if (!lifetime.expired())
        mouseInside = false;
}

void Frame::deliverMouseExited(Point point, unsigned flags, bool leaving) {
    // Only the first call after arming does the work. A move that is offered to several windows in
    // turn therefore updates the hover once.
    if (!std::exchange(hoverUpdatePending, false))
        return;
    std::vector<Window*> underMouse;
    const auto collect = [&](const auto& collectTree, const std::vector<Window*>& windows) -> void {
        for (Window* window : windows) {
            if (!window || !window->visible || !window->enabled || !window->GetFrameRect().Contains(point))
                continue;
            // Hover isn't limited to the front window: each one under the point that wants moves
            // is listed, and a parent that doesn't want them still has its children searched.
            if (window->wantsMouseMoves)
                underMouse.push_back(window);
            collectTree(collectTree, window->children);
        }
    };
    if (!leaving)
        collect(collect, topLevelWindows);
    if (underMouse == hoveredWindows)
        return;

    // Unregistered windows disappear from the new list by themselves.
    const auto former = ReferToAll(std::exchange(hoveredWindows, underMouse));
    const auto entered = ReferToAll(underMouse);
    // Compares the two lists by window. If A and B were hovered and now A and C are, B gets
    // OnMouseLeave, then C gets OnMouseEnter, and A hears nothing.
    const auto contains = [](const std::vector<WindowReference>& windows, const Window* window) {
        return std::ranges::any_of(windows, [=](const auto& other) { return other.Get() == window; });
    };
    const auto lifetime = GetToken();
    for (const WindowReference& reference : former)
        if (Window* window = reference.Get(); window && window->frame == this && !contains(entered, window)) {
            window->OnMouseLeave(point - window->position, flags);
            if (lifetime.expired())
                return;
        }
    // A leave handler may have removed a window or caused another hover update, so a window is
    // entered only if the current list still holds it.
    for (const WindowReference& reference : entered)
        if (Window* window = reference.Get();
            window && !contains(former, window) && std::ranges::count(hoveredWindows, window) != 0) {
            window->OnMouseEnter(point - window->position, flags);
            if (lifetime.expired())
                return;
        }
}

bool Frame::deliverKeyMessage(bool keyUp, unsigned keyCode, char character, unsigned flags, bool repeat) {
    if (!AcceptsInput())
        return false;
    const auto lifetime = GetToken();
    // Set by dispatchKey for keys that went to the design tools; these count as handled but don't
    // bring up the focus ring.
    bool quiet = false;
    if (dispatchKey(keyUp, keyCode, character, flags, repeat, quiet)) {
        if (!lifetime.expired() && !quiet && !destroying)
            ShowFocusRing();
        return true;
    }
    if (lifetime.expired())
        return true;
    // A key that nobody here wanted goes on to the frame named by the canvas. The comparison with
    // this frame prevents an endless call to itself.
    Frame* next = canvas ? canvas->GetKeyForwardingFrame() : nullptr;
    return next && next != this && next->deliverKeyMessage(keyUp, keyCode, character, flags, repeat);
}

bool Frame::dispatchKey(bool keyUp, unsigned keyCode, char character, unsigned flags, bool repeat,
                        bool& quiet) {
    if (!nativeView)
        return false;
    const unsigned held = Native::GetPlatformSupportFactory().GetModifiers();
    constexpr unsigned DesignKeys = InputFlag::Control | InputFlag::Shift | InputFlag::Option;
    // All three modifiers must be held. They are read from the platform, not from the flags of the
    // message.
    if (canvas && !keyUp && (held & DesignKeys) == DesignKeys && (character == 'd' || character == 'D')) {
        canvas->liveDesignRequested = !canvas->liveDesignRequested;
        return quiet = true;
    }
    // An active design takes the keys away from the windows, except Space and F4 with Option,
    // which go on through the normal order.
    if (IsDesignActive() &&
        !((held & InputFlag::Option) && (keyCode == KeyCode::Space || keyCode == KeyCode::F4))) {
        design->HandleKey(keyUp, keyCode, repeat);
        return quiet = true;
    }
    if (design && !keyUp && keyCode == 'F' && (held & InputFlag::Option) && design->HandleDesignAidShortcut())
        return quiet = true;

    const auto lifetime = GetToken();
    // The root window is asked before Tab, the dialog and the focused window, so it can take a key
    // from all of them.
    if (rootWindow && deliverKeyToWindow(keyUp, rootWindow, keyCode, flags, repeat))
        return true;
    if (lifetime.expired())
        return true;
    if (IsDialogShown() && activeDialog->IsOpeningOrClosing())
        return false;
    // Keys also come while the mouse rests here and the host's own controls have the focus.
    if (!keyUp && keyCode == KeyCode::Tab && Native::GetPlatformSupportFactory().IsKeyWindow(nativeView)) {
        HandleTab((flags & InputFlag::Shift) != 0);
        return true;
    }
    if (IsDialogShown()) {
        const bool handled = keyUp ? activeDialog->HandleKeyUp(keyCode, character, flags)
                                   : activeDialog->HandleKeyDown(keyCode, character, flags, repeat);
        if (handled || lifetime.expired())
            return true;
    }
    // Climbs from the focused window to its ancestors until one handles the key. The root window
    // ends the climb because it had its turn above: for a field in a panel in the root, the field
    // is asked, then the panel.
    for (WindowReference next(focusWindow); next.Get() && next.Get() != rootWindow;) {
        // Kept from before the call, so that the climb can go on from the parent if the handler
        // deletes the window.
        const WindowReference parent(next.Get()->parent);
        if (deliverKeyToWindow(keyUp, next.Get(), keyCode, flags, repeat) || lifetime.expired())
            return true;
        next = next.Get() ? WindowReference(next.Get()->parent) : parent;
    }
    return false;
}

// Follows the same rule as mouse delivery: the redirect first, then the window itself if it still
// exists, and true if the frame is gone.
bool Frame::deliverKeyToWindow(bool keyUp, Window* window, unsigned keyCode, unsigned flags, bool repeat) {
    const auto lifetime = GetToken();
    const WindowReference receiver(window);
    if (Window* redirect = window->messageRedirect.Get())
        if (deliverKeyToWindow(keyUp, redirect, keyCode, flags, repeat))
            return true;
    if (lifetime.expired() || !receiver.Get())
        return lifetime.expired();
    return keyUp ? window->OnKeyUp(keyCode, flags) : window->OnKeyDown(keyCode, flags, repeat);
}

} // namespace UI
