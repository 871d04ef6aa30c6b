/*
 * Converts between 0xAARRGGBB and hue, saturation and value; alpha is dropped in one direction and
 * set to 255 in the other.
 */
#include "Canvas/UI/Widgets/Color/HSVColor.h"

#include <algorithm>
#include <cmath>

namespace UI {

HSVColor HSVColor::FromARGB(std::uint32_t argb) {
    const double red = (argb >> 16 & 0xFF) / 255.0, green = (argb >> 8 & 0xFF) / 255.0,
                 blue = (argb & 0xFF) / 255.0;
    const double most = std::max({red, green, blue}), spread = most - std::min({red, green, blue});
    // Without spread there is no hue, and dividing by it would fail; this also covers black, where
    // most is 0.
    if (spread == 0)
        return {{0, 0, most}};
    double sixths = 0;
    // The 6 keeps the hue from going negative: 0xFFFF0080 gives 6 - 0.5, a hue of about 0.92.
    if (most == red)
        sixths = (green - blue) / spread + (green < blue ? 6 : 0);
    else if (most == green)
        sixths = (blue - red) / spread + 2;
    else
        sixths = (red - green) / spread + 4;
    return {{sixths / 6, spread / most, most}};
}

std::array<double, 3> HSVColor::ToRGB() const {
    const auto [hue, saturation, value] = components;
    // Each channel is full for a third of the circle around its own colour, and falls off to both sides.
    const auto getChannel = [&, h = hue, s = saturation, v = value](double start) {
        // For an orange with h * 6 = 0.5 and s = v = 1, red gets 255, green 127.5 and blue 0.
        const double sixths = std::fmod(start + h * 6, 6);
        return 255 * v * (1 - s * std::clamp(std::min(sixths, 4 - sixths), 0.0, 1.0));
    };
    return {getChannel(5), getChannel(3), getChannel(1)};
}

std::uint32_t HSVColor::ToOpaqueARGB() const {
    std::uint32_t argb = 0xFF;
    for (const double channel : ToRGB())
        argb = argb << 8 | static_cast<std::uint32_t>(std::lround(channel));
    return argb;
}

} // namespace UI
