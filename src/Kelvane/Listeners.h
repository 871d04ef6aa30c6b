// What a view derives from, besides View, to take input and to hear about the view tree.
#pragma once

#include "Kelvane/Event.h"

#include <memory>

namespace Kelvane {

class View;
class Window;

class EventListener {
public:
    virtual ~EventListener() = default;
};

// After a press that was not ignored the view holds the mouse, until the button is released. A drag comes as
// MouseMoved: nothing sends the calls for drags and for other buttons.
class MouseListener : public EventListener {
public:
    // Whether a press at the point, in the view's own coordinates, is for this view.
    virtual bool HitTest(const Point& point);

    virtual void MouseDown(const Event&) {}

    virtual void MouseDragged(const Event&) {}

    // Comes without a MouseEvent when the press is lost, as when another window takes the mouse or this view
    // is disabled.
    virtual void MouseUp(const Event&) {}

    // Moves without a button held, and the next two calls, need the backing window's wantsMouseMoves.
    virtual void MouseMoved(const Event&) {}

    virtual void MouseEntered(const Event&) {}

    virtual void MouseExited(const Event&) {}

    virtual void RightMouseDown(const Event&) {}

    virtual void RightMouseDragged(const Event&) {}

    virtual void RightMouseUp(const Event&) {}

    virtual void OtherMouseDown(const Event&) {}

    virtual void OtherMouseDragged(const Event&) {}

    virtual void OtherMouseUp(const Event&) {}
};

class ScrollListener : public EventListener {
public:
    virtual void ScrollWheel(const Event&) {}
};

class ModifierListener : public EventListener {
public:
    // Nothing sends this.
    virtual void ModifiersChanged(const Event&) {}
};

// Both return whether the key was used.
class KeyboardListener : public ModifierListener {
public:
    virtual bool KeyDown(const Event&) { return false; }

    virtual bool KeyUp(const Event&) { return false; }
};

// Hears of the focus of all views below it.
class FocusListener {
public:
    virtual ~FocusListener() = default;

    virtual void DescendantFocusGained(View&) {}

    virtual void DescendantFocusLost(View&) {}
};

// Every call may change the tree. A view added inside ViewDidMoveToWindow hears that call twice.
class ViewHierarchyListener {
public:
    virtual ~ViewHierarchyListener() = default;

    // Empty when the view leaves its window.
    virtual void ViewWillMoveToWindow(const std::shared_ptr<Window>&) {}

    virtual void ViewDidMoveToWindow() {}

    virtual void ViewDidAddChild(const std::shared_ptr<View>&) {}

    virtual void ViewWillRemoveChild(const std::shared_ptr<View>&) {}

    // Empty when the view leaves its parent, and for a parent that is still being constructed.
    virtual void ViewWillMoveToParent(const std::shared_ptr<View>&) {}

    virtual void ViewDidMoveToParent() {}
};

} // namespace Kelvane
