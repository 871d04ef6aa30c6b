// What a frame knows of the dialog that it shows.
#pragma once

#include "Canvas/UI/Window.h"

namespace UI {

class ActiveDialog : public Window {
public:
    using Window::Window;

    // A modal dialog keeps the mouse's messages from the other windows, except from one with the capture.
    // While the mouse is over the dialog, the windows behind it still hear of it entering and leaving them.
    virtual bool IsModal() const = 0;
    // While it opens or closes, keys reach only the root window, and the mouse only a window with the
    // capture.
    virtual bool IsOpeningOrClosing() const = 0;
    // Offered each key that the root window hasn't used, except a press of Tab while the native window is
    // active, before the focus window.
    virtual bool HandleKeyDown(unsigned keyCode, char character, unsigned flags, bool repeat) = 0;
    virtual bool HandleKeyUp(unsigned keyCode, char character, unsigned flags) = 0;

    virtual void Dismiss(bool animated) = 0;

    bool IsDialog() const override { return true; }
};

} // namespace UI
