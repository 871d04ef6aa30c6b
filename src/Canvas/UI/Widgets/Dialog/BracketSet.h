// Frames a group of controls in a dialog, and disappears with it.
#pragma once

#include "Canvas/UI/Window.h"
#include "Canvas/UI/WindowAnimator.h"

namespace UI {

// The two windows inside belong to the owner.
class BracketSet : public Window {
public:
    using Window::Window;

    void FadeOut(unsigned duration, const WindowAnimator::Options& options);
    // Shrinks the brackets towards the middle.
    void Collapse(unsigned duration, const WindowAnimator::Options& options);

    Window* brackets = nullptr;
    Window* caption = nullptr;
};

} // namespace UI
