// What listeners are told about the mouse, the wheel and the keyboard.
#pragma once

#include "Kelvane/Geometry.h"

#include <chrono>
#include <cstdint>

namespace Kelvane {

// Every event is a CompositeEvent of the parts that it has; ask for one with Get. It lives for the call only.
class Event {
public:
    virtual ~Event() = default;

    // Null when the event has no such part: a release that merely ends a lost press has no MouseEvent.
    template <typename Part>
    const Part* Get() const {
        return dynamic_cast<const Part*>(this);
    }

    std::chrono::steady_clock::time_point timestamp = std::chrono::steady_clock::now();
    // Set by a listener that leaves the event to the windows behind.
    mutable bool ignored = false;

protected:
    Event() = default;
    Event(const Event&) = default;
    Event& operator=(const Event&) = default;
};

namespace Buttons {

constexpr std::uint64_t Primary = 1, Secondary = 2;

} // namespace Buttons

struct MouseEvent {
    Point position; // in the frame
    std::uint64_t buttons = 0;
    std::uint32_t button = 0;     // that the event is about: 0 primary, 1 secondary
    std::uint32_t clickCount = 0; // 1 or 2 for presses, else 0
};

struct ScrollEvent {
    float deltaX = 0;
    float deltaY = 0;
};

struct KeyboardEvent {
    std::uint32_t keyCode = 0;
};

// These differ from the classic windows' flags.
namespace Modifiers {

constexpr std::uint64_t CapsLock = 0x01, Command = 0x02, Control = 0x04, Option = 0x10, Shift = 0x20;
constexpr std::uint64_t CommandOrControl = Command | Control;

} // namespace Modifiers

struct ModifierEvent {
    std::uint64_t modifiers = 0;
};

// Whether one of these modifier keys is held.
inline bool HasModifier(const Event& event, std::uint64_t keys) {
    const auto* const held = event.Get<ModifierEvent>();
    return held && (held->modifiers & keys);
}

template <typename... Parts>
class CompositeEvent : public Event, public Parts... {
public:
    explicit CompositeEvent(Parts... parts) : Parts(parts)... {}
};

} // namespace Kelvane
