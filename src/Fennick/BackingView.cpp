/*
 * Joins a window of the UI frame to a Kelvane view: drawing, focus, tool tips, accessibility and
 * input arrive here and go on to the view. What the view can handle is found by casting it to the
 * matching interface. Press and Release keep `pressedButtons` and the mouse capture in step, and
 * EndPresses makes up for releases that never arrive. A listener may drop the view, which owns
 * this window, so the mouse and key handlers hold a shared pointer to it until they return.
 * AttachBackingWindow places a child window among its siblings.
 */
#include "Fennick/BackingView.h"

#include "Canvas/UI/FocusNavigation.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Fennick/DrawContext.h"
#include "Kelvane/Listeners.h"
#include "Kelvane/Primitive/Label.h"
#include "Kelvane/UIControl.h"
#include "Kelvane/View.h"
#include "Kelvane/ViewDesignInterface.h"

#include <utility>

namespace Fennick {

namespace {

namespace InputFlag = UI::InputFlag;

constexpr std::uint32_t allButtons = ~0u;

// Button 0 gives 1 and button 1 gives 2, so both held make 3.
constexpr std::uint32_t BitOf(std::uint32_t button) { return 1u << button; }

// Moves and the wheel report the held buttons; presses and releases only whether they are the right button's.
std::uint32_t GetHeldButtons(unsigned flags) {
    return (flags & InputFlag::LeftButton ? BitOf(0) : 0) | (flags & InputFlag::RightButton ? BitOf(1) : 0);
}

// The keys that are held now, not when the message was sent.
Kelvane::ModifierEvent MakeModifierEvent() {
    constexpr std::pair<unsigned, std::uint64_t> keys[] = {{InputFlag::Command, Kelvane::Modifiers::Command},
                                                           {InputFlag::Control, Kelvane::Modifiers::Control},
                                                           {InputFlag::Option, Kelvane::Modifiers::Option},
                                                           {InputFlag::Shift, Kelvane::Modifiers::Shift}};
    const auto& support = UI::Native::GetPlatformSupportFactory();
    const unsigned held = support.GetModifiers();
    // Caps lock is asked for separately, as it isn't among the flags translated below.
    Kelvane::ModifierEvent event{support.IsCapsLockOn() ? Kelvane::Modifiers::CapsLock : 0};
    for (const auto& [flag, modifier] : keys)
        if (held & flag)
            event.modifiers |= modifier;
    return event;
}

Kelvane::MouseEvent MakeMouseEvent(const UI::Window& window, UI::Point point, unsigned flags,
                                   std::uint32_t button = 0, std::uint32_t clickCount = 0) {
    // The event carries the point moved by the window's position: a window at 10, 20 and a point
    // at 5, 6 give 15, 26. ToViewPoint leaves the point relative to the window, as hit tests take
    // it.
    const UI::Point inFrame = window.GetPosition() + point;
    return {{static_cast<float>(inFrame.m_x), static_cast<float>(inFrame.m_y)},
            GetHeldButtons(flags),
            button,
            clickCount};
}

Kelvane::Point ToViewPoint(UI::Point point) {
    return {static_cast<float>(point.m_x), static_cast<float>(point.m_y)};
}

using MouseInput = Kelvane::CompositeEvent<Kelvane::MouseEvent, Kelvane::ModifierEvent>;
using LostPress = Kelvane::CompositeEvent<Kelvane::ModifierEvent>;
using WheelInput = Kelvane::CompositeEvent<Kelvane::ScrollEvent, Kelvane::MouseEvent, Kelvane::ModifierEvent>;
using KeyInput = Kelvane::CompositeEvent<Kelvane::KeyboardEvent, Kelvane::ModifierEvent>;

// Null when there is no target, when it isn't a view, or when its window can't take the focus.
CanFocus* GetBackingFocus(Kelvane::CanFocus* target) {
    auto* view = dynamic_cast<Kelvane::View*>(target);
    return view ? dynamic_cast<CanFocus*>(&view->GetBackingWindow()) : nullptr;
}

} // namespace

BackingView::BackingView(const String& viewName, Kelvane::View& backedView)
    : Window(nullptr, nullptr, viewName, std::make_unique<Kelvane::ViewDesignInterface>(this, backedView)),
      view(backedView) {
    // The view owns this window, so a parent must not delete it as well.
    ownedByParent = false;
}

BackingView::~BackingView() {
    // Otherwise the frame would go on sending the mouse to a destroyed window.
    if (HasCapture())
        GetFrame()->ReleaseCapture();
}

void BackingView::Draw(UI::DrawContext& context) {
    {
        // The block ends the view's drawing context before the window goes on drawing with the one
        // beneath it.
        DrawContext drawContext(context);
        // Maps 0 to 255 onto 0 to 1: an alpha of 51 gives 0.2.
        drawContext.opacity = static_cast<float>(GetEffectiveAlpha()) / 255;
        view.Draw(drawContext, view.GetBounds());
    }
    Window::Draw(context);
}

void BackingView::OnLayoutLoaded() { view.OnLayoutLoaded(); }

bool BackingView::HasReversedChildOrder() const {
    const auto direction = view.GetFlex().GetFlexDirection();
    return direction == Kelvane::FlexDirection::RowReverse ||
           direction == Kelvane::FlexDirection::ColumnReverse;
}

UI::Rect BackingView::GetFocusRect() const {
    const auto* focusable = dynamic_cast<const Kelvane::CanFocus*>(&view);
    // A view that can't take the focus gives an empty rectangle.
    return focusable ? Kelvane::Geometry::ToWindowRect(focusable->GetFocusRect()) : UI::Rect();
}

UI::Rect BackingView::GetClientRect() const {
    const auto* control = dynamic_cast<const Kelvane::HasToolTip*>(&view);
    return control ? Kelvane::Geometry::ToWindowRect(control->GetToolTipFrame()) : Window::GetClientRect();
}

bool BackingView::HasToolTipAt(UI::Point point) const {
    auto* const control = dynamic_cast<Kelvane::HasToolTip*>(&view);
    // Views without tool tips of their own don't object to any point.
    return !control || control->HasToolTipAt(ToViewPoint(point));
}

String BackingView::GetBoundParameterName() const {
    const auto* control = dynamic_cast<const Kelvane::UIControl*>(&view);
    return control ? String(control->GetBoundParameterName()) : String("");
}

bool BackingView::IsContainer() const {
    const auto* control = dynamic_cast<const Kelvane::UIControl*>(&view);
    // A plain view counts as a container; a control does when it has accessible children.
    return !control || control->HasAccessibleChildren();
}

std::optional<Platform::AccessibleControl> BackingView::DescribeControl() {
    // A control with accessible children isn't described as one here. What is neither a described
    // control nor a label gives no description.
    if (auto* const control = dynamic_cast<Kelvane::UIControl*>(&view); control && !IsContainer())
        return control->Describe();
    if (const auto* const label = dynamic_cast<Kelvane::Primitive::Label*>(&view))
        return Platform::AccessibleControl{.role = Platform::AccessibleRole::Label, .name = label->GetText()};
    return std::nullopt;
}

void BackingView::OnSetFocus() { view.OnFocusGained(); }

void BackingView::OnKillFocus() { view.OnFocusLost(); }

template <typename Listener>
Listener* BackingView::GetListener() const {
    // Null as well while the view takes no events, so callers treat that like a missing interface.
    return view.acceptsEvents ? dynamic_cast<Listener*>(&view) : nullptr;
}

bool BackingView::Press(Button button, std::uint32_t clickCount, UI::Point point, unsigned flags) {
    // The view owns this window: both last until the delivery is over.
    const auto held = view.weak_from_this().lock();
    if (held)
        EndPresses(BitOf(button)); // a menu may have swallowed the last release
    // Looked up after EndPresses, whose listener calls may have changed whether the view accepts
    // events.
    auto* listener = GetListener<Kelvane::MouseListener>();
    if (!held || !listener || !listener->HitTest(ToViewPoint(point)))
        return false;
    const MouseInput event(MakeMouseEvent(*this, point, flags, button, clickCount), MakeModifierEvent());
    button == Left ? listener->MouseDown(event) : listener->RightMouseDown(event);
    // The view has declined the press: it is neither remembered nor captured, so its release will
    // be ignored too.
    if (event.ignored)
        return false;

    pressedButtons |= BitOf(button);
    // Each of these calls may take the window out of its frame.
    if (UI::Frame* uiFrame = GetFrame())
        uiFrame->SetCapture(this);
    // The frame is asked for again because setting the capture may have removed it.
    if (UI::Frame* uiFrame = GetFrame();
        uiFrame && IsVisible() && IsEnabled() && dynamic_cast<Kelvane::CanFocus*>(&view))
        uiFrame->SetFocus(this);
    // Outside a frame no release can arrive, so the press ends now. A count of 1 means that just
    // `held` keeps the view alive; it is about to go and isn't told.
    if (!GetFrame() && held.use_count() > 1)
        EndPresses(allButtons);
    return true;
}

bool BackingView::Release(Button button, UI::Point point, unsigned flags) {
    const auto held = view.weak_from_this().lock();
    // A cancelled gesture ends the presses of both buttons, whichever one the message names.
    if (flags & InputFlag::Cancelled) {
        if (held)
            EndPresses(allButtons);
        return true;
    }
    // Without the capture or a remembered press, this release belongs to a press that the view
    // didn't take or that has already ended.
    if (!held || !HasCapture() || !(pressedButtons & BitOf(button)))
        return false;
    auto* listener = GetListener<Kelvane::MouseListener>();
    if (!listener) {
        // The view has stopped accepting events since the press, but must still hear that it is
        // over.
        EndPresses(BitOf(button));
        return false;
    }
    // Done before the listener runs, so that the mouse is already free if the view opens a menu,
    // and the same press can't be ended twice.
    ForgetPresses(BitOf(button));
    const MouseInput event(MakeMouseEvent(*this, point, flags, button), MakeModifierEvent());
    button == Left ? listener->MouseUp(event) : listener->RightMouseUp(event);
    return !event.ignored;
}

bool BackingView::HasCapture() const { return GetFrame() && GetFrame()->GetCaptureWindow() == this; }

// Returns those of the buttons that were pressed. Releases the mouse with the last one.
std::uint32_t BackingView::ForgetPresses(std::uint32_t buttons) {
    // With both buttons pressed, forgetting the left one leaves the right one and the capture in
    // place. If none of the given buttons was pressed, the result is 0 and the capture stays
    // untouched.
    const std::uint32_t forgotten = pressedButtons & buttons;
    pressedButtons &= ~buttons;
    if (forgotten && !pressedButtons && HasCapture())
        GetFrame()->ReleaseCapture();
    return forgotten;
}

// Tells the listener even if it has stopped taking input since: it may have a gesture to end.
void BackingView::EndPresses(std::uint32_t buttons) {
    // The caller must hold the view, since the calls below may drop its last other owner.
    // Forgetting comes first, so a listener that gets back here finds nothing left to end.
    const std::uint32_t lost = ForgetPresses(buttons);
    auto* listener = dynamic_cast<Kelvane::MouseListener*>(&view);
    if (!lost || !listener)
        return;
    // The event carries the modifiers but no mouse event, as the place of the lost release is
    // unknown.
    if (lost & BitOf(Left))
        listener->MouseUp(LostPress(MakeModifierEvent()));
    if (lost & BitOf(Right))
        listener->RightMouseUp(LostPress(MakeModifierEvent()));
}

bool BackingView::OnMouseDown(UI::Point point, unsigned flags) { return Press(Left, 1, point, flags); }

// A double click is a second press with a count of 2, so it needs a release like the first.
bool BackingView::OnDoubleClick(UI::Point point, unsigned flags) { return Press(Left, 2, point, flags); }

bool BackingView::OnMouseUp(UI::Point point, unsigned flags) { return Release(Left, point, flags); }

bool BackingView::OnRightMouseDown(UI::Point point, unsigned flags) { return Press(Right, 1, point, flags); }

bool BackingView::OnRightDoubleClick(UI::Point point, unsigned flags) {
    return Press(Right, 2, point, flags);
}

bool BackingView::OnRightMouseUp(UI::Point point, unsigned flags) { return Release(Right, point, flags); }

bool BackingView::OnMouseMove(UI::Point point, unsigned flags) {
    const auto held = view.weak_from_this().lock();
    // If no button is held during a move, a remembered press has lost its release, and the gesture
    // is ended before the move is reported.
    if (held && !GetHeldButtons(flags))
        EndPresses(allButtons);
    auto* listener = GetListener<Kelvane::MouseListener>();
    if (!held || !listener)
        return false;
    const MouseInput event(MakeMouseEvent(*this, point, flags), MakeModifierEvent());
    listener->MouseMoved(event);
    return !event.ignored;
}

void BackingView::OnMouseEnter(UI::Point point, unsigned flags) {
    const auto held = view.weak_from_this().lock();
    // `held` is tested along with the listener: it is null when no shared pointer owns the view,
    // and then nothing is delivered.
    if (auto* listener = GetListener<Kelvane::MouseListener>(); held && listener)
        listener->MouseEntered(MouseInput(MakeMouseEvent(*this, point, flags), MakeModifierEvent()));
}

void BackingView::OnMouseLeave(UI::Point point, unsigned flags) {
    const auto held = view.weak_from_this().lock();
    if (auto* listener = GetListener<Kelvane::MouseListener>(); held && listener)
        listener->MouseExited(MouseInput(MakeMouseEvent(*this, point, flags), MakeModifierEvent()));
}

bool BackingView::OnMouseWheel(UI::Point point, unsigned flags, float deltaX, float deltaY) {
    const auto held = view.weak_from_this().lock();
    auto* listener = GetListener<Kelvane::ScrollListener>();
    if (!held || !listener)
        return false;
    const WheelInput event({deltaX, deltaY}, MakeMouseEvent(*this, point, flags), MakeModifierEvent());
    // The listener marks the event as ignored to decline it; the result then lets the caller treat
    // the wheel as unhandled.
    listener->ScrollWheel(event);
    return !event.ignored;
}

bool BackingView::OnKeyDown(unsigned keyCode, unsigned, bool) {
    const auto held = view.weak_from_this().lock();
    auto* listener = GetListener<Kelvane::KeyboardListener>();
    // Unlike the mouse calls, the listener's own result says whether the key was used.
    return held && listener && listener->KeyDown(KeyInput({keyCode}, MakeModifierEvent()));
}

bool BackingView::OnKeyUp(unsigned keyCode, unsigned) {
    const auto held = view.weak_from_this().lock();
    auto* listener = GetListener<Kelvane::KeyboardListener>();
    return held && listener && listener->KeyUp(KeyInput({keyCode}, MakeModifierEvent()));
}

CanFocus* BackingView::GetPreviousFocus() {
    auto* focusable = dynamic_cast<Kelvane::CanFocus*>(&view);
    // The view's own choice comes first; if it names none with a focusable window, the search
    // through the windows decides.
    CanFocus* target = focusable ? GetBackingFocus(focusable->GetPreviousFocusView()) : nullptr;
    return target ? target : UI::FindNextFocusWindow(UI::FocusDirection::Previous, this);
}

CanFocus* BackingView::GetNextFocus() {
    auto* focusable = dynamic_cast<Kelvane::CanFocus*>(&view);
    CanFocus* target = focusable ? GetBackingFocus(focusable->GetNextFocusView()) : nullptr;
    return target ? target : UI::FindNextFocusWindow(UI::FocusDirection::Next, this);
}

CanFocus* BackingView::GetFocusEntry(UI::FocusDirection direction) {
    auto* focusable = dynamic_cast<Kelvane::CanFocus*>(&view);
    // Here the search is not a fallback: null says that the view names no entry. The argument is
    // true for going backwards.
    return focusable ? GetBackingFocus(
                           focusable->GetFocusViewInDirection(direction == UI::FocusDirection::Previous))
                     : nullptr;
}

bool BackingView::HandlesInnerFocus() {
    const auto* focusable = dynamic_cast<const Kelvane::CanFocus*>(&view);
    return focusable && focusable->IsFocusLeaf();
}

bool BackingView::AcceptsFocus() { return dynamic_cast<Kelvane::CanFocus*>(&view) != nullptr; }

void AttachBackingWindow(UI::Window& parent, UI::Window& child, std::optional<std::size_t> index) {
    child.SetParent(&parent);
    // SetParent may not have taken effect, and the order among other siblings must then stay as it
    // is. Without an index the child keeps the place it was given.
    if (!index || child.GetParent() != &parent)
        return;
    const auto& siblings = parent.GetChildren();
    // Spares a reordering when the child is already in its place.
    if (*index < siblings.size() && siblings[*index] == &child)
        return;
    // Index 0 has no sibling to go in front of, so the child moves behind the others. With a, b
    // and the new child last, index 1 moves it in front of a, into second place.
    if (*index == 0)
        child.MoveBehind(nullptr);
    else
        child.MoveInFrontOf(*index <= siblings.size() ? siblings[*index - 1] : nullptr);
}

} // namespace Fennick
