// Arithmetic on premultiplied pixels, rounded to the nearest value.
#pragma once

#include <cstdint>

namespace Platform::Graphics {

// Every channel times factor / 255.
constexpr std::uint32_t MultiplyPixel(std::uint32_t pixel, std::uint32_t factor) {
    std::uint32_t even = (pixel & 0x00FF00FF) * factor + 0x00800080;
    std::uint32_t odd = (pixel >> 8 & 0x00FF00FF) * factor + 0x00800080;
    even = (even + (even >> 8 & 0x00FF00FF)) >> 8 & 0x00FF00FF;
    odd = (odd + (odd >> 8 & 0x00FF00FF)) & 0xFF00FF00;
    return even | odd;
}

constexpr std::uint32_t BlendOver(std::uint32_t source, std::uint32_t ground) {
    return source + MultiplyPixel(ground, 255 - (source >> 24));
}

constexpr std::uint32_t Premultiply(std::uint32_t color) {
    return MultiplyPixel(color | 0xFF000000, color >> 24);
}

} // namespace Platform::Graphics
