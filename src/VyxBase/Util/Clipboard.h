// Text, and a control's private data under a numeric type, on the clipboard.
#pragma once

#include "VyxBase/Util/String.h"

#include <cstdint>
#include <optional>
#include <vector>

// [main thread]
namespace Util::Clipboard {

using Bytes = std::vector<std::uint8_t>;

// Replaces all that was there, but only when there is something to put. Data without a type is left out.
void Set(std::optional<std::uint32_t> type, const Bytes& data, const String& text);

inline void Set(const String& text) { Set({}, {}, text); }

bool HasData(std::uint32_t type);
// Nothing when there is none, or more than maxLength bytes.
std::optional<Bytes> GetData(std::uint32_t type, std::uint32_t maxLength);
String GetString(); // null when there is no text

} // namespace Util::Clipboard
