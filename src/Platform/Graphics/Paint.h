// How the 2D layer draws a shape, picture or text.
#pragma once

#include "Platform/Graphics/Geometry.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace Platform::Graphics {

// 0xAARRGGBB, not premultiplied.
using Color = std::uint32_t;

// Clamped at both ends.
struct LinearGradient {
    Point start;
    Point end;
    std::vector<Color> colors;
    std::vector<float> positions{}; // 0 to 1, one for each colour; none: evenly spread
};

// Multiplies red, green and blue of a picture.
struct Tint {
    float red = 1;
    float green = 1;
    float blue = 1;
};

struct Paint {
    enum class Style : std::uint8_t { Fill, Stroke };
    enum class Cap : std::uint8_t { Butt, Round };
    // For pictures. With DestinationIn, what was there stays as far as the picture is opaque.
    enum class Blend : std::uint8_t { SourceOver, DestinationIn };

    Color color = 0xFF000000; // of a gradient or picture only the alpha counts
    Style style = Style::Fill;
    bool antiAlias = false; // text always is
    Blend blend = Blend::SourceOver;

    // Strokes have mitred joins, up to 4 times their width.
    float strokeWidth = 0; // 0 or below: one device pixel
    Cap cap = Cap::Butt;
    // On, off, on, off …; ignored when their number is odd, one is negative or they add up to 0.
    std::vector<float> dashes{};

    std::optional<LinearGradient> gradient{};
    std::optional<Tint> tint{};
};

} // namespace Platform::Graphics
