/*
 * Builds Butterworth cascades from one section per pole pair, plus a first-order section at the
 * end for an odd order. The prototypes are analog, in ascending powers of s; DesignFlatLowPass
 * converts the low-pass one in place.
 */
#include "DSP/Primitives/FilterDesign/Butterworth.h"

#include <cmath>
#include <numbers>

namespace DSP {

namespace {

constexpr double twoPi = 2 * std::numbers::pi;

// The reciprocal of the quality of the pole pair j = 1 ... order / 2.
double damping(std::uint32_t order, std::uint32_t j) {
    // Order 2 gives 1.414, order 4 gives 0.765 and 1.848, so the most resonant pair comes first.
    return -2 * std::cos((2 * j + order - 1) * std::numbers::pi / (2 * order));
}

} // namespace

void ButterworthLowpassPrototype(std::uint32_t order, std::span<FilterSection> sections, double frequency) {
    const double t = 1 / (twoPi * frequency);
    for (std::uint32_t j = 1; j <= order / 2; ++j)
        sections[j - 1] = {1, 0, 0, 1, damping(order, j) * t, t * t};
    if (order % 2)
        sections[order / 2] = {1, 0, 0, 1, t, 0};
}

void ButterworthHighpassPrototype(std::uint32_t order, std::span<FilterSection> sections, double frequency) {
    const double w = twoPi * frequency;
    if (order == 1) {
        sections[0] = {0, 1 / w, 0, 1, 1 / w, 0};
        return;
    }
    for (std::uint32_t j = 1; j <= order / 2; ++j)
        sections[j - 1] = {0, 0, 1, w * w, damping(order, j) * w, 1};
    // This is s / (w + s) with both sides multiplied by s, so that the highest coefficients stay 1
    // as in the other sections.
    if (order % 2)
        sections[order / 2] = {0, 0, 1, 0, w, 1};
}

void DesignFlatLowPass(IIRDesign& design, std::uint32_t order, std::span<FilterSection> sections,
                       double frequency) {
    ButterworthLowpassPrototype(order, sections, frequency);
    for (auto& section : sections.first((order + 1) / 2)) {
        design.ConvertAnalogSection(section, section, static_cast<float>(8 * frequency));
        // The sums are the polynomials at z = 1. Each section is scaled by itself, so the whole
        // cascade has gain 1 at DC too.
        const double atDC = (section[3] + section[4] + section[5]) / (section[0] + section[1] + section[2]);
        for (std::size_t i = 0; i < 3; ++i)
            section[i] *= atDC;
    }
}

} // namespace DSP
