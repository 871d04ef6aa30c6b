// Value scales as properties.
#pragma once

#include "Kelvane/FloatScale.h"
#include "Kelvane/Property/PropertyType.h"

#include <string>

namespace Kelvane {

struct FloatScalePropertyType : PlainType<FloatScalePropertyType, FloatScale> {
    static std::string Key() { return "FloatScale"; }

    static std::string ToString(const FloatScale& value) { return value.GetText(); }

    static std::optional<FloatScale> FromString(const std::string& text) {
        return FloatScale::MakeFromString(text);
    }

    // Suggests a text of every kind.
    static void AddDesignAid(PropertyTypeInfo& info);
};

} // namespace Kelvane
