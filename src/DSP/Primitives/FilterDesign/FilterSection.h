// The coefficients of one filter section.
#pragma once

#include <array>
#include <cstddef>

namespace DSP {

// {b0, b1, b2, a0, a1, a2}: numerator, then denominator. Analog sections are written in ascending powers of
// s, digital ones in ascending powers of 1/z with a0 = 1. A cascade is its sections one after another.
template <std::size_t order>
using FilterSectionOf = std::array<double, 2 * order + 2>;

using FilterSection = FilterSectionOf<2>;

inline constexpr FilterSection unitySection{1, 0, 0, 1, 0, 0};

} // namespace DSP
