// What the response of a filter is computed from.
#pragma once

#include <cstdint>
#include <vector>

namespace DSP {

struct FilterResponseSpec {
    enum class Kind : std::uint32_t { IIR, FIR, Both }; // both: one after the other

    // Sections of second order, {b0, b1, b2, a0, a1, a2} each, and at the end possibly one of first order,
    // {b0, b1, a0, a1}. A list of any other length counts as empty.
    std::vector<double> sections{};
    std::vector<float> firTaps{};
    Kind kind = Kind::IIR;
};

} // namespace DSP
