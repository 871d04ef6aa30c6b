// The tolerant reader of JSON texts.
#pragma once

#include "VyxBase/Util/JSONValue.h"

#include <optional>

namespace Util {

// Accepts comments, any kind of value at the top and whatever follows it. Nothing for a text that isn't JSON;
// throws a std::runtime_error for nesting beyond 1000 levels.
std::optional<JSONValue> ParseJSON(std::string_view text);

} // namespace Util
