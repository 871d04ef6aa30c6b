/*
 * Shows and sets a bool parameter, inverted if the property says so. SetOn and hovering end in
 * SendState, which packs the state into one number.
 */
#include "Canvas/UI/Widgets/Buttons/MouseOverPixmapButton.h"

#include <utility>

namespace UI {

namespace {

constexpr const char* InvertProperty =
    "Invert UI State (off when controller is on, on when controller is off)";

} // namespace

MouseOverPixmapButton::MouseOverPixmapButton(Frame* windowFrame, Window* windowParent, String windowName,
                                             Controller::BoolParam* parameter)
    : PixmapButton(windowFrame, windowParent, std::move(windowName)), ParamView(*this, parameter) {
    wantsMouseMoves = true; // for the hover
    AddProperty<bool>(InvertProperty, "Bool", false);
    GetPropertyChangedSignal(InvertProperty).Connect(*this, [this] { Invalidate(); });
}

bool MouseOverPixmapButton::ApplyInvert(bool value) const {
    // Comparing with the flag undoes itself, so it converts both ways: inverted, true gives false
    // and false gives true.
    return value != GetProperty<bool>(InvertProperty);
}

void MouseOverPixmapButton::SetOn(bool on) {
    const auto alive = GetToken();
    // In these two modes pressed doesn't mean on, so it is left alone.
    if (mode != Mode::Momentary && mode != Mode::ClickOnPress)
        SetPressed(on);
    if (alive.expired() || on == IsShownOn())
        return;
    GetController()->Set(ApplyInvert(on));
    if (!alive.expired())
        SendState();
}

void MouseOverPixmapButton::SetHovered(bool hover) {
    if (std::exchange(hovered, hover) == hover)
        return;
    Invalidate();
    SendState();
}

void MouseOverPixmapButton::SendState() {
    const auto byte = [](bool value, int place) { return static_cast<std::uint32_t>(value) << 8 * place; };
    // Enabled, hovered and on, but not pressed, gives 0x01010001.
    stateChanged.Emit(byte(IsEnabled(), 0) | byte(IsPressed(), 1) | byte(hovered, 2) | byte(IsShownOn(), 3));
}

} // namespace UI
