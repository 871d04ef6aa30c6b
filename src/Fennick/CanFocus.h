// Marks a window that can hold the keyboard focus, and lets it steer the Tab key.
#pragma once

namespace UI {
enum class FocusDirection;
}

namespace Fennick {

// A second base besides UI::Window. [main thread]
class CanFocus {
public:
    virtual ~CanFocus() = default;

    // Where Tab and Shift+Tab lead from here: through the frame's tree of windows.
    virtual CanFocus* GetPreviousFocus();
    virtual CanFocus* GetNextFocus();

    // The target inside this window for a move in that direction, if it has its own.
    virtual CanFocus* GetFocusEntry(UI::FocusDirection) { return nullptr; }

    // True keeps a walk that starts here out of this window's children.
    virtual bool HandlesInnerFocus() { return false; }

    virtual bool AcceptsFocus() { return true; }
};

} // namespace Fennick
