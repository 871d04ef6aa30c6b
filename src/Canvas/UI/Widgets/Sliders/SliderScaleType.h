// How a slider's travel maps to its value.
#pragma once

#include <array>
#include <cstdint>

namespace UI {

enum class SliderScaleType : std::uint32_t {
    Linear,
    Log,
    RatioLinear, // the ratio grows evenly above 1, its inverse below
    RatioLog,
    SquareRoot,
    CubeRoot,
    QuarticRoot,
    MirroredLog, // away from zero, to both sides
};

inline constexpr std::array SliderScaleTypeNames{"Linear",       "Log",         "Ratio - Linear",
                                                 "Ratio - Log",  "Square Root", "Cube Root",
                                                 "Quartic Root", "Mirrored Log"};

constexpr bool IsRatio(SliderScaleType type) {
    return type == SliderScaleType::RatioLinear || type == SliderScaleType::RatioLog;
}

} // namespace UI
