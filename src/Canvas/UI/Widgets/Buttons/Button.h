// Base of every clickable classic control: turns the mouse and the keys into clicks. Drawing is up to its
// subclasses.
#pragma once

#include "Canvas/UI/Window.h"
#include "Fennick/CanFocus.h"

#include <cstdint>

namespace UI {

// Any slot may delete the button. [main thread]
class Button : public Window, public Fennick::CanFocus {
public:
    enum class Mode : std::uint32_t {
        Momentary,       // pressed while the mouse is down
        Latching,        // stays pressed, until somebody else releases it
        ClickOnPress,    // clicks at once, without being pressed
        ToggleOnPress,   // pressed means on
        ToggleOnRelease, // the same
    };

    Button(Frame* windowFrame, Window* windowParent, String windowName, Mode initialMode = Mode::Momentary);

    bool IsPressed() const { return pressed; }

    // Emits no signal.
    void SetPressed(bool press);

    // Whether an activation key is held; in latching and toggling modes only if it has pressed the button.
    bool IsKeyHighlighted() const { return keyHighlight; }

    // The part of the window where clicks count; empty for all of it.
    const Rect& GetHitRect() const { return hitRect; }

    void SetHitRect(const Rect& newHitRect) { hitRect = newHitRect; }

    Signal<>& GetClickedSignal() { return clicked; }

    Signal<>& GetDoubleClickedSignal() { return doubleClicked; }

    Signal<>& GetSecondaryClickedSignal() { return secondaryClicked; }

    Signal<>& GetOptionClickedSignal() { return optionClicked; }

    Signal<>& GetMouseDownSignal() { return mouseDown; }

    Signal<>& GetMouseUpSignal() { return mouseUp; }

    Signal<>& GetFocusGainedSignal() { return focusGained; }

    Signal<>& GetFocusLostSignal() { return focusLost; }

    // Clicks in the middle of the button.
    virtual void SimulateClick();

    virtual void SetCaption(const String&) {}

    virtual std::uint8_t GetDisabledAlpha() const { return 135; }

    // Called after each change of IsPressed.
    virtual void OnPressedChanged() {}

    virtual bool HitTest(Point point) const;
    // Sends the command that the property "CommandID" names.
    virtual void SendCommandID();

    void Draw(DrawContext& context) override = 0;

    String GetTypeName() const override { return "Button"; }

    bool IsContainer() const override { return false; }

    bool IsControl() const override { return true; }

    void OnEnableChanged() override;
    void OnSetFocus() override;
    void OnKillFocus() override;
    bool OnMouseDown(Point point, unsigned flags) override;
    bool OnMouseUp(Point point, unsigned flags) override;
    bool OnDoubleClick(Point point, unsigned flags) override;
    bool OnRightMouseDown(Point point, unsigned flags) override;
    bool OnRightMouseUp(Point point, unsigned flags) override;
    bool OnMouseMove(Point point, unsigned flags) override;
    bool OnKeyDown(unsigned keyCode, unsigned flags, bool repeat) override;
    bool OnKeyUp(unsigned keyCode, unsigned flags) override;

    // Owners may set these at any time; a change takes effect with the next message.
    Mode mode;
    bool secondaryButtonEnabled = false;
    bool doubleClickEnabled = false; // else it is a second click
    bool focusOnClick = true;
    bool notifyMouseDownUp = false; // otherwise these two signals stay silent

protected:
    // The opacity of a colour 0xAARRGGBB in the button, which fades with its parents and while it is
    // disabled.
    std::uint8_t GetOpacity(unsigned argb) const {
        return static_cast<std::uint8_t>(((argb >> 24) * GetEffectiveAlpha() + 127) / 255);
    }

    bool HoldsMouse() const;

    bool IsSecondaryHeld() const { return secondaryHeld; }

private:
    void Press();
    void SetKeyHighlight(bool highlight);
    void TakeFocus();
    void TakeMouse();

    Signal<> clicked, doubleClicked, secondaryClicked, optionClicked, mouseDown, mouseUp, focusGained,
        focusLost;
    Rect hitRect;
    bool pressed = false;
    bool keyHighlight = false;
    bool secondaryHeld = false;
};

} // namespace UI
