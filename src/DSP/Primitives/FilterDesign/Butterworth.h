// Maximally flat low-pass and high-pass cascades.
#pragma once

#include "DSP/Primitives/FilterDesign/IIRDesign.h"

#include <span>

// An order n takes the first (n + 1) / 2 sections of the result. Frequencies are in Hz.
namespace DSP {

// Analog.
void ButterworthLowpassPrototype(std::uint32_t order, std::span<FilterSection> sections, double frequency);
void ButterworthHighpassPrototype(std::uint32_t order, std::span<FilterSection> sections, double frequency);

// Digital, with gain 1 at DC.
void DesignFlatLowPass(IIRDesign& design, std::uint32_t order, std::span<FilterSection> sections,
                       double frequency);

} // namespace DSP
