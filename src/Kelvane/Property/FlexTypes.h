// Lengths and choices of flexbox layout as properties.
#pragma once

#include "Kelvane/FlexValues.h"
#include "Kelvane/Property/EnumType.h"

namespace Kelvane {

KELVANE_ENUMERATORS(FlexDirection, "Column", "ColumnReverse", "Row", "RowReverse");
KELVANE_ENUMERATORS(JustifyContent, "FlexStart", "Center", "FlexEnd", "SpaceBetween", "SpaceAround",
                    "SpaceEvenly");
KELVANE_ENUMERATORS(FlexAlignment, "Auto", "FlexStart", "Center", "FlexEnd", "Stretch", "Baseline",
                    "SpaceBetween", "SpaceAround");
KELVANE_ENUMERATORS(FlexWrap, "Nowrap", "Wrap", "WrapReverse");
KELVANE_ENUMERATORS(Overflow, "Visible", "Hidden", "Scroll");
KELVANE_ENUMERATORS(FlexPosition, "Relative", "Absolute");

// "10px", "50%" or "auto".
struct FlexFloatPropertyType : PlainType<FlexFloatPropertyType, FlexFloat> {
    static std::string Key() { return "Flex Float"; }

    static std::string ToString(const FlexFloat& value);
    // Reads the start and ignores the rest.
    static std::optional<FlexFloat> FromString(std::string_view text);
};

// One to four lengths as in CSS, or edges by name: "left(10px) top(5%)".
struct FlexEdgeValuesPropertyType : PlainType<FlexEdgeValuesPropertyType, FlexEdgeValues> {
    static std::string Key() { return "Flex Edge Values"; }

    static std::string ToString(const FlexEdgeValues& values);
    // Ignores what comes after the readable start. An edge that is named twice makes the whole text fail.
    static std::optional<FlexEdgeValues> FromString(std::string_view text);

    static bool IsSet(const FlexFloat& edge);
};

} // namespace Kelvane
