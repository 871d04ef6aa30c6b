// What the user does with mouse and keyboard, as a view hears of it.
#pragma once

#include "Platform/Window/Geometry.h"

#include <cstdint>
#include <string>

namespace Platform {

// Buttons that are held and modifier keys, as bits of one word. Ctrl counts as Command and Alt as Option;
// the Super key is Control.
namespace InputFlags {
enum : std::uint32_t {
    LeftButton = 0x01,
    MiddleButton = 0x02,
    RightButton = 0x04,
    Control = 0x08,
    Shift = 0x10,
    Command = 0x20,
    Option = 0x40,
    CapsLock = 0x80, // only in Desktop::GetModifiers
    Modifiers = Control | Shift | Command | Option,
};
} // namespace InputFlags

// Characters of keys that have none of their own.
namespace KeyCharacters {
enum : char16_t {
    Enter = 0x03, // of the number pad
    Tab = 0x09,
    Return = 0x0D,
    BackTab = 0x19, // Tab with Shift
    Escape = 0x1B,
    Backspace = 0x7F,
    Up = 0xF700,
    Down = 0xF701,
    Left = 0xF702,
    Right = 0xF703,
    F1 = 0xF704, // and on to F24
    Insert = 0xF746,
    Delete = 0xF728,
    Home = 0xF729,
    End = 0xF72B,
    PageUp = 0xF72C,
    PageDown = 0xF72D,
};
} // namespace KeyCharacters

struct Input {
    enum class Kind : std::uint8_t { Down, Up, Move, Wheel, Enter, Leave, KeyDown, KeyUp };

    Kind kind = Kind::Move;
    Point at{}; // in the view
    // For Down and Up, RightButton means that button, and its absence the left one; other buttons aren't
    // reported. Move has the buttons that are held.
    std::uint32_t flags = 0;
    int clicks = 0;         // of Down: 1, 2 for a double click, and on
    float dx = 0;           // of Wheel: 120 for each notch; to the left and
    float dy = 0;           // away from the user are positive
    char16_t character = 0; // the key's without modifiers but Shift, or one of KeyCharacters; 0 for none
    bool repeat = false;
    std::string text{}; // of KeyDown: what it types after dead keys, in UTF-8
};

} // namespace Platform
