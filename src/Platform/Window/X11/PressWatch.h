// Hears of presses in other programs' windows.
#pragma once

#include "Platform/Window/X11/Connection.h"

#include <cstdint>
#include <optional>

namespace Platform::X11 {

// Takes nothing away from whoever the presses are for. Without the extension that it needs, as on a remote
// screen, it hears of none.
class PressWatch {
public:
    explicit PressWatch(const Connection& itsConnection) : connection(itsConnection) {}

    void Enable(bool enable);

    // Whether a button was pressed, anywhere on the screen; under Wayland only in windows on the X server.
    bool IsPress(const Event& event) const;

private:
    static constexpr std::uint8_t missing = 0;

    std::uint8_t FindExtension() const;

    const Connection& connection;
    std::optional<std::uint8_t> extension;
    bool isEnabled = false;
};

} // namespace Platform::X11
