// Frequency response and group delay of digital filter sections at one frequency.
#pragma once

#include <complex>
#include <cstdint>
#include <optional>
#include <span>

// A section of order N is N + 1 numerator and N + 1 denominator coefficients in ascending powers of 1/z.
// Frequencies are in radians per sample: pi is half the sample rate. [any thread]
namespace DSP {

// The regulariser keeps the quotient finite where the denominator vanishes; it biases both of its parts.
std::complex<double> evaluateSectionResponse(std::span<const double> section, std::uint32_t order,
                                             std::optional<double> regulariser, double frequency);

// The group delay of a whole cascade, in samples.
float sectionGroupDelay(const double* sections, std::uint32_t order, std::uint32_t count, float frequency);

} // namespace DSP
