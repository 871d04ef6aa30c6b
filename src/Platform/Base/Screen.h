// The size of the screen, which only the window layer knows.
#pragma once

namespace Platform {

struct ScreenSize {
    unsigned width = 0;
    unsigned height = 0;
};

// Zero without a screen.
ScreenSize GetMainScreenSize();

// The window layer supplies it for as long as it is loaded.
void SetMainScreenSizeSource(ScreenSize (*source)());

} // namespace Platform
