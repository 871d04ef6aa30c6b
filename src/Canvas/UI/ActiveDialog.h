// What a frame knows of the dialog that it shows.
#pragma once

#include "Canvas/UI/Window.h"

namespace UI {

class ActiveDialog : public Window {
public:
    using Window::Window;

    // A modal dialog keeps all mouse messages from the other windows.
    virtual bool IsModal() const = 0;
    // While the dialog opens or closes, the frame takes no input.
    virtual bool IsOpeningOrClosing() const = 0;
    // Offered each key before the focus window.
    virtual bool HandleKeyDown(unsigned keyCode, char character, unsigned flags, bool repeat) = 0;
    virtual bool HandleKeyUp(unsigned keyCode, char character, unsigned flags) = 0;

    virtual void Dismiss(bool animated) = 0;

    bool IsDialog() const override { return true; }
};

} // namespace UI
