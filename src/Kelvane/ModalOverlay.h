// Covers a toolkit window and shows a modal view on top.
#pragma once

#include "Kelvane/Pane.h"

namespace Kelvane {

class ModalOverlay : public Pane {
public:
    explicit ModalOverlay(const Rect& viewFrame = {});

    // Emitted once, when the window has dismissed the overlay.
    Signal<> dismissed;
};

// Is also dismissed by Escape and by a click that reaches it.
class EscapableModalOverlay : public ModalOverlay, public KeyboardListener {
public:
    using ModalOverlay::ModalOverlay;

    void MouseDown(const Event& event) override;
    void MouseUp(const Event& event) override;
    bool KeyDown(const Event& event) override;
    bool KeyUp(const Event& event) override;

private:
    void Dismiss();

    bool isPressed = false;
};

} // namespace Kelvane
