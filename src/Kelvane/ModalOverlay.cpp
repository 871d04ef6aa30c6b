/*
 * Stretches an overlay across its parent and, in the escapable kind, turns a full click or the
 * release of Escape into a request to the window. The window does the dismissing, so the overlay
 * changes no state of its own beyond the pending press.
 */
#include "Kelvane/ModalOverlay.h"

#include "Canvas/UI/KeyCode.h"
#include "Kelvane/Window.h"

#include <utility>

namespace Kelvane {

namespace {

bool IsEscape(const Event& event) {
    const auto* key = event.Get<KeyboardEvent>();
    return key && key->keyCode == UI::KeyCode::Escape;
}

} // namespace

ModalOverlay::ModalOverlay(const Rect& viewFrame) : Pane(viewFrame) {
    GetFlex().SetFlexPosition(FlexPosition::Absolute);
    ChangeFlex(*this, [](Flex& settings) { settings.SetPosition(FlexEdge::All, 0); });
}

// The second press of the double click that has opened it doesn't count.
void EscapableModalOverlay::MouseDown(const Event& event) {
    const auto* mouse = event.Get<MouseEvent>();
    isPressed = mouse && mouse->clickCount == 1;
}

// A lost press isn't a click.
void EscapableModalOverlay::MouseUp(const Event& event) {
    // The exchange clears the pending press even when the release is a lost one, so a later
    // release can't complete it.
    if (std::exchange(isPressed, false) && event.Get<MouseEvent>())
        Dismiss();
}

// Escape is claimed on the press but acts on the release, in KeyUp. Other keys are reported as
// unused.
bool EscapableModalOverlay::KeyDown(const Event& event) { return IsEscape(event); }

bool EscapableModalOverlay::KeyUp(const Event& event) {
    if (!IsEscape(event))
        return false;
    Dismiss();
    return true;
}

void EscapableModalOverlay::Dismiss() {
    if (const auto window = GetWindow().lock())
        window->DismissTopModal();
}

} // namespace Kelvane
