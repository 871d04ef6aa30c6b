// The fonts of a canvas by name, as layouts choose them.
#pragma once

#include <array>
#include <cstdint>

namespace Util {
class PropertySerializer;
}

namespace UI {

// The value is the font's number in the canvas.
enum class DefaultFont : std::uint32_t {
    Normal,
    Small,
    Smaller,
    Tiny,
    Large,
    Larger,
    EvenLarger,
    Huge,
    SuperHuge,
    NormalItalic,
    NormalBold,
    LargerBold,
    NormalUnderline,
    Narrow,
    Unicode,
    UnicodeItalic,
    Monospace
};

// In the order of the values.
extern const std::array<const char*, 17> defaultFontNames;

// Registers them as the property type "Font", unless the serializer has one already.
void RegisterDefaultFontType(Util::PropertySerializer& serializer);

} // namespace UI
