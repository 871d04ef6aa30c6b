/*
 * Places the poles and zeros of an elliptic low-pass with elliptic functions, one conjugate pair
 * of each per section, and makes the sections digital with the bilinear transform. A high-pass
 * comes from the same roots by mirroring. No section is scaled by the ripple, so the gain is 1 at
 * DC, or at the far end for a high-pass, and the ripple lies above that.
 */
#include "DSP/Primitives/FilterDesign/EllipticDesign.h"

#include "DSP/Primitives/FilterDesign/EllipticFunctions.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace DSP {

namespace {

constexpr double twoPi = 2 * std::numbers::pi;

// The decibels must be negative: -0.025 gives about 0.076, -90 about 31623.
double rippleFactor(double decibels) { return std::sqrt(std::pow(10, -decibels / 10) - 1); }

double complementOf(double modulus) { return std::sqrt(1 - modulus * modulus); }

} // namespace

// The degree equation.
double ellipticSelectivity(std::uint32_t order, double passRippleDb, double stopAttenuationDb) {
    const double complement = complementOf(rippleFactor(passRippleDb) / rippleFactor(stopAttenuationDb));
    double result = std::pow(complement, order);
    for (std::uint32_t i = 1; i <= order / 2; ++i)
        result *= std::pow(ellipticSn((2.0 * i - 1) / order, complement).real(), 4);
    return complementOf(result);
}

void designEllipticSections(const EllipticDesign& design, std::span<FilterSection> sections) {
    const std::uint32_t order = design.order;
    if (sections.size() != (order + 1) / 2)
        return;
    const double passRipple = rippleFactor(design.passRippleDb);
    const double k1 = passRipple / rippleFactor(design.stopAttenuationDb);
    const double k1Complement = complementOf(k1);
    const double periodRatio =
        ellipticK(k1Complement, complementOf(k1Complement)) / ellipticK(k1, k1Complement);

    const double steepest = ellipticSelectivity(order, design.passRippleDb, design.stopAttenuationDb);
    // Limits k to what the order reaches. With a pass edge of 1000 Hz and steepest 0.8, a stop
    // edge of 1100 Hz moves to 1250 Hz and k is 0.8, while 2000 Hz stays and gives 0.5.
    const double k = design.passFrequency / std::max(design.stopFrequency, design.passFrequency / steepest);
    const double shift = ellipticAsn({0, 1 / passRipple}, k1, periodRatio).imag() / order;

    // A high-pass is the low-pass at the reciprocal edge, mirrored by s -> 1 / s.
    double edge = twoPi * design.passFrequency;
    if (design.highPass)
        edge = 1 / edge;
    for (std::uint32_t i = 1; i <= order / 2; ++i) {
        const double u = (2.0 * i - 1) / order;
        const double zero = edge / (k * ellipticCd(u, k).real()); // on the imaginary axis
        const auto pole = std::complex(0.0, edge) * ellipticCd({u, -shift}, k);
        // The section is (1 + z s^2) / (1 + damping s + p s^2). The pole lies in the left half
        // plane, so its real part is negative and damping positive.
        const double z = 1 / (zero * zero), p = 1 / std::norm(pole), damping = -2 * pole.real() * p;
        // Replacing s by 1 / s and multiplying by s^2 reverses the order of the coefficients in
        // both polynomials.
        const auto analog =
            design.highPass ? FilterSection{z, 0, 1, p, damping, 1} : FilterSection{1, 0, z, 1, damping, p};
        sections[i - 1] = bilinearSection(analog, design.passFrequency, design.sampleRate);
    }
}

FilterSection bilinearSection(const FilterSection& analog, double prewarpFrequency, double sampleRate) {
    const double w = twoPi * prewarpFrequency;
    // Chosen so that the prewarp frequency maps to itself; at a quarter of the sample rate the
    // tangent is 1 and c equals w. The frequency must lie above 0 and below half the sample rate.
    const double c = w / std::tan(w / (2 * sampleRate));
    // Puts s = c (1 - 1/z) / (1 + 1/z) into the polynomial and multiplies by (1 + 1/z)^2, which
    // cancels in the quotient.
    const auto transform = [c](double c0, double c1, double c2) {
        return std::array{c0 + c1 * c + c2 * c * c, 2 * c0 - 2 * c2 * c * c, c0 - c1 * c + c2 * c * c};
    };
    const auto b = transform(analog[0], analog[1], analog[2]);
    const auto a = transform(analog[3], analog[4], analog[5]);
    return {b[0] / a[0], b[1] / a[0], b[2] / a[0], 1, a[1] / a[0], a[2] / a[0]};
}

} // namespace DSP
