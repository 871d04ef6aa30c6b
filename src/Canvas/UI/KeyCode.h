// The keys that the editor knows, by the codes of key messages.
#pragma once

namespace UI::KeyCode {

constexpr unsigned Backspace = 8, Tab = 9, Return = 13, Escape = 27, Space = 32;
constexpr unsigned PageUp = 33, PageDown = 34, End = 35, Home = 36;
constexpr unsigned Left = 37, Up = 38, Right = 39, Down = 40;
constexpr unsigned Insert = 45, Delete = 46;
constexpr unsigned F1 = 112, F2 = 113, F4 = 115, F24 = 135;
constexpr unsigned Enter = 4096; // that of the keypad

} // namespace UI::KeyCode
