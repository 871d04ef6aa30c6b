/*
 * Computes an analog low shelf from frequency, gain and shape. The boost is always worked out
 * first; a cut swaps numerator and denominator, where b2 and a2 can stay because they are equal.
 * Tiny gains return early, since all coefficients would shrink towards 0.
 */
#include "DSP/Primitives/FilterDesign/VintageShelf.h"

#include "VyxBase/Util/Decibels.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace DSP {

// The circuit's transfer function with its component values multiplied out.
FilterSection DesignAnalogShelf(double frequency, double gain, double shape) {
    if (std::fabs(gain) < 0.01)
        return unitySection;
    const double u = 4.4e-5 / frequency, v = u / 22;
    const double amplitude = Util::FromDecibels(std::fabs(gain));
    // Solved so that b0 / a0, the gain at frequency 0, equals the amplitude when p is 0: an
    // amplitude of 2 gives n of about 0.098.
    const double n =
        -(amplitude - 1) * 1e3 * 1e4 * 1.31e8 / ((amplitude * 1e3 * 1e4 - 1.2e8 - 1e7 - 1e6) * 12000 * 1e4);
    const double q = std::min(n, 0.999);
    const double p = std::clamp(shape, 0.0, 1.0) * (q - 0.001) + 0.001;

    const double x = u * v * p * n;
    double b0 = 1.31e17 * x * (1e9 * p * n + 1.2e8 * n + 1e7);
    double b1 = 1.31e17 * x * (1e12 * v * p + 1e11 * u * n + 1.2e13 * v * p * n);
    double a0 = x * (1e25 * p * n + 1.1e25 * p + 1.2e24 * n + 1.31e24);
    double a1 = 1e16 * x * (1.2e13 * v * p * n + 1.1e13 * u * p * n + 1.31e13 * v * p + 1.31e12 * u * n);
    double b2 = 1.31e33 * x * x, a2 = b2;
    if (gain < 0) {
        std::swap(b0, a0);
        std::swap(b1, a1);
    }
    // Beyond 22 dB the formulas turn negative; equal signs keep the poles stable.
    return {b0, b1, b2, a0, std::copysign(a1, a0), std::copysign(a2, a0)};
}

} // namespace DSP
