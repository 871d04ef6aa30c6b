/*
 * Converts colours and text into the form the canvas draws.
 */
#include "Kelvane/SkiaSupport.h"

#include <cmath>

namespace Kelvane {

namespace {

// Rounds halves away from zero. Of a result that doesn't fit, the lowest byte counts.
std::uint32_t ToByte(float component) {
    // 1.2 gives 306, whose lowest byte is 50. The limit below keeps the cast to int defined and
    // turns NaN into 0.
    const float scaled = component * 255 + (component < 0 ? -0.5F : 0.5F);
    return std::abs(scaled) < 1e9F ? static_cast<std::uint32_t>(static_cast<int>(scaled)) & 255 : 0;
}

} // namespace

// The result refers to the argument or to displayText, so it holds only until the next call or the
// end of either.
const std::string& DrawsWithSkia::PrepareText(const std::string& text, Platform::Graphics::Font& font,
                                              const Typeface& typeface) {
    if (!font.typeface || font.typeface->HasAllCharacters(text))
        return text;
    displayText = PrecomposedUTF8(text);
    font = font.ForText(text, typeface.style == 1);
    return displayText;
}

Platform::Graphics::Color MakeSkiaColor(const Color& color, float opacity) {
    return ToByte(color.alpha * opacity) << 24 | ToByte(color.red) << 16 | ToByte(color.green) << 8 |
           ToByte(color.blue);
}

} // namespace Kelvane
