// Strict conversions between text encodings: input that isn't valid, or has no equivalent, gives nothing.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Platform {

// Rejects overlong forms, surrogates and code points above U+10FFFF.
bool IsValidUTF8(std::string_view text);
std::optional<std::u16string> UTF16FromUTF8(std::string_view text);
std::optional<std::string> UTF8FromUTF16(std::u16string_view text);
std::optional<std::string> UTF8FromUTF32(std::u32string_view text);

std::u16string UTF16FromMacRoman(std::string_view text);
std::optional<std::string> MacRomanFromUTF16(std::u16string_view text);

// Cuts the expected text off the beginning. False if the text begins otherwise.
bool Take(std::string_view& text, std::string_view expected);
// Takes the first code point off a text that isn't empty: U+FFFD for what isn't one.
char32_t TakeCodePoint(std::string_view& text);

std::int32_t CountCodePoints(std::string_view text);

// Where the character at a place of UTF-8 ends, and where the one before a place begins. In damaged text,
// stray bytes count with the character before them.
std::size_t GetCharacterEnd(std::string_view text, std::size_t place);
std::size_t GetPreviousCharacter(std::string_view text, std::size_t place);

// The whole characters at the text's start that fit into maxBytes.
std::string_view Shorten(std::string_view text, std::size_t maxBytes);

// Appends one code point, which must be valid.
void AppendUTF8(std::string& text, char32_t codePoint);

} // namespace Platform
