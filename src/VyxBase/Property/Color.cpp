/*
 * Converts colours to and from text byte by byte: 0x80102030 becomes "102030.80", and 0xFF102030
 * just "102030".
 */
#include "VyxBase/Property/Color.h"

#include <initializer_list>

namespace Util {

String ColorToHexString(unsigned color, bool withPrefix) {
    const auto channel = [color](unsigned shift) {
        return String::FromUnsigned(color >> shift & 255, 16, 2);
    };
    String text = String(withPrefix ? "#" : "") + channel(16) + channel(8) + channel(0);
    if (color >> 24 != 255)
        text += "." + channel(24);
    return text;
}

// Unset for any other length, or if a pair of digits can't be read.
checked_value<unsigned> ColorFromHexString(const String& text) {
    String digits = text.Trimmed();
    if (digits.StartsWith("#"))
        digits.Remove(0, 1);
    const bool hasAlpha = digits.GetLength() == 9; // after any one character
    if (!hasAlpha && digits.GetLength() != 6)
        return {};
    unsigned color = 255;
    // Alpha stands last but is read first, so that the three shifts carry it to the top: 0x80,
    // 0x8010, 0x801020, 0x80102030. Without alpha, the initial 255 is carried there instead.
    for (const unsigned position : {7u, 0u, 2u, 4u}) {
        if (position == 7 && !hasAlpha)
            continue;
        const auto channel = digits.Mid(position, 2).ToUnsigned(16);
        if (!channel)
            return {};
        color = position == 7 ? *channel : color << 8 | *channel;
    }
    return color;
}

String serializeColor(const unsigned& color) { return ColorToHexString(color, false); }

checked_value<unsigned> deserializeColor(const String& text) { return ColorFromHexString(text); }

} // namespace Util
