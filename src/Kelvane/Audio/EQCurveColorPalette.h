// How the curve of an equaliser band looks in each of its states.
#pragma once

#include "Kelvane/Color.h"
#include "Kelvane/Property/CodeOnlyType.h"
#include "Kelvane/Property/EnumTypes.h"
#include "Kelvane/Property/VectorType.h"

#include <array>
#include <cstddef>

namespace Kelvane {

struct EQCurveColorPalette {
    // By the band's state: enabled, enabled and selected, disabled, disabled and selected.
    template <typename T>
    using PerState = std::array<T, 4>;

    static constexpr std::size_t GetState(bool enabled, bool selected) {
        return (enabled ? 0 : 2) + (selected ? 1 : 0);
    }

    PerState<Color> lineColor{};
    PerState<float> strokeWidth{}; // 0 leaves out the line, but not the fill
    PerState<Color> fillColor{};
    PerState<Color> gradientColor{};
    PerState<CurveViewGradientMode> gradientMode{};

    friend bool operator==(const EQCurveColorPalette&, const EQCurveColorPalette&) = default;
};

struct EQCurveColorPalettePropertyType
    : CodeOnlyType<EQCurveColorPalettePropertyType, EQCurveColorPalette, CodeOnlyText::Empty> {
    static std::string Key() { return "EQCurveColorPalette"; }
};

using EQCurveColorPalettesPropertyType = VectorProperty<EQCurveColorPalettePropertyType>;

} // namespace Kelvane
