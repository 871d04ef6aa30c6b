// Fonts as properties: "italic bold 12pt Roboto sans-serif".
#pragma once

#include "Kelvane/Property/PropertyType.h"
#include "Kelvane/Typeface.h"

#include <string>
#include <string_view>

namespace Kelvane {

struct FontPropertyType : PlainType<FontPropertyType, Typeface> {
    static std::string Key() { return "Kelvane::Font"; }

    // Names with anything but letters and digits are in double quotes; those that end in ".ttf" are
    // resources.
    static std::string ToString(const Typeface& value);
    // Ignores what comes after the readable start.
    static std::optional<Typeface> FromString(std::string_view text);
};

} // namespace Kelvane
