// The encodings' rules, written out because the C library's converters depend on the host's locale.
#include "Platform/Base/Text.h"

#include <algorithm>
#include <cstdint>

namespace Platform {

namespace {

// Lies above 0x10FFFF, so it can't be mistaken for a decoded character.
constexpr char32_t Invalid = 0xFFFFFFFF;

// What the bytes 0x80 to 0xFF stand for.
constexpr char16_t MacRomanTable[128] = {
    0x00C4, 0x00C5, 0x00C7, 0x00C9, 0x00D1, 0x00D6, 0x00DC, 0x00E1, 0x00E0, 0x00E2, 0x00E4, 0x00E3, 0x00E5,
    0x00E7, 0x00E9, 0x00E8, 0x00EA, 0x00EB, 0x00ED, 0x00EC, 0x00EE, 0x00EF, 0x00F1, 0x00F3, 0x00F2, 0x00F4,
    0x00F6, 0x00F5, 0x00FA, 0x00F9, 0x00FB, 0x00FC, 0x2020, 0x00B0, 0x00A2, 0x00A3, 0x00A7, 0x2022, 0x00B6,
    0x00DF, 0x00AE, 0x00A9, 0x2122, 0x00B4, 0x00A8, 0x2260, 0x00C6, 0x00D8, 0x221E, 0x00B1, 0x2264, 0x2265,
    0x00A5, 0x00B5, 0x2202, 0x2211, 0x220F, 0x03C0, 0x222B, 0x00AA, 0x00BA, 0x03A9, 0x00E6, 0x00F8, 0x00BF,
    0x00A1, 0x00AC, 0x221A, 0x0192, 0x2248, 0x2206, 0x00AB, 0x00BB, 0x2026, 0x00A0, 0x00C0, 0x00C3, 0x00D5,
    0x0152, 0x0153, 0x2013, 0x2014, 0x201C, 0x201D, 0x2018, 0x2019, 0x00F7, 0x25CA, 0x00FF, 0x0178, 0x2044,
    0x20AC, 0x2039, 0x203A, 0xFB01, 0xFB02, 0x2021, 0x00B7, 0x201A, 0x201E, 0x2030, 0x00C2, 0x00CA, 0x00C1,
    0x00CB, 0x00C8, 0x00CD, 0x00CE, 0x00CF, 0x00CC, 0x00D3, 0x00D4, 0xF8FF, 0x00D2, 0x00DA, 0x00DB, 0x00D9,
    0x0131, 0x02C6, 0x02DC, 0x00AF, 0x02D8, 0x02D9, 0x02DA, 0x00B8, 0x02DD, 0x02DB, 0x02C7,
};

// Leaves out 0xD800 to 0xDFFF, the halves of UTF-16 pairs, which are no characters.
bool IsCodePoint(char32_t value) { return value < 0xD800 || (value > 0xDFFF && value <= 0x10FFFF); }

// A character's second byte or a later one.
bool IsTrail(char byte) { return (byte & 0xC0) == 0x80; }

// The code point at position, which moves behind it.
char32_t DecodeUTF8(std::string_view text, std::size_t& position) {
    // The position must lie inside the text. It moves by at least one byte even when the result is
    // Invalid, so callers' loops end.
    const auto lead = static_cast<std::uint8_t>(text[position++]);
    if (lead < 0x80)
        return lead;
    const unsigned following = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : 1;
    // 0x80 to 0xBF are later bytes, 0xC0 and 0xC1 could only begin forms that are too long, and
    // leads above 0xF4 exceed 0x10FFFF.
    if (lead < 0xC2 || lead > 0xF4 || text.size() - position < following)
        return Invalid;
    // Keeps the lead's payload bits. For E2 82 AC the mask is 0x0F, and the value grows from 0x2
    // to 0x82 to 0x20AC.
    char32_t value = lead & (0x3F >> following);
    for (unsigned i = 0; i < following; ++i) {
        // The wrong byte isn't consumed, as it may begin the next character.
        if (!IsTrail(text[position]))
            return Invalid;
        value = value << 6 | (text[position++] & 0x3F);
    }
    constexpr char32_t smallest[] = {0, 0x80, 0x800, 0x10000};
    // Refuses forms longer than needed: E0 80 AF gives 0x2F, which is below 0x800. ED A0 80 gives
    // 0xD800, half of a pair.
    return value >= smallest[following] && IsCodePoint(value) ? value : Invalid;
}

} // namespace

bool IsValidUTF8(std::string_view text) {
    for (std::size_t position = 0; position < text.size();)
        if (DecodeUTF8(text, position) == Invalid)
            return false;
    return true;
}

// Leaves the text as it was when it begins otherwise.
bool Take(std::string_view& text, std::string_view expected) {
    if (!text.starts_with(expected))
        return false;
    text.remove_prefix(expected.size());
    return true;
}

// The text must not be empty. Malformed input yields U+FFFD.
char32_t TakeCodePoint(std::string_view& text) {
    std::size_t position = 0;
    const char32_t codePoint = DecodeUTF8(text, position);
    text.remove_prefix(position);
    return codePoint == Invalid ? U'\uFFFD' : codePoint;
}

std::optional<std::u16string> UTF16FromUTF8(std::string_view text) {
    std::u16string units;
    // Enough for any text: one to three bytes become one unit, and four become two.
    units.reserve(text.size());
    for (std::size_t position = 0; position < text.size();) {
        const char32_t value = DecodeUTF8(text, position);
        if (value == Invalid)
            return {};
        if (value < 0x10000) {
            units += static_cast<char16_t>(value);
        } else {
            // 0xD7C0 is 0xD800 less 0x40, which takes off the 0x10000 that pairs leave out.
            // 0x1F600 becomes 0xD83D and 0xDE00.
            units += static_cast<char16_t>(0xD7C0 + (value >> 10));
            units += static_cast<char16_t>(0xDC00 + (value & 0x3FF));
        }
    }
    return units;
}

std::optional<std::string> UTF8FromUTF16(std::u16string_view text) {
    std::string bytes;
    bytes.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        char32_t value = text[i];
        const bool high = value >= 0xD800 && value < 0xDC00;
        // Only a complete pair is joined. A half on its own keeps its value and fails the next
        // check.
        if (high && i + 1 < text.size() && text[i + 1] >= 0xDC00 && text[i + 1] < 0xE000)
            value = 0x10000 + ((value - 0xD800) << 10) + (text[++i] - 0xDC00);
        if (!IsCodePoint(value))
            return {};
        AppendUTF8(bytes, value);
    }
    return bytes;
}

