// Base64 with the standard alphabet and padding.
#pragma once

#include "VyxBase/Util/String.h"

#include <span>

namespace Util {

// The text has no line breaks, and is never null.
String Base64Encode(std::span<const std::uint8_t> bytes);

// Skips characters outside the alphabet, and drops a last group that is incomplete and not padded.
std::vector<std::uint8_t> Base64Decode(const String& text);

} // namespace Util
