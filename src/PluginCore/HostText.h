// Copies texts into the fixed fields of host records.
#pragma once

#include <cstddef>
#include <string_view>

// Cuts what doesn't fit, but never inside a character. Bytes after the terminating NUL stay as they are.
template <std::size_t Size>
void CopyHostText(char (&field)[Size], std::string_view text) {
    std::size_t length = text.size();
    if (length >= Size) {
        length = Size - 1;
        while (length > 0 && (static_cast<unsigned char>(text[length]) & 0xC0) == 0x80)
            --length;
    }
    text.copy(field, length);
    field[length] = 0;
}
