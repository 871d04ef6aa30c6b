/*
 * Blends two packed colours channel by channel into a row of equally spaced ones.
 */
#include "Canvas/UI/ColorRamp.h"

#include "Canvas/UI/Geometry.h"

namespace UI {

std::vector<std::uint32_t> MakeColorRamp(unsigned count, std::uint32_t first, std::uint32_t last) {
    std::vector<std::uint32_t> ramp(count, first);
    // Also keeps the divisor below from being 0.
    if (count < 2 || first == last)
        return ramp;
    const auto steps = static_cast<float>(count - 1);
    for (unsigned i = 0; i < count; ++i) {
        const float part = static_cast<float>(i) / steps;
        ramp[i] = 0xFF000000;
        // With a count of 3, a channel that goes from 0 to 200 gets 0, 100 and 200.
        for (const unsigned shift : {0u, 8u, 16u}) {
            const auto from = static_cast<float>(first >> shift & 0xFF),
                       to = static_cast<float>(last >> shift & 0xFF);
            ramp[i] |= static_cast<std::uint32_t>(RoundToInt((to - from) * part + from)) << shift;
        }
    }
    return ramp;
}

} // namespace UI
