// How the classic fonts put a colour onto a pixel that a glyph covers in part.
#pragma once

#include "Canvas/UI/Graphics/PremultipliedBlend.h"

#include <cmath>
#include <cstdint>

namespace UI {

// Expects pixels that aren't premultiplied, unless the buffer is one of a layer. Divides by 256 where the
// background is opaque: white on white gives 254.
inline std::uint32_t BlendText(std::uint32_t pixel, std::uint32_t color, unsigned coverage,
                               bool premultiplied) {
    if (coverage == 255)
        return color | 0xFF000000;
    if (coverage == 0)
        return pixel;
    const unsigned alpha = pixel >> 24;
    if (premultiplied && alpha != 255)
        return BlendPremultiplied(pixel, color, coverage);

    unsigned groundWeight = 255 - coverage, colorWeight = coverage, newAlpha = 255;
    if (alpha != 255) {
        const auto round = [](float value) { return static_cast<unsigned>(std::lrintf(value)); };
        const unsigned rest = round(static_cast<float>((255 - coverage) * alpha) / 255);
        const float share = 255 / static_cast<float>(rest + coverage);
        groundWeight = round(static_cast<float>(rest) * share);
        colorWeight = round(static_cast<float>(coverage) * share);
        newAlpha = round(255 - static_cast<float>((255 - alpha) * (255 - coverage)) / 255);
    }
    const std::uint32_t redBlue =
        ((pixel & 0xFF00FF) * groundWeight + (color & 0xFF00FF) * colorWeight + 0x800080) >> 8 & 0xFF00FF;
    const std::uint32_t green =
        ((pixel & 0x00FF00) * groundWeight + (color & 0x00FF00) * colorWeight + 0x008000) >> 8 & 0x00FF00;
    return newAlpha << 24 | redBlue | green;
}

} // namespace UI
