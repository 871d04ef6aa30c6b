/*
 * Turns mouse and key messages into the button's signals, depending on its mode. OnMouseDown takes
 * the focus and, in Momentary, Latching and ToggleOnRelease modes, captures the mouse; OnMouseMove
 * and OnMouseUp then act only while the capture lasts, apart from a cancelled release. Keys need
 * no capture: they change the state and click at once. Since a slot may delete the button,
 * handlers take a token first and test it before going on after steps that can run slots.
 */
#include "Canvas/UI/Widgets/Buttons/Button.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Native/PlatformSupport.h"

#include <utility>

namespace UI {

namespace {

constexpr const char *commandProperty = "CommandID", *returnProperty = "Execute on Enter/Return Keypress",
                     *unpressProperty = "Unpress automatically when mouse moves off button";

} // namespace

Button::Button(Frame* windowFrame, Window* windowParent, String windowName, Mode initialMode)
    : Window(windowFrame, windowParent, std::move(windowName)), mode(initialMode) {
    // SendCommandID is virtual and looked up at the time of the click, so a subclass's override is
    // used.
    clicked.Connect(*this, [this] { SendCommandID(); });
    AddProperty<String>(commandProperty, "CommandID", {});
    AddProperty<bool>(returnProperty, "Bool", false);
    AddProperty<bool>(unpressProperty, "Bool", true);
}

void Button::SetPressed(bool press) {
    // Mouse moves call this over and over; only a real change may reach OnPressedChanged and
    // repaint.
    if (press == pressed)
        return;
    pressed = press;
    OnPressedChanged();
    Invalidate();
}

void Button::SetKeyHighlight(bool highlight) {
    if (std::exchange(keyHighlight, highlight) != highlight)
        Invalidate();
}

bool Button::HitTest(Point point) const {
    return (hitRect.IsEmpty() ? Window::GetClientRect() : hitRect).Contains(point);
}

void Button::SendCommandID() {
    if (const auto command = GetProperty<String>(commandProperty); !command.IsEmpty())
        ExecuteCommand(command, this);
}

// Goes through the real handlers, so focus, capture and mode count as for the mouse, and a held
// option key gives optionClicked instead. A button 101 wide is clicked at x = 50.
void Button::SimulateClick() {
    const auto lifetime = GetToken();
    const Point centre{GetWidth() / 2, GetHeight() / 2};
    OnMouseDown(centre, 0);
    if (!lifetime.expired())
        OnMouseUp(centre, 0);
}

bool Button::HoldsMouse() const { return GetFrame() && GetFrame()->GetCaptureWindow() == this; }

void Button::TakeMouse() {
    if (GetFrame() && !HoldsMouse())
        GetFrame()->SetCapture(this);
}

void Button::TakeFocus() {
    if (focusOnClick && GetFrame() && IsVisible() && IsEnabled())
        GetFrame()->SetFocus(this);
}

void Button::Press() {
    const auto lifetime = GetToken();
    SetPressed(true);
    if (notifyMouseDownUp && !lifetime.expired())
        mouseDown.Emit();
}

// ---- Mouse

bool Button::OnMouseDown(Point point, unsigned) {
    // A press with a second mouse button, while the first still holds the capture, is swallowed.
    if (HoldsMouse())
        return true;
    if (!HitTest(point))
        return false;
    const auto lifetime = GetToken();
    TakeFocus();
    if (lifetime.expired())
        return true;
    if (Native::GetPlatformSupportFactory().IsOptionKeyDown()) {
        optionClicked.Emit();
        return true;
    }
    switch (mode) {
    case Mode::Latching:
        // Already latched: no click and no capture, so the release that follows is ignored too.
        if (pressed)
            return true;
        [[fallthrough]];
    case Mode::Momentary:
        // The capture comes before the press, because without it neither a move nor a normal
        // release would be handled.
        TakeMouse();
        if (!lifetime.expired())
            Press();
        return true;
    case Mode::ClickOnPress: clicked.Emit(); return true;
    case Mode::ToggleOnPress:
        // Acts at once and takes no capture, so the release does nothing more.
        SetPressed(!pressed);
        if (!lifetime.expired())
            clicked.Emit();
        return true;
    case Mode::ToggleOnRelease:
        TakeMouse();
        if (notifyMouseDownUp && !lifetime.expired())
            mouseDown.Emit();
        return true;
    }
    return false;
}

// A press that another window has taken over ends without a click.
bool Button::OnMouseUp(Point point, unsigned flags) {
    const bool isCancelled = flags & InputFlag::Cancelled;
    // A cancelled press may have lost the capture already, yet a momentary button must still be
    // released.
    if (!HoldsMouse() && !isCancelled)
        return false;
    const auto lifetime = GetToken();
    if (HoldsMouse())
        GetFrame()->ReleaseCapture();
    secondaryHeld = false;
    if (notifyMouseDownUp)
        mouseUp.Emit();
    if (lifetime.expired())
        return true;
    switch (mode) {
    case Mode::Momentary: SetPressed(false); break;
    case Mode::Latching:
    case Mode::ClickOnPress: break;
    // A normal release flips the state (true != true gives false); a cancelled one keeps it (true
    // != false gives true).
    case Mode::ToggleOnRelease: SetPressed(pressed != !isCancelled); break;
    default: return false;
    }
    // Letting go outside the hit area gives no click, even if the button has stayed pressed.
    if (!lifetime.expired() && !isCancelled && HitTest(point))
        clicked.Emit();
    return true;
}

bool Button::OnMouseMove(Point point, unsigned) {
    const bool followsMouse =
        mode == Mode::Momentary || mode == Mode::Latching || mode == Mode::ToggleOnRelease;
    if (!HoldsMouse() || !followsMouse)
        return false;
    // With the property on, leaving the hit area releases the button and coming back presses it
    // again. With it off, the button stays as it is until the mouse is let go.
    if (GetProperty<bool>(unpressProperty))
        SetPressed(HitTest(point));
    return true;
}

bool Button::OnDoubleClick(Point point, unsigned flags) {
    // The second press of a double click counts as an ordinary one, so that quick clicks aren't
    // lost.
    if (!doubleClickEnabled)
        return OnMouseDown(point, flags);
    if (HoldsMouse())
        return true;
    if (!HitTest(point))
        return false;
    const auto lifetime = GetToken();
    TakeFocus();
    if (!lifetime.expired())
        TakeMouse();
    if (!lifetime.expired())
        SetPressed(true);
    if (!lifetime.expired())
        doubleClicked.Emit();
    return true;
}

bool Button::OnRightMouseDown(Point point, unsigned) {
    if (HoldsMouse())
        return true;
    if (!secondaryButtonEnabled || !HitTest(point))
        return false;
    const auto lifetime = GetToken();
    TakeMouse();
    if (lifetime.expired())
        return true;
    secondaryHeld = true;
    Invalidate();
    TakeFocus();
    return true;
}

bool Button::OnRightMouseUp(Point point, unsigned) {
    if (!secondaryButtonEnabled || !HoldsMouse())
        return false;
    const auto lifetime = GetToken();
    GetFrame()->ReleaseCapture();
    secondaryHeld = false;
    Invalidate();
    SetPressed(false);
    if (!lifetime.expired() && HitTest(point))
        secondaryClicked.Emit();
    return true;
}

// ---- Keys

bool Button::OnKeyDown(unsigned keyCode, unsigned flags, bool) {
    // Enter works at any time, Return only if the property allows it; other keys are left
    // unhandled.
    if (keyCode != KeyCode::Enter && (keyCode != KeyCode::Return || !GetProperty<bool>(returnProperty)))
        return false;
    const auto lifetime = GetToken();
    switch (mode) {
    case Mode::Momentary:
    case Mode::ClickOnPress:
        // The highlight is set before the signal, after which the button may be gone.
        SetKeyHighlight(true);
        (flags & InputFlag::Shift ? secondaryClicked : clicked).Emit();
        return true;
    case Mode::Latching:
        if (pressed)
            return true;
        SetPressed(true);
        if (lifetime.expired())
            return true;
        SetKeyHighlight(true);
        clicked.Emit();
        return true;
    case Mode::ToggleOnPress:
    case Mode::ToggleOnRelease:
        SetPressed(!pressed);
        if (lifetime.expired())
            return true;
        // Lit only when the key has switched the button on.
        SetKeyHighlight(pressed);
        clicked.Emit();
        return true;
    }
    return false;
}

bool Button::OnKeyUp(unsigned, unsigned) {
    SetKeyHighlight(false);
    return true;
}

void Button::OnSetFocus() { focusGained.Emit(); }

void Button::OnKillFocus() {
    const auto lifetime = GetToken();
    focusLost.Emit();
    if (!lifetime.expired())
        SetKeyHighlight(false);
}

void Button::OnEnableChanged() {
    if (!IsEnabled())
        SetKeyHighlight(false);
    SetGroupAlpha(IsEnabled() ? 255 : GetDisabledAlpha());
}

} // namespace UI
