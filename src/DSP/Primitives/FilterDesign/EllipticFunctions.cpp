/*
 * Computes elliptic functions with Landen transformations, which shrink the modulus until elliptic
 * and trigonometric functions agree. The sn and cd functions start from a sine or cosine and climb
 * back to the wanted modulus; the complete integral is a product over the same shrinking moduli.
 */
#include "DSP/Primitives/FilterDesign/EllipticFunctions.h"

#include <array>
#include <cmath>
#include <numbers>

namespace DSP {

namespace {

constexpr double halfPi = std::numbers::pi / 2;
// Enough because the modulus shrinks about quadratically: 0.8 goes to 0.25, 0.016, 0.000065 and
// 1e-9.
constexpr int landenSteps = 5;

double complementOf(double modulus) { return std::sqrt(1 - modulus * modulus); }

double nextModulus(double modulus) {
    const double complement = complementOf(modulus);
    return (1 - complement) / (1 + complement);
}

// Goes from the trigonometric value, which is right for modulus 0, up to the wanted modulus.
std::complex<double> ascend(std::complex<double> w, double modulus) {
    std::array<double, landenSteps> moduli;
    for (double& next : moduli)
        next = modulus = nextModulus(modulus);
    // Backwards, because the last modulus is the smallest and fits the starting value. A w of 1
    // stays 1 in each step.
    for (auto m = moduli.rbegin(); m != moduli.rend(); ++m)
        w = (1 + *m) / (1.0 / w + *m * w);
    return w;
}

} // namespace

std::complex<double> ellipticSn(std::complex<double> u, double modulus) {
    return ascend(std::sin(halfPi * u), modulus);
}

std::complex<double> ellipticCd(std::complex<double> u, double modulus) {
    return ascend(std::cos(halfPi * u), modulus);
}

double ellipticK(double modulus, double complement) {
    static const double seriesLimit = std::sqrt(1 - 1e-12);
    // Above this limit the complement is below about 1e-6 and the integral grows like a logarithm.
    // A complement of 0 gives a huge finite number, not infinity.
    if (modulus > seriesLimit) {
        const double x = complement / 4;
        const double logarithm = std::fabs(x) < 1e-36 ? 1e35 : -std::log(x);
        return logarithm + (logarithm - 1) * complement * complement / 2;
    }
    // Equals nextModulus, but without the difference 1 - complement, which would lose digits for a
    // small modulus.
    double m = std::pow(modulus / (1 + complement), 2);
    double k = halfPi * (1 + m);
    for (int factors = 1; factors < landenSteps && m >= 1e-30; ++factors) {
        m = std::pow(m / (1 + complementOf(m)), 2);
        k *= 1 + m;
    }
    return k;
}

std::complex<double> ellipticAsn(std::complex<double> w, double modulus, double periodRatio) {
    for (int i = 0; i < landenSteps; ++i) {
        const auto root = std::sqrt(1.0 - modulus * modulus * w * w);
        w = 2.0 * w / ((1 + modulus) * (1.0 + root));
        modulus = std::pow(modulus / (1 + complementOf(modulus)), 2);
    }
    auto u = std::asin(w) / halfPi;
    // Written so that NaN ends the loops.
    while (u.real() < 0)
        u += 2;
    while (u.real() > 2)
        u -= 2;
    // The function repeats along the imaginary axis after 2 * periodRatio, so whole periods can be
    // added or taken away.
    while (u.imag() < -periodRatio)
        u += std::complex(0.0, 2 * periodRatio);
    while (u.imag() > periodRatio)
        u -= std::complex(0.0, 2 * periodRatio);
    return u;
}

} // namespace DSP
