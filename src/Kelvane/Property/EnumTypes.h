// The choices that properties of the widgets offer. The text of a value is its name.
#pragma once

#include "Kelvane/Property/EnumType.h"

#include <cstdint>

namespace Kelvane {

namespace Private {

// The names in "A, B, C".
template <std::size_t count>
constexpr std::array<std::string_view, count> SplitEnumerators(std::string_view list) {
    std::array<std::string_view, count> names;
    for (auto& name : names) {
        name = list.substr(0, list.find(','));
        list.remove_prefix(name.size());
        while (list.starts_with(',') || list.starts_with(' '))
            list.remove_prefix(1);
    }
    return names;
}

} // namespace Private

// Declares an enumeration and its names for texts.
#define KELVANE_ENUM(Enumeration, ...)                                                                       \
    enum class Enumeration : std::uint32_t { __VA_ARGS__ };                                                  \
    template <>                                                                                              \
    struct Enumerators<Enumeration> {                                                                        \
        static constexpr std::string_view name = #Enumeration;                                               \
        static constexpr std::string_view list = #__VA_ARGS__;                                               \
        static constexpr auto names = Private::SplitEnumerators<std::ranges::count(list, ',') + 1>(list);    \
    }

KELVANE_ENUM(ButtonTextPosition, Left, Right, Top, Bottom);
KELVANE_ENUM(ButtonInteractionTime, MouseDown, MouseUp);
KELVANE_ENUM(TextTruncationMode, EllipsizeBeginning, EllipsizeCenter, EllipsizeEnd);

KELVANE_ENUM(Orientation, vertical, horizontal);
KELVANE_ENUM(LabelAndReadoutDisplayMode, Hidden, Dynamic, OnlyReadout);

// The edge of its anchor that a pop-up stands at, and its place along that edge.
KELVANE_ENUM(ModalViewAlignedEdge, Top, Bottom, Left, Right);
KELVANE_ENUM(ModalViewAlignment, Forwards, Center, Reverse);

KELVANE_ENUM(CurveViewGradientMode, Off, Mask, Proportional);
KELVANE_ENUM(CurveViewFillDirection, Above, Below, Both);

KELVANE_ENUM(RulerViewBackgroundMode, None, Solid, Gradient);
KELVANE_ENUM(RulerViewOrientation, Bottom, Top, Left, Right);
KELVANE_ENUM(RulerViewUnitMode, PerLabel, Axis);
KELVANE_ENUM(RulerViewAxisUnitPlacement, Beginning, End);

} // namespace Kelvane
