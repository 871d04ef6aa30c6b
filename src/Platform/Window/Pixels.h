// A picture that somebody else keeps.
#pragma once

#include <cstdint>

namespace Platform {

struct Pixels {
    const std::uint32_t* data = nullptr; // 0xAARRGGBB, from the top row down
    int width = 0;
    int height = 0;
    int stride = 0;  // pixels from one row to the next
    float scale = 1; // pixels for each point
};

} // namespace Platform
