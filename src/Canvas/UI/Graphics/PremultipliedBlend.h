// The blend for buffers whose pixels are premultiplied, as the layers of the compositor want them.
#pragma once

#include <cstdint>
#include <initializer_list>

namespace UI {

constexpr unsigned DivideBy255(unsigned value) { return (value + 128 + ((value + 128) >> 8)) >> 8; }

// The colour's red, green and blue at this opacity over a premultiplied pixel. On an opaque pixel every
// drawing operation uses its own formula instead.
constexpr std::uint32_t BlendPremultiplied(std::uint32_t pixel, std::uint32_t colour, unsigned opacity) {
    std::uint32_t result = 0;
    for (const unsigned shift : {0u, 8u, 16u, 24u}) {
        const unsigned over = shift == 24 ? 255 : colour >> shift & 0xFF;
        result |= DivideBy255(over * opacity + (pixel >> shift & 0xFF) * (255 - opacity)) << shift;
    }
    return result;
}

} // namespace UI
