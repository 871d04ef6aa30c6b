// The size of the screen, which only the window layer knows.
#pragma once

namespace Platform {

struct ScreenSize {
    unsigned width = 0;
    unsigned height = 0;
};

// Zero without a screen, or until the window layer has connected to it.
ScreenSize GetMainScreenSize();

// The window layer supplies it from its first connection on.
void SetMainScreenSizeSource(ScreenSize (*source)());

} // namespace Platform
