// Copies texts into the fixed fields of host records.
#pragma once

#include "Platform/Base/Text.h"

#include <cstddef>
#include <string_view>

// Cuts what doesn't fit, but never inside a character. Bytes after the terminating NUL stay as they are.
template <std::size_t Size>
void CopyHostText(char (&field)[Size], std::string_view text) {
    const auto shown = Platform::Shorten(text, Size - 1);
    shown.copy(field, shown.size());
    field[shown.size()] = 0;
}
