/*
 * Keeps the tree of windows and what is derived from it: positions in the frame, inherited
 * opacity, focus marks and the areas to repaint. A change to the tree is made in two phases: first
 * the structure is updated, while the affected windows are collected as WindowReferences, then
 * hooks and signals run. Since a hook may delete or move a window, code checks such a reference
 * before it goes on. Repainting, commands and layouts are passed on to the frame, and without one
 * they do nothing.
 */
#include "Canvas/UI/Window.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/CanvasLayout.h"
#include "Canvas/UI/Command/CommandInvocation.h"
#include "Canvas/UI/Cursor.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/AccessibilityServerRoot.h"
#include "Canvas/UI/WindowDesignInterface.h"
#include "Canvas/UI/WindowReference.h"

#include <algorithm>

namespace UI {

// ChangeFrame fills it and Announce works through it. It holds references rather than pointers
// because an earlier listener may delete a window further down the list.
struct Window::FrameChange {
    Frame* newFrame = nullptr;
    bool isNewScale = false;
    WindowReference lostPress; // had the mouse in the former frame
    std::vector<WindowReference> windows;
};

Window::Window(Frame* windowFrame, Window* windowParent, String windowName)
    : Window(windowFrame, windowParent, std::move(windowName), std::make_unique<DesignInterface>(this)) {}

// A given frame wins; otherwise the parent's is taken. The colour is read from the member frame,
// which is declared, and so initialized, before it.
Window::Window(Frame* windowFrame, Window* windowParent, String windowName,
               std::unique_ptr<Fennick::DesignInterface> windowDesignInterface)
    : Object(std::move(windowName)),
      frame(windowFrame || !windowParent ? windowFrame : windowParent->frame),
      parent(windowParent),
      designInterface(std::move(windowDesignInterface)),
      color(frame ? frame->colorTable[2] : 0x00010101) {
    if (frame && frame->GetCanvas())
        SetStyleSheet(frame->GetCanvas()->GetStyleSheet());
    // Runs the parent's OnChildAdded while this window is still under construction, so that hook
    // can't rely on the derived class.
    if (parent)
        parent->AddChild(this);
    else if (frame)
        frame->AddTopLevelWindow(this);
    if (frame && frame->GetAccessibilityRoot())
        frame->GetAccessibilityRoot()->OnWindowCreated(this);
    if (parent)
        UpdateEffectiveAlpha(parent->inheritedAlpha);
    UpdatePositions();
    AddBaseProperties();
}

Window::~Window() {
    // Done while frame, parent and position are still valid, since they determine the area.
    if (IsEffectivelyVisible())
        InvalidateInFrame(GetFrameRect());
    destroying = true;
    destroyingSignal.Emit();

    // Each branch takes the last child off the list, or the loop wouldn't end: by hand, through
    // the child's destructor or through SetParent.
    while (!children.empty()) {
        Window* child = children.back();
        // A window whose destruction led to this one finds out that it has no parent any more.
        if (child->destroying) {
            children.pop_back();
            // The child's destructor is still running further up the stack. With parent and frame
            // cleared, it skips its own calls to them.
            child->parent = nullptr;
            child->SetFrame(nullptr);
        } else if (child->ownedByParent) {
            delete child;
        } else {
            // A child owned by someone else lives on as a top-level window, or without a frame if
            // the frame itself is going.
            child->SetParent(nullptr, frame && frame->destroying ? nullptr : child->frame);
        }
    }
    if (parent)
        parent->RemoveChild(this);
    if (frame)
        frame->UnregisterWindow(this);
    if (parent)
        parent->OnChildRemoved(this); // last, since it may delete parent and frame
}

// The search starts at the parent, so a window isn't its own descendant. Callers that mean both
// test for equality as well.
bool Window::IsDescendantOf(const Window* ancestor) const {
    for (const Window* window = parent; window; window = window->parent)
        if (window == ancestor)
            return true;
    return false;
}

void Window::AddChild(Window* child) {
    children.push_back(child);
    OnChildAdded(child);
}

void Window::RemoveChild(Window* child) {
    const auto place = std::ranges::find(children, child);
    if (place != children.end())
        children.erase(place);
}

void Window::SetParent(Window* newParent) { SetParent(newParent, newParent ? newParent->frame : frame); }

void Window::SetParent(Window* newParent, Frame* newFrame) {
    if (newParent == parent && newFrame == frame)
        return;
    // Refuses what would close a circle in the tree, and a parent that lives in another frame than
    // the one asked for.
    if (newParent && (newParent == this || newParent->IsDescendantOf(this) || newParent->frame != newFrame))
        return;
    const WindowReference self(this), formerParent(parent);
    // Repaints the old place, which can't be found once the window has moved.
    Invalidate();

    // The tree is whole again before the first hook runs. In the same frame the focus goes with the window.
    if (frame && frame != newFrame)
        frame->ForgetFocus(this);
    // The marks are set along the current chain of parents, so they are cleared before parent
    // changes and set again after it.
    MarkAncestorsOfFocus(false);
    if (parent)
        parent->RemoveChild(this);
    else if (frame)
        frame->ForgetTopLevelWindow(this);
    parent = newParent;
    MarkAncestorsOfFocus(true);
    if (parent) {
        // Not through AddChild, whose hook would run before frame and positions are up to date.
        parent->children.push_back(this);
        UpdateEffectiveAlpha(parent->inheritedAlpha);
    }
    const FrameChange frameChange = ChangeFrame(newFrame);
    if (!parent && frame)
        frame->AddTopLevelWindow(this);
    const auto movedWindows = UpdatePositions();

    if (formerParent.Get())
        formerParent.Get()->OnChildRemoved(this);
    Announce(frameChange);
    // A hook above may have deleted the window or moved it again; then the new parent isn't told.
    if (self.Get() && parent && parent == newParent)
        parent->OnChildAdded(this);
    // Static, like Announce, and working on references, so it may run even if this window is gone.
    AnnouncePositions(movedWindows);
    if (self.Get())
        parentChangedSignal.Emit();
}

void Window::SetFrame(Frame* newFrame) { Announce(ChangeFrame(newFrame)); }

Window::FrameChange Window::ChangeFrame(Frame* newFrame) {
    // In the same frame just the accessibility tree is told of the window's new place. The empty
    // result gives Announce nothing to do.
    if (frame == newFrame) {
        if (frame && frame->GetAccessibilityRoot())
            frame->GetAccessibilityRoot()->OnWindowCreated(this);
        return {};
    }
    // A missing frame on either side counts as a new scale, so a window that gets its first frame
    // also hears of the scale.
    FrameChange change{
        newFrame, !frame || !newFrame || frame->GetScaleFactor() != newFrame->GetScaleFactor(), {}, {}};
    // Noted before the windows leave the former frame, so that Announce can end the press with a
    // cancelled mouse-up.
    if (frame && frame->captureWindow &&
        (frame->captureWindow == this || frame->captureWindow->IsDescendantOf(this)))
        change.lostPress = frame->captureWindow;
    // Children first.
    const auto move = [&](const auto& moveTree, Window& window) -> void {
        for (Window* child : window.children)
            moveTree(moveTree, *child);
        if (window.frame)
            window.frame->UnregisterWindow(&window);
        window.frame = newFrame;
        change.windows.push_back(&window);
    };
    move(move, *this);
    return change;
}

void Window::Announce(const FrameChange& change) {
    if (change.lostPress.Get())
        change.lostPress.Get()->OnMouseUp({}, InputFlag::Cancelled);
    for (const WindowReference& window : change.windows) {
        // Asked again after each call, since a listener may delete the window or put it into yet
        // another frame, where this news would be wrong.
        const auto isThere = [&] { return window.Get() && window.Get()->frame == change.newFrame; };
        if (isThere())
            window.Get()->frameChangedSignal.Emit();
        if (!change.newFrame || !isThere())
            continue;
        if (change.isNewScale)
            window.Get()->OnScaleFactorChanged();
        if (!isThere())
            continue;
        change.newFrame->UpdateWindowDragTypes(window.Get());
        if (auto* accessibility = change.newFrame->GetAccessibilityRoot())
            accessibility->OnWindowCreated(window.Get());
    }
}

void Window::MarkAncestorsOfFocus(bool contain) {
    // Concerns a window that has the focus itself or in a descendant; for others the ancestors'
    // marks stay untouched.
    if (hasFocus || containsFocus)
        for (Window* ancestor = parent; ancestor; ancestor = ancestor->parent)
            ancestor->containsFocus = contain;
}

void Window::MoveInFrontOf(Window* sibling) { Restack(sibling, true); }

void Window::MoveBehind(Window* sibling) { Restack(sibling, false); }

void Window::Restack(Window* sibling, bool inFront) {
    if (!parent && (!frame || frame->destroying))
        return;
    auto& siblings = parent ? parent->children : frame->topLevelWindows;
    // Taken out before the target is looked up, because erasing shifts the places behind it. A
    // window that isn't in the list is left alone.
    if (std::erase(siblings, this) == 0)
        return;
    auto target = std::ranges::find(siblings, sibling);
    // The list runs from back to front, so its end is the front. Moving A in front of B in [A, B,
    // C] leaves [B, C], steps past B and gives [B, A, C].
    if (target == siblings.end())
        target = inFront ? siblings.end() : siblings.begin();
    else if (inFront)
        ++target;
    siblings.insert(target, this);
    if (!parent)
        frame->KeepFocusIndicatorInFront();
    Invalidate();
    if (sibling)
        sibling->Invalidate();
}

void Window::DestroyLayoutCreatedChildren() {
    const WindowReference self(this);
    // Works on a copy, because deleting changes the list of children and may take further windows
    // along. The check of parent skips those that have moved meanwhile.
    const auto current = ReferToAll(children);
    for (auto child = current.rbegin(); child != current.rend() && self.Get(); ++child) {
        Window* window = child->Get();
        if (!window || window->parent != this)
            continue;
        // The design interface knows who owns the window.
        if (window->createdByLayout)
            window->designInterface->Delete();
        else
            window->DestroyLayoutCreatedChildren();
    }
}

void Window::SetWindowRect(int x, int y, int width, int height) {
    // A fixed dimension keeps its current size, while the window can still move.
    if (fixedWidth)
        width = rect.GetWidth();
    if (fixedHeight)
        height = rect.GetHeight();
    const Rect newRect = Rect::At(x, y, width, height);
    if (newRect == rect)
        return;
    // Taken before rect changes, to repaint the place that the window leaves.
    const Rect formerArea = GetFrameRect();
    const bool moved = newRect.GetPosition() != rect.GetPosition();
    const WindowReference self(this);
    rect = newRect;
    // A mere change of size leaves the positions of the whole subtree as they are.
    if (moved)
        AnnouncePositions(UpdatePositions());
    if (self.Get() && frame && (hasFocus || containsFocus))
        frame->UpdateFocusIndicator();
    if (self.Get())
        OnRectChanged();
    if (self.Get())
        rectChangedSignal.Emit();
    if (!self.Get() || !IsEffectivelyVisible())
        return;

    const Rect newArea = GetFrameRect();
    // Overlapping areas are repainted as one. Distant ones stay apart: a window 10 wide that moves
    // by 500 would otherwise repaint a strip 510 wide.
    if (formerArea.Intersects(newArea)) {
        InvalidateInFrame(formerArea.United(newArea));
    } else {
        InvalidateInFrame(formerArea);
        InvalidateInFrame(newArea);
    }
}

// Returns the windows whose observers have to hear of it, parents first.
std::vector<WindowReference> Window::UpdatePositions() {
    std::vector<WindowReference> observed;
    const auto update = [&observed](const auto& updateTree, Window& window) -> void {
        // A window at (10, 20) in a parent at (100, 50) gets the position (110, 70).
        Point newPosition = window.rect.GetPosition();
        if (window.parent)
            newPosition = newPosition + window.parent->position;
        // The children's positions build on this one, so if it is unchanged, the walk can stop
        // here.
        if (newPosition == window.position)
            return;
        window.position = newPosition;
        if (window.positionChangedSignal)
            observed.push_back(&window);
        for (Window* child : window.children)
            updateTree(updateTree, *child);
    };
    update(update, *this);
    return observed;
}

void Window::AnnouncePositions(const std::vector<WindowReference>& movedWindows) {
    for (const WindowReference& window : movedWindows)
        if (window.Get())
            window.Get()->positionChangedSignal.Emit();
}

Rect Window::GetClippedFrameRect() const {
    Rect visiblePart = GetFrameRect();
    // Each ancestor cuts off what lies outside it, not just the nearest one.
    for (const Window* ancestor = parent; ancestor; ancestor = ancestor->parent)
        visiblePart = visiblePart.Intersected(ancestor->GetFrameRect());
    return visiblePart;
}

bool Window::AreAncestorsVisible() const {
    for (const Window* ancestor = parent; ancestor; ancestor = ancestor->parent)
        if (!ancestor->visible)
            return false;
    return true;
}

bool Window::AreAncestorsEnabled() const {
    for (const Window* ancestor = parent; ancestor; ancestor = ancestor->parent)
        if (!ancestor->enabled)
            return false;
    return true;
}

void Window::Show() {
    if (visible)
        return;
    // OnShow and the focus indicator may lead to this window's deletion, so the reference is asked
    // before its fields are used again.
    const WindowReference self(this);
    visible = true;
    OnShow();
    if (self.Get() && frame && (hasFocus || containsFocus))
        frame->UpdateFocusIndicator();
    if (!self.Get())
        return;
    Invalidate();
    visibilitySignal.Emit(true);
}

void Window::Hide() {
    if (!visible)
        return;
    const WindowReference self(this);
    // Asked before the hooks run, since they may change the ancestors. It decides whether there is
    // anything to repaint.
    const bool wasSeen = AreAncestorsVisible();
    visible = false;
    // Cancelling the press may run code that deletes the window, hence the checks from here on.
    EndPress();
    if (self.Get())
        OnHide();
    if (self.Get() && frame && (hasFocus || containsFocus))
        frame->SetFocus(nullptr);
    if (!self.Get())
        return;
    if (wasSeen)
        InvalidateInFrame(GetFrameRect());
    visibilitySignal.Emit(false);
}

// Ends a press on this window or on a control in it, which can't be used any more.
void Window::EndPress() {
    const Window* const held = frame ? frame->GetCaptureWindow() : nullptr;
    if (held && (held == this || held->IsDescendantOf(this)))
        frame->CancelCapture();
}

void Window::SetVisible(bool shown) {
    if (shown)
        Show();
    else
        Hide();
}

void Window::Invalidate() {
    if (IsEffectivelyVisible())
        InvalidateInFrame(GetFrameRect());
}

void Window::Invalidate(const Rect& area, bool inFrameCoordinates, bool force) {
    // An area relative to the window is moved into the frame and clipped to the window. One in
    // frame coordinates is passed on as it is.
    if (force || IsEffectivelyVisible())
        InvalidateInFrame(inFrameCoordinates ? area : area.Moved(position).Intersected(GetFrameRect()));
}

void Window::InvalidateInFrame(const Rect& area) {
    if (frame)
        frame->InvalidateRect(this, area, true);
}

std::uint8_t Window::CombineAlpha(int own, int inherited) {
    // Adds up what is missing to 255 instead of multiplying: 200 and 200 give 145, 100 and 100
    // give 0. A partner of 255 changes nothing. The int parameters let the sum go below zero
    // before it is limited.
    return static_cast<std::uint8_t>(std::max(0, own + inherited - 255));
}

void Window::UpdateEffectiveAlpha(std::uint8_t parentInheritedAlpha) {
    // With a group alpha of 200 and an own alpha of 155 under an opaque parent, the window passes
    // on 200 and paints with 100. Its children thus don't inherit its own alpha.
    inheritedAlpha = CombineAlpha(groupAlpha, parentInheritedAlpha);
    effectiveAlpha = CombineAlpha(inheritedAlpha, alpha);
    for (Window* child : children)
        child->UpdateEffectiveAlpha(inheritedAlpha);
}

void Window::SetGroupAlpha(std::uint8_t newGroupAlpha) {
    if (newGroupAlpha == groupAlpha)
        return;
    groupAlpha = newGroupAlpha;
    // A top-level window starts from 255, fully opaque.
    UpdateEffectiveAlpha(parent ? parent->inheritedAlpha : 255);
    Invalidate();
}

void Window::RefreshAppearance(bool recursive) {
    const WindowReference self(this);
    // Children come before their parent, and from a copy of the list, since ApplyAppearance is a
    // hook that may change it.
    if (recursive)
        for (const WindowReference& child : ReferToAll(children))
            if (child.Get())
                child.Get()->RefreshAppearance(true);
    if (self.Get())
        ApplyAppearance();
    if (self.Get())
        Invalidate();
}

bool Window::LoadLayout(const String& key) {
    return frame && CanvasLayout::Load(*frame, designInterface.get(), key);
}

bool Window::SaveLayoutFile(bool withRootGeometry) {
    return frame && CanvasLayout::Save(*frame, designInterface.get(), layoutKey, withRootGeometry);
}

void Window::ReloadLayout() {
    const WindowReference self(this);
    if (layoutKey.IsEmpty() || !frame) {
        DestroyLayoutCreatedChildren();
        return;
    }
    // Read before the old children are deleted, so that a failure leaves them in place.
    const CanvasLayout::Document layout(*frame, layoutKey);
    if (!layout)
        return;
    DestroyLayoutCreatedChildren();
    // Deleting the children may have deleted this window or taken it out of its frame.
    if (self.Get() && frame)
        layout.Apply(*frame, designInterface.get());
}

bool Window::ExecuteCommand(const Command::CommandInvocation& invocation) {
    return frame && frame->ExecuteCommand(invocation);
}

bool Window::ExecuteCommand(const String& command, Window* subject) {
    // Goes through the virtual overload, so a derived class that overrides it sees these commands
    // too.
    return ExecuteCommand(Command::CommandInvocation(command, subject));
}

void Window::RunCustomAction() {
    // Runs a copy, so the function stays alive even if it replaces customAction or deletes the
    // window.
    if (const auto action = customAction)
        action();
}

void Window::SetDesignInterface(std::unique_ptr<Fennick::DesignInterface> newInterface) {
    designInterface = std::move(newInterface);
}

// Keeps the window's token beside the pointer, to tell later whether the window still exists. A
// null window has no token.
WindowReference::WindowReference(Window* referred) : window(referred) {
    if (window)
        token = window->GetToken();
}

} // namespace UI
