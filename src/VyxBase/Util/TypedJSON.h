// Typed documents as JSON text: the form in which presets and plug-in states are stored.
#pragma once

#include "VyxBase/Util/TypedDictionary.h"

#include <string>

namespace Util {

// The text ends with a line feed. Texts are written up to their first NUL, and NaN comes back as 0.
std::string TypedDictionaryToJSON(const TypedDictionary& dictionary);

// Ignores the last byte, which is the writer's line feed. No bytes at all are an empty dictionary; a text
// that isn't JSON, or not made of typed records throughout, gives nothing. Throws a std::runtime_error for
// a value that its type can't hold and for nesting beyond 1000 levels.
std::optional<TypedDictionary> TypedDictionaryFromJSON(std::string_view text);

} // namespace Util
