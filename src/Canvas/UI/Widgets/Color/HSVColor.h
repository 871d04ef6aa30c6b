// Colours as hue, saturation and value, each from 0 to 1.
#pragma once

#include <array>
#include <cstdint>

namespace UI {

struct HSVColor {
    enum Component : unsigned { Hue, Saturation, Value };

    std::array<double, 3> components{}; // by Component

    // Greys have the hue 0, black has no saturation either.
    static HSVColor FromARGB(std::uint32_t argb);

    // From 0 to 255.
    std::array<double, 3> ToRGB() const;
    std::uint32_t ToOpaqueARGB() const;

    friend bool operator==(const HSVColor&, const HSVColor&) = default;
};

} // namespace UI
