#include "Product/Views/Pads/PadNode.h"

namespace OrvelReverb {

void PadNode::MouseDown(const Kelvane::Event& event) {
    Node::MouseDown(event);
    const auto* const mouse = event.Get<Kelvane::MouseEvent>();
    if (!mouse || mouse->button != 0)
        return;
    if (mouse->clickCount == 2 || HasModifier(event, Kelvane::Modifiers::Option)) {
        const auto held = LockDelegate();
        StopMoving(); // or the next move would undo it
        resetRequested();
    }
}

} // namespace OrvelReverb
