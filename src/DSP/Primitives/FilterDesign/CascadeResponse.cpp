/*
 * Evaluates digital sections on the unit circle by summing their polynomials in 1/z. The group
 * delay is taken section by section from the phase just below and just above the frequency, and
 * the results are added because phases add up in a cascade.
 */
#include "DSP/Primitives/FilterDesign/CascadeResponse.h"

#include <cmath>
#include <numbers>

namespace DSP {

std::complex<double> evaluateSectionResponse(std::span<const double> section, std::uint32_t order,
                                             std::optional<double> regulariser, double frequency) {
    const std::complex<double> z(std::cos(frequency), -std::sin(frequency));
    std::complex<double> power = 1, numerator = 0, denominator = 0;
    for (std::size_t k = 0; k <= order; ++k) {
        numerator += section[k] * power;
        denominator += section[order + 1 + k] * power;
        power *= z;
    }
    if (!regulariser)
        return numerator / denominator;
    const double r = *regulariser;
    // Multiplying by the conjugate makes the divisor real, so r can keep it above 0. With a
    // denominator of 0 and a positive r the result is 1 + 1i.
    const auto product = numerator * std::conj(denominator);
    const double scale = std::norm(denominator) + r;
    return {(product.real() + r) / scale, (product.imag() + r) / scale};
}

float sectionGroupDelay(const double* sections, std::uint32_t order, std::uint32_t count, float frequency) {
    const std::size_t stride = 2 * std::size_t(order) + 2;
    // The constant part keeps the step above 0 at frequency 0.
    const double smallestStep = 0.0001 * frequency + 1e-9;
    double total = 0;
    for (std::uint32_t s = 0; s < count; ++s) {
        const std::span section(sections + s * stride, stride);
        double step = smallestStep;
        auto below = evaluateSectionResponse(section, order, {}, frequency - step);
        auto above = evaluateSectionResponse(section, order, {}, frequency + step);
        // Right beside a zero the phase is noise: look a little further away.
        while ((std::abs(below) < 1e-6 || std::abs(above) < 1e-6) && step < 4 * smallestStep) {
            step *= 2;
            below = evaluateSectionResponse(section, order, {}, frequency - step);
            above = evaluateSectionResponse(section, order, {}, frequency + step);
        }
        // Half turns come from zeros on the unit circle and from the range of the phase, not from delay.
        const double turn = std::remainder(std::arg(above) - std::arg(below), std::numbers::pi);
        total -= turn / (2 * step);
    }
    return static_cast<float>(total);
}

} // namespace DSP
