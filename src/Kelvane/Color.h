// A colour of the toolkit.
#pragma once

namespace Kelvane {

// Components from 0 to 1, not premultiplied.
struct Color {
    float red = 0;
    float green = 0;
    float blue = 0;
    float alpha = 0;

    // 0xRRGGBB, opaque.
    static constexpr Color FromRGB(unsigned rgb) {
        return {static_cast<float>(rgb >> 16 & 255) / 255, static_cast<float>(rgb >> 8 & 255) / 255,
                static_cast<float>(rgb & 255) / 255, 1};
    }

    constexpr Color WithAlpha(float newAlpha) const { return {red, green, blue, newAlpha}; }

    friend constexpr bool operator==(const Color&, const Color&) = default;
};

} // namespace Kelvane
