// Colours as properties: "ff8000", or "ff8000 0.5" where they aren't opaque.
#pragma once

#include "Kelvane/Color.h"
#include "Kelvane/Property/PropertyType.h"

#include <string>

namespace Kelvane {

struct ColorPropertyType : PlainType<ColorPropertyType, Color> {
    static std::string Key() { return "Kelvane::Color"; }

    // Alpha keeps one digit.
    static std::string ToString(const Color& value);
    // Also "#ff8000.80" and "1, 0.5, 0, 1".
    static std::optional<Color> FromString(const std::string& text);
};

} // namespace Kelvane
