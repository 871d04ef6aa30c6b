// Lengths, edges and choices of flexbox layout, numbered as Yoga numbers them.
#pragma once

#include <array>
#include <cstdint>

namespace Kelvane {

// Stands for no value; any number from 1e9 up clears a setting.
constexpr float UndefinedLength = 1e21f;

enum class FlexUnit : std::uint32_t { Undefined, Points, Percent, Auto };

struct FlexFloat {
    float value = 0;
    FlexUnit unit = FlexUnit::Undefined;

    static constexpr FlexFloat Points(float value) { return {value, FlexUnit::Points}; }

    static constexpr FlexFloat Percent(float value) { return {value, FlexUnit::Percent}; }

    static constexpr FlexFloat Auto() { return {UndefinedLength, FlexUnit::Auto}; }

    friend constexpr bool operator==(const FlexFloat&, const FlexFloat&) = default;
};

enum class FlexEdge : std::uint32_t { Left, Top, Right, Bottom, Start, End, Horizontal, Vertical, All };

using FlexEdgeValues = std::array<FlexFloat, 9>; // by FlexEdge

enum class FlexDirection : std::uint32_t { Column, ColumnReverse, Row, RowReverse };
enum class JustifyContent : std::uint32_t {
    FlexStart,
    Center,
    FlexEnd,
    SpaceBetween,
    SpaceAround,
    SpaceEvenly
};
enum class FlexAlignment : std::uint32_t {
    Auto,
    FlexStart,
    Center,
    FlexEnd,
    Stretch,
    Baseline,
    SpaceBetween,
    SpaceAround
};
enum class FlexWrap : std::uint32_t { Nowrap, Wrap, WrapReverse };
enum class Overflow : std::uint32_t { Visible, Hidden, Scroll };
enum class FlexPosition : std::uint32_t { Relative, Absolute };

} // namespace Kelvane
