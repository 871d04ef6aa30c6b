// Any event or error that the X server sends.
#pragma once

#include <cstdint>
#include <cstdlib>
#include <memory>

struct xcb_button_press_event_t;

namespace Platform::X11 {

struct Free {
    void operator()(void* memory) const { std::free(memory); }
};

template <typename Reply>
using ReplyPointer = std::unique_ptr<Reply, Free>;

class Event {
public:
    // Takes what xcb allocated; null for none.
    explicit Event(void* allocated = nullptr) : data(allocated) {}

    explicit operator bool() const { return data != nullptr; }

    std::uint8_t GetType() const { return As<std::uint8_t>() & 0x7F; }

    // Whether another program sent it, not the server.
    bool IsSent() const { return As<std::uint8_t>() & 0x80; }

    template <typename Kind>
    const Kind& As() const {
        return *static_cast<const Kind*>(data.get());
    }

    // All events of mouse and keys begin alike.
    const xcb_button_press_event_t& AsInput() const { return As<xcb_button_press_event_t>(); }

private:
    ReplyPointer<void> data;
};

} // namespace Platform::X11
