// The coefficients of one second-order filter section.
#pragma once

#include <array>

namespace DSP {

// {b0, b1, b2, a0, a1, a2}: numerator, then denominator. Analog sections are written in ascending powers of
// s, digital ones in ascending powers of 1/z with a0 = 1. A cascade is its sections one after another.
using FilterSection = std::array<double, 6>;

inline constexpr FilterSection unitySection{1, 0, 0, 1, 0, 0};

} // namespace DSP
