// Sees the keys of a host window before and after its frame does.
#pragma once

namespace UI {

class KeyboardMessageHandler {
public:
    // True when the key was used. Setting stop keeps it from the frame and the later call; if unused, it
    // still goes on to the host.
    virtual bool HandleKeyboardMessage(bool afterFrame, bool keyUp, unsigned keyCode, char character,
                                       unsigned flags, bool repeat, bool& stop) = 0;

protected:
    ~KeyboardMessageHandler() = default;
};

} // namespace UI
