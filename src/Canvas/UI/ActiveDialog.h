// What a frame knows of the dialog that it shows.
#pragma once

#include "Canvas/UI/Window.h"

namespace UI {

class ActiveDialog : public Window {
public:
    using Window::Window;

    // A modal dialog keeps mouse messages from the other windows, except from one with the capture. Those
    // behind the dialog still learn when the mouse enters and leaves them.
    virtual bool IsModal() const = 0;
    // While the dialog opens or closes, keys reach only the root window, and mouse messages only a window
    // with the capture.
    virtual bool IsOpeningOrClosing() const = 0;
    // Gets the keys that the root window hasn't used, before the focus window does. While the native window
    // is active, pressing Tab moves the focus instead.
    virtual bool HandleKeyDown(unsigned keyCode, char character, unsigned flags, bool repeat) = 0;
    virtual bool HandleKeyUp(unsigned keyCode, char character, unsigned flags) = 0;

    virtual void Dismiss(bool animated) = 0;

    bool IsDialog() const override { return true; }
};

} // namespace UI
