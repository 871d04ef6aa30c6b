// How a host window looks and shows what moves in it.
#pragma once

#include <cstdint>

namespace UI::Native {

struct HostWindowStyle {
    bool borderless = false;   // always so inside a host's window
    bool ignoresInput = false; // the mouse acts on what lies below
    bool utility = false;      // small title bar, above its owner
    bool resizable = true;     // by the user; without it a host may give its view any size
    bool minimizeButton = true;
    bool maximizeButton = true;
    bool closeButton = true;
    bool hideTitleButtons = false;
    bool fullScreenPrimary = false;
    bool hud = false;
    bool hideUnusedButtons = false;
};

enum class SmoothAnimationMode : std::uint32_t {
    OpenGL, // falls back to the timer where OpenGL doesn't start
    Off,
    Timer,
};

} // namespace UI::Native
