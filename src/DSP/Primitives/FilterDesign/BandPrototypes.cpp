/*
 * Writes each band type as an analog transfer function and has the IIRDesign object turn it into a
 * digital section. Analog sections are {b0, b1, b2, a0, a1, a2} in ascending powers of s, so b0 /
 * a0 is the gain at DC and b2 / a2 the gain far above the band. The bell is also designed with the
 * bilinear transform, and blendAtNyquist mixes the two results.
 */
#include "DSP/Primitives/FilterDesign/BandPrototypes.h"

#include "VyxBase/Util/Decibels.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>

namespace DSP {

namespace {

constexpr double twoPi = 2 * std::numbers::pi;

} // namespace

FilterSection designLowPassSection(IIRDesign& design, double frequency, double quality) {
    const double w0 = twoPi * frequency;
    FilterSection section;
    design.ConvertAnalogSection(section, {1, 0, 0, 1, 1 / (quality * w0), 1 / (w0 * w0)}, 8 * frequency);
    // At DC z is 1, so the gain is the sum of the numerator over that of the denominator, whose
    // first coefficient is taken as 1. Scaling the numerator by the inverse makes it exactly 1.
    const double atDC = (1 + section[4] + section[5]) / (section[0] + section[1] + section[2]);
    for (std::size_t i = 0; i < 3; ++i)
        section[i] *= atDC;
    return section;
}

FilterSection designHighPassSection(IIRDesign& design, double frequency, double quality) {
    // A corner at or below 0 Hz leaves nothing to cut, so everything passes.
    if (frequency <= 0)
        return unitySection;
    const double w0 = twoPi * frequency;
    FilterSection section;
    design.ConvertAnalogSection(section, {0, 0, 1, w0 * w0, w0 / quality, 1}, frequency / 3);
    return section;
}

namespace {

// The reciprocal of the shelf's quality.
double shelfDamping(double amplitude, double slope) {
    // Slope 1 gives the square root of 2, whatever the amplitude; slope 0.5 at amplitude 1 gives
    // 2. Without the limit a steeper slope could make the root's argument negative. The slope must
    // be above 0.
    return std::sqrt((amplitude + 1 / amplitude) * (1 / std::min(1.0, slope) - 1) + 2);
}

} // namespace

FilterSection designLowShelfSection(IIRDesign& design, double frequency, double gain, double slope) {
    const double w0 = twoPi * frequency;
    const double a = std::pow(10, gain / 20), damping = shelfDamping(a, slope), root = std::sqrt(a);
    FilterSection section;
    // The gain is a * a at DC and a / a = 1 far above. At the corner numerator and denominator
    // differ in size by just the factor a: a gain of 6 dB gives 12 dB at DC and 6 dB at the
    // corner.
    design.ConvertAnalogSection(
        section, {a * a * w0 * w0, a * root * damping * w0, a, w0 * w0, root * damping * w0, a},
        2 * frequency);
    return section;
}

FilterSection designHighShelfSection(IIRDesign& design, double frequency, double gain, double slope) {
    const double w0 = twoPi * frequency;
    const double a = std::pow(10, gain / 20), damping = shelfDamping(a, slope), root = std::sqrt(a);
    FilterSection section;
    // The mirror image of the low shelf: 1 at DC, a * a far above.
    design.ConvertAnalogSection(
        section, {a * w0 * w0, a * root * damping * w0, a * a, a * w0 * w0, root * damping * w0, 1},
        2 * frequency);
    return section;
}

FilterSection designResonantLowShelfSection(IIRDesign& design, double frequency, double gain,
                                            double resonance) {
    const double root = std::sqrt(Util::FromDecibels(gain));
    // Zeros and poles move apart by the same factor. At DC the gain is (high / low) squared, which
    // is root to the fourth power or twice the gain in dB.
    const double high = twoPi * frequency * root, low = twoPi * frequency / root;
    FilterSection section = unitySection;
    if (gain != 0)
        section = {high * high, high / resonance, 1, low * low, low / resonance, 1};
    design.ConvertAnalogSection(section, section, 2 * frequency);
    return section;
}

FilterSection designResonantHighShelfSection(IIRDesign& design, double frequency, double gain,
                                             double resonance) {
    const double w0 = twoPi * frequency;
    // The fourth root of twice the gain in dB, so that q to the fourth power is the gain far above
    // the corner and q * q the gain at it.
    const double q = std::sqrt(std::sqrt(Util::FromDecibels(2 * gain)));
    FilterSection section = unitySection;
    if (gain != 0)
        section = {w0 * w0 * q * q, w0 * q * q * q / resonance, q * q * q * q,
                   w0 * w0 * q * q, w0 * q / resonance,         1};
    design.ConvertAnalogSection(section, section, 2 * frequency);
    return section;
}

FilterSection designBellSection(IIRDesign& design, double frequency, double gain, double quality) {
    // At the centre only the middle terms remain, and their ratio is a * a. Hence the 40: a gain
    // of 12 dB gives a * a = 10^(12 / 20).
    const double w0 = twoPi * frequency, a = std::pow(10, gain / 40);
    const FilterSection analog{w0 * w0, a * w0 / quality, 1, w0 * w0, w0 / (a * quality), 1};
    FilterSection fitted;
    design.ConvertAnalogSection(fitted, analog, 4 * frequency);

    // Far below half the sample rate the bilinear transform is more exact than any fit.
    FilterSection bilinear = unitySection;
    const double rate = design.GetSampleRate();
    if (gain != 0 && frequency <= 0.5 * rate) {
        const double alpha = std::sin(w0 / rate) / (2 * quality), c = std::cos(w0 / rate);
        const double a0 = 1 + alpha / a;
        bilinear = {(1 + alpha * a) / a0, -2 * c / a0,         (1 - alpha * a) / a0, 1,
                    -2 * c / a0,          (1 - alpha / a) / a0};
    }
    // Sharp bells lean towards the bilinear section: quality 20 gives -0.7, so at most 0.3 of the
    // fitted one is used, and from about 24.3 on none.
    const double bias = -0.07 * std::max(0.0, quality - 10);
    return blendAtNyquist(design, analog, bilinear, fitted, static_cast<float>(bias));
}

FilterSection blendAtNyquist(const IIRDesign& design, const FilterSection& analog, const FilterSection& a,
                             const FilterSection& b, float bias) {
    // Half the sample rate in rad/s. On the imaginary axis s * s is -w * w, so the even powers
    // give the real part.
    const double w = std::numbers::pi * design.GetSampleRate();
    const std::complex numerator(analog[0] - analog[2] * w * w, analog[1] * w);
    const std::complex denominator(analog[3] - analog[5] * w * w, analog[4] * w);
    const double atNyquist = Util::ToDecibels(std::abs(numerator / denominator));
    const double asymptote = Util::ToDecibels(std::fabs(analog[2] / analog[5]));
    // Maps the difference in dB to 0 ... 1 and rises very fast: 0.0001 dB already gives 0.5, and
    // 0.001 dB about 0.94.
    const double distance = std::atan(10000 * std::fabs(atNyquist - asymptote)) * 2 / std::numbers::pi;
    const double weight = std::clamp(bias + distance, 0.0, 1.0);
    // Mixing coefficients needs both sections scaled to the same a0. With a0 = 1 the stable
    // denominators of order 2 form a convex region, so a mix of two stable sections is stable.
    FilterSection blended;
    for (std::size_t i = 0; i < blended.size(); ++i)
        blended[i] = a[i] + (b[i] - a[i]) * weight;
    return blended;
}

} // namespace DSP
