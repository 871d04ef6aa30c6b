// The blends of single pixels, which every vector loop matches to the bit.
#pragma once

#include "Canvas/UI/Graphics/PremultipliedBlend.h"

#include <bit>
#include <cstdint>

#ifdef __SSE2__
#include <emmintrin.h>
#else // the same functions for other processors
#define SIMDE_ENABLE_NATIVE_ALIASES
#include <simde/x86/sse2.h>
#endif

namespace UI::Blit {

constexpr std::uint32_t RedBlue = 0x00FF00FF, Green = 0x0000FF00, Opaque = 0xFF000000;
// One just above and one just below 1 / 255: results depend on which is used.
constexpr float AboveInverse = std::bit_cast<float>(0x3B808083u),
                BelowInverse = std::bit_cast<float>(0x3B808080u);

// To nearest, ties to even.
inline int RoundToEven(float value) { return _mm_cvtss_si32(_mm_set_ss(value)); }

constexpr unsigned GetAlpha(std::uint32_t pixel) { return pixel >> 24; }

// An opaque mixture; the division is by 256.
constexpr std::uint32_t Mix(std::uint32_t source, unsigned weight, std::uint32_t pixel, unsigned rest) {
    const std::uint32_t redBlue = ((source & RedBlue) * weight + (pixel & RedBlue) * rest + 0x00800080) >> 8;
    const std::uint32_t green = ((source & Green) * weight + (pixel & Green) * rest + 0x00008000) >> 8;
    return (redBlue & RedBlue) | (green & Green) | Opaque;
}

constexpr std::uint32_t Lerp(std::uint32_t source, std::uint32_t pixel, unsigned weight) {
    return Mix(source, weight, pixel, 255 - weight);
}

// How much of a source pixel counts at an opacity.
inline unsigned GetWeight(unsigned alpha, float opacity) {
    return static_cast<std::uint8_t>(RoundToEven(static_cast<float>(alpha) * AboveInverse * opacity));
}

// Whether a blend onto this pixel has to keep it premultiplied.
constexpr bool IsLayerPixel(bool premultiplied, std::uint32_t pixel) {
    return premultiplied && GetAlpha(pixel) != 255;
}

// The pixel after a blend of this weight.
constexpr std::uint32_t Blend(std::uint32_t source, std::uint32_t pixel, unsigned weight,
                              bool premultiplied) {
    if (weight == 255)
        return source;
    if (weight == 0)
        return pixel;
    return IsLayerPixel(premultiplied, pixel) ? UI::BlendPremultiplied(pixel, source, weight)
                                              : Lerp(source, pixel, weight);
}

// Source-over with the alpha that really results.
inline std::uint32_t Composite(std::uint32_t source, std::uint32_t pixel, unsigned alpha,
                               bool premultiplied) {
    if (alpha == 255)
        return source | Opaque;
    if (alpha == 0)
        return pixel;
    if (IsLayerPixel(premultiplied, pixel))
        return UI::BlendPremultiplied(pixel, source, alpha);
    const unsigned below = GetAlpha(pixel);
    const int share = static_cast<std::uint8_t>(
        RoundToEven(static_cast<float>(255 - alpha) * static_cast<float>(below) * BelowInverse));
    const float scale = 255.f / static_cast<float>(share + static_cast<int>(alpha));
    const auto pixelWeight = static_cast<std::uint8_t>(RoundToEven(static_cast<float>(share) * scale));
    const auto sourceWeight = static_cast<std::uint8_t>(RoundToEven(static_cast<float>(alpha) * scale));
    const int result =
        RoundToEven(255.f - static_cast<float>(255 - below) * static_cast<float>(255 - alpha) * BelowInverse);
    return (Mix(source, sourceWeight, pixel, pixelWeight) & ~Opaque) | static_cast<std::uint32_t>(result)
                                                                           << 24;
}

} // namespace UI::Blit
