// How a slider's travel maps to its value.
#pragma once

#include <array>
#include <cstdint>

namespace UI {

enum class SliderScaleType : std::uint32_t {
    Linear,
    Log,
    RatioLinear, // "2:1" on one side of 1 takes as much room as "1:2" on the other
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