std::optional<std::string> UTF8FromUTF32(std::u32string_view text) {
    std::string bytes;
    bytes.reserve(text.size());
    for (const char32_t value : text) {
        if (!IsCodePoint(value))
            return {};
        AppendUTF8(bytes, value);
    }
    return bytes;
}

std::u16string UTF16FromMacRoman(std::string_view text) {
    std::u16string units;
    units.reserve(text.size());
    for (const char c : text) {
        const auto byte = static_cast<std::uint8_t>(c);
        units += byte < 0x80 ? static_cast<char16_t>(byte) : MacRomanTable[byte - 0x80];
    }
    return units;
}

std::optional<std::string> MacRomanFromUTF16(std::u16string_view text) {
    std::string bytes;
    bytes.reserve(text.size());
    for (const char16_t unit : text) {
        if (unit < 0x80) {
            bytes += static_cast<char>(unit);
            continue;
        }
        // The place in the table gives the byte: 0x20AC stands at index 91, so it becomes 0xDB.
        // Halves of pairs aren't in the table, so characters above 0xFFFF make the whole
        // conversion fail.
        const auto* found = std::find(std::begin(MacRomanTable), std::end(MacRomanTable), unit);
        if (found == std::end(MacRomanTable))
            return {};
        bytes += static_cast<char>(0x80 + (found - MacRomanTable));
    }
    return bytes;
}

std::int32_t CountCodePoints(std::string_view text) {
    std::int32_t count = 0;
    // Malformed bytes count too: E2 41 makes two, one for the stray lead and one for the letter.
    for (; !text.empty(); ++count)
        TakeCodePoint(text);
    return count;
}

std::size_t GetCharacterEnd(std::string_view text, std::size_t place) {
    // In C3 A9 61, place 0 leads to 2. A place at the end or beyond is returned unchanged.
    while (place < text.size() && ++place < text.size() && IsTrail(text[place])) {
    }
    return place;
}

std::size_t GetPreviousCharacter(std::string_view text, std::size_t place) {
    // Steps back at least one byte, except from 0. The place may be the text's size but no more.
    while (place > 0 && IsTrail(text[--place])) {
    }
    return place;
}

std::string_view Shorten(std::string_view text, std::size_t maxBytes) {
    // Starting one byte further on keeps a character that ends exactly at the limit. For 61 C3 A9
    // and a limit of 2, the search goes from 3 back to 1, so only the 61 is left.
    return text.size() <= maxBytes ? text : text.substr(0, GetPreviousCharacter(text, maxBytes + 1));
}

// Doesn't check the code point, so callers must do so first.
void AppendUTF8(std::string& text, char32_t codePoint) {
    if (codePoint < 0x80) {
        text += static_cast<char>(codePoint);
        return;
    }
    const int following = codePoint < 0x800 ? 1 : codePoint < 0x10000 ? 2 : 3;
    constexpr int leads[] = {0, 0xC0, 0xE0, 0xF0};
    // The lead takes the bits above those of the later bytes, six in each: 0x20AC gives E2, then
    // 82 and AC.
    text += static_cast<char>(leads[following] | codePoint >> (6 * following));
    for (int i = following - 1; i >= 0; --i)
        text += static_cast<char>(0x80 | (codePoint >> (6 * i) & 0x3F));
}

} // namespace Platform
