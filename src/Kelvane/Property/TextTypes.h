// Texts and switches as properties.
#pragma once

#include "Kelvane/Property/PropertyType.h"

#include <string>

namespace Kelvane {

// Value and text are the same, so no text is refused and an empty one is a valid value. Only the
// optional form sets a text apart: there "nullopt" means no value.
struct StringPropertyType : PlainType<StringPropertyType, std::string> {
    static std::string Key() { return "std::string"; }

    static std::string ToString(const std::string& value) { return value; }

    static std::optional<std::string> FromString(const std::string& text) { return text; }
};

struct BoolPropertyType : PlainType<BoolPropertyType, bool> {
    static std::string Key() { return "Bool"; }

    // Writes a word, not 1 or 0.
    static std::string ToString(bool value) { return value ? "true" : "false"; }

    static std::optional<bool> FromString(const std::string& text);
};

} // namespace Kelvane
