// A view of somebody else's pixels, on which the 2D layer draws.
#pragma once

#include <cstddef>
#include <cstdint>

namespace Platform::Graphics {

// Words of 0xAARRGGBB with premultiplied colours, the top row first.
template <typename Word>
struct BasicPixels {
    Word* data = nullptr;
    int width = 0;
    int height = 0;
    int stride = 0; // words from one row to the next

    Word* GetRow(int y) const { return data + static_cast<std::ptrdiff_t>(y) * stride; }
};

using Pixels = BasicPixels<std::uint32_t>;
using ConstPixels = BasicPixels<const std::uint32_t>;

} // namespace Platform::Graphics
