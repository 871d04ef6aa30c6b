#include "Kelvane/ModalOverlay.h"

#include "Kelvane/Window.h"

namespace Kelvane {

namespace {

constexpr std::uint32_t escape = 27;

bool IsEscape(const Event& event) {
    const auto* key = event.Get<KeyboardEvent>();
    return key && key->keyCode == escape;
}

} // namespace

ModalOverlay::ModalOverlay(const Rect& viewFrame) : Pane(viewFrame) {
    GetFlex().SetFlexPosition(FlexPosition::Absolute);
    ChangeFlex(*this, [](Flex& settings) { settings.SetPosition(FlexEdge::All, 0); });
}

// A lost press is no click.
void EscapableModalOverlay::MouseUp(const Event& event) {
    if (event.Get<MouseEvent>())
        Dismiss();
}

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
