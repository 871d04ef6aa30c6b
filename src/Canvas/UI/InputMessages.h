// What mouse and key messages carry on their way from the native view to a window.
#pragma once

#include <cstdint>

namespace UI {

enum class MouseMessage : std::uint32_t {
    LeftDown,
    LeftUp,
    LeftDoubleClick,
    RightDown, // also a left press with the Super key held
    RightUp,
    RightDoubleClick,
    Move, // with or without a button held
    Wheel,
    CursorUpdate, // reaches no window: shows the cursor of the one with the capture, else the arrow
};

// The buttons and keys held during a message, combined. Command stands for Ctrl, Option for Alt, Control for
// the Super key.
namespace InputFlag {

constexpr unsigned LeftButton = 0x01, MiddleButton = 0x02, RightButton = 0x04;
constexpr unsigned Control = 0x08, Shift = 0x10, Command = 0x20, Option = 0x40;
// With OnMouseUp: the press was lost, not released over the window.
constexpr unsigned Cancelled = 0x8000'0000;

} // namespace InputFlag

// What a drop would do; the values combine into the operations that a drag's source allows.
namespace DragOperation {

constexpr unsigned None = 0, Copy = 1;

} // namespace DragOperation

} // namespace UI
