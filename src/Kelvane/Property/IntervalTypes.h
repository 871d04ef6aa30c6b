// Ranges of numbers as properties: "20 20000".
#pragma once

#include "Kelvane/Property/PropertyType.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace Kelvane {

// A range that knows at which of its ends it begins.
struct DirectionalFloatInterval {
    enum class Direction : std::uint32_t { Ascending, Descending };

    Direction direction = Direction::Ascending;
    float lower = 0;
    float upper = 0;

    friend constexpr bool operator==(const DirectionalFloatInterval&,
                                     const DirectionalFloatInterval&) = default;
};

struct FloatIntervalPropertyType : PlainType<FloatIntervalPropertyType, value_range<float>> {
    static std::string Key() { return "FloatInterval"; }

    static std::string ToString(const value_range<float>& value);
    // The second number has to be the greater one.
    static std::optional<value_range<float>> FromString(std::string_view text);
};

struct DirectionalFloatIntervalPropertyType
    : PlainType<DirectionalFloatIntervalPropertyType, DirectionalFloatInterval> {
    static std::string Key() { return "DirectionalFloatInterval"; }

    static std::string ToString(const DirectionalFloatInterval& value);
    static std::optional<DirectionalFloatInterval> FromString(std::string_view text);
};

} // namespace Kelvane
