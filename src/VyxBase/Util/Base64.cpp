// The two directions of Base64.
#include "VyxBase/Util/Base64.h"

#include <array>

namespace Util {

namespace {

constexpr std::string_view Alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
constexpr std::uint8_t Invalid = 0xFF;

constexpr std::array<std::uint8_t, 256> DecodingTable = [] {
    std::array<std::uint8_t, 256> table{};
    table.fill(Invalid);
    for (std::size_t i = 0; i < Alphabet.size(); ++i)
        table[static_cast<std::uint8_t>(Alphabet[i])] = static_cast<std::uint8_t>(i);
    return table;
}();

} // namespace

String Base64Encode(std::span<const std::uint8_t> bytes) {
    std::string text((bytes.size() + 2) / 3 * 4, '=');
    char* out = text.data();
    for (std::size_t i = 0; i < bytes.size(); i += 3, out += 4) {
        const std::size_t present = std::min<std::size_t>(3, bytes.size() - i);
        std::uint32_t group = 0;
        for (std::size_t j = 0; j < 3; ++j)
            group = group << 8 | (j < present ? bytes[i + j] : 0u);
        for (std::size_t j = 0; j <= present; ++j)
            out[j] = Alphabet[group >> (18 - 6 * j) & 63];
    }
    return String(std::move(text));
}

std::vector<std::uint8_t> Base64Decode(const String& text) {
    std::vector<std::uint8_t> bytes;
    bytes.reserve(text.GetLength() / 4 * 3);
    const auto append = [&bytes](std::uint32_t group, unsigned count) {
        for (unsigned i = 0; i < count; ++i)
            bytes.push_back(static_cast<std::uint8_t>(group >> (16 - 8 * i)));
    };

    std::uint32_t group = 0;
    unsigned found = 0;   // characters of the current group
    unsigned padding = 0; // '=' since the last of them
    for (const char c : text.GetView()) {
        const std::uint8_t value = DecodingTable[static_cast<std::uint8_t>(c)];
        if (value == Invalid) {
            padding += c == '=';
            continue;
        }
        padding = 0;
        group = group << 6 | value;
        if (++found == 4) {
            append(group, 3);
            group = found = 0;
        }
    }
    if (found > 0 && padding >= 4 - found && padding < 3)
        append(group << 6 * (4 - found), 3 - padding);
    return bytes;
}

} // namespace Util
