// The keys that controls know, by the codes of key messages.
#pragma once

namespace UI::KeyCode {

constexpr unsigned Return = 13, Escape = 27;
constexpr unsigned PageUp = 33, PageDown = 34, End = 35, Home = 36;
constexpr unsigned Left = 37, Up = 38, Right = 39, Down = 40;
constexpr unsigned F2 = 113, Enter = 4096; // that of the keypad

} // namespace UI::KeyCode
