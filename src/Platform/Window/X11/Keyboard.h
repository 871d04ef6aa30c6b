// What the keys mean on this user's keyboard.
#pragma once

#include "Platform/Window/X11/Connection.h"

#include <cstdint>
#include <memory>
#include <string>

struct xkb_compose_state;
struct xkb_context;
struct xkb_keymap;
struct xkb_state;

namespace Platform::X11 {

// The input flags of the modifier keys in an event's state.
std::uint32_t GetModifierFlags(std::uint16_t state);

class Keyboard {
public:
    explicit Keyboard(const Connection& itsConnection);
    ~Keyboard();
    Keyboard(const Keyboard&) = delete;
    Keyboard& operator=(const Keyboard&) = delete;

    // True for an event that was about the keyboard itself, such as another layout.
    bool HandleEvent(const Event& event);

    // The key's character as Input wants it. The state is that of the key event.
    char16_t GetCharacter(std::uint8_t key, std::uint16_t state) const;
    // What the key types, after dead keys. Call it once for each press.
    std::string Type(std::uint8_t key, std::uint16_t state);

private:
    void FollowDevice();
    void Load();
    // The key's symbol with only these modifiers.
    std::uint32_t GetSymbol(std::uint8_t key, std::uint16_t modifiers, unsigned layout) const;

    const Connection& connection;
    std::uint8_t firstEvent = 0; // 0 when the server says nothing about its keyboard
    int device = -1;
    bool isOutdated = false;
    xkb_context* const context;
    xkb_keymap* keyMap = nullptr;
    xkb_state* keyState = nullptr;
    xkb_compose_state* compose = nullptr;
};

} // namespace Platform::X11
