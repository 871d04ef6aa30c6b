// Pixels on their way to the compositor.
#pragma once

#include <any>
#include <cstdint>

namespace Swirlent {

// 0xAARRGGBB, premultiplied.
struct PixelBuffer {
    std::any keepAlive{}; // owns the pixels, and nothing else: it may die on the render thread
    std::uint32_t* pixels = nullptr;
    int width = 0;
    int height = 0;
    int rowLength = 0; // pixels from one row to the next
};

} // namespace Swirlent
