/*
 * Fits one second-order digital section to a magnitude sampled on the grid. ConvertAnalogSection
 * fills the target from an analog section and hands over to FitMagnitude, which a caller can also
 * run on a target of its own. That step adds the minimum phase, solves for the coefficients at the
 * virtual rate, carries them over to the real rate by way of s and moves the roots inwards. Target
 * and phase pass between the steps as members, so the order of the calls matters.
 */
#include "DSP/Primitives/FilterDesign/IIRDesign.h"

#include "Platform/Math/VectorMath.h"

#include <Eigen/Cholesky>

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>
#include <numeric>

namespace DSP {

namespace {

constexpr std::uint32_t fftOrder = 8;
constexpr std::uint32_t fftLength = 1 << fftOrder;
static_assert(IIRDesign::gridSize == fftLength / 2 + 1);

// Functions of the grid's virtual frequencies theta, which lie evenly from 0 to pi.
struct Grid {
    Grid() {
        for (std::uint32_t k = 0; k < IIRDesign::gridSize; ++k) {
            const double theta = 2 * std::numbers::pi * k / fftLength;
            // At the last point theta is pi, and the tangent comes out huge but finite; the
            // arctangent in ConvertAnalogSection turns it back into half the sample rate.
            halfTangent[k] = std::tan(theta / 2);
            cosine[k] = std::cos(theta);
            sine[k] = std::sin(theta);
            cosineOfTwice[k] = std::cos(2 * theta);
            sineOfTwice[k] = std::sin(2 * theta);
        }
    }

    std::array<double, IIRDesign::gridSize> halfTangent, cosine, sine, cosineOfTwice, sineOfTwice;
};

const Grid virtualGrid;

// The bilinear transform of a numerator or denominator, there and back, each without its common factor.
std::array<double, 3> toAnalog(double c0, double c1, double c2, double doubleRate) {
    // Puts (r - s) / (r + s) for 1/z, with r = doubleRate, and drops (r + s)^2. That cancels only
    // if numerator and denominator use the same rate.
    return {doubleRate * doubleRate * (c0 + c1 + c2), 2 * doubleRate * (c0 - c2), c0 - c1 + c2};
}

std::array<double, 3> toDigital(const std::array<double, 3>& c, double doubleRate) {
    const double first = c[1] * doubleRate, second = c[2] * doubleRate * doubleRate;
    return {c[0] + first + second, 2 * c[0] - 2 * second, c[0] - first + second};
}

// x^2 + c1 x + c2 with its roots mirrored into the unit circle. The gain keeps the magnitude on the circle
// when the polynomial is divided by it.
struct InnerRoots {
    double c1, c2, gain;
};

InnerRoots moveRootsInside(double c1, double c2, double largestRadius) {
    const double discriminant = c1 * c1 - 4 * c2;
    double gain = 1;
    if (discriminant >= 0) {
        std::array roots{(std::sqrt(discriminant) - c1) / 2, (-c1 - std::sqrt(discriminant)) / 2};
        for (double& root : roots) {
            if (std::fabs(root) > 1) {
                // On the circle |x - r| equals |r| |x - 1/r|, so a divisor's root at 2 moves to
                // 0.5 and leaves a gain of 0.5.
                root = 1 / root;
                gain *= std::fabs(root); // by the radius alone: the sign would turn the polarity
            }
            if (std::fabs(root) > largestRadius) {
                gain *= largestRadius / std::fabs(root);
                root = std::copysign(largestRadius, root);
            }
        }
        return {-(roots[0] + roots[1]), roots[0] * roots[1], gain};
    }
    double real = -c1 / 2;
    double radius = std::hypot(real, std::sqrt(-discriminant) / 2);
    if (radius > 1) {
        // Mirroring keeps the angle, so the real part shrinks by the square of the new radius. For
        // x^2 - 2x + 4 the radius goes from 2 to 0.5, the real part from 1 to 0.25, and the gain
        // becomes 0.25.
        radius = 1 / radius;
        gain = radius * radius;
        real *= gain;
    }
    if (radius > largestRadius) {
        const double shrink = largestRadius / radius;
        real *= shrink;
        gain *= shrink;
        radius = largestRadius;
    }
    return {-2 * real, radius * radius, gain};
}

void makeStableAndMinimumPhase(FilterSection& section) {
    const auto poles = moveRootsInside(section[4], section[5], 0.999999);
    section[4] = poles.c1;
    section[5] = poles.c2;
    for (std::size_t i = 0; i < 3; ++i)
        section[i] *= poles.gain;

    if (section[0] == 0)
        return;
    // Zeros may stay on the circle, unlike poles, so the limit is 1. A numerator multiplies, hence
    // the division by the gain below: {1, -2, 0} becomes {2, -1, 0}, equally loud at every
    // frequency.
    const auto zeros = moveRootsInside(section[1] / section[0], section[2] / section[0], 1);
    // Where the target is almost silent, a fit can come out upside down.
    const double b0 = std::fabs(section[0]) / zeros.gain;
    section[0] = b0;
    section[1] = zeros.c1 * b0;
    section[2] = zeros.c2 * b0;
}

} // namespace

IIRDesign::IIRDesign(float initialSampleRate)
    : sampleRate(initialSampleRate), fft(RealFFTSetup::Create(fftOrder)) {}

const std::shared_ptr<IIRDesign>& IIRDesign::getShared(Cache& cache, float sampleRate) {
    auto& design = cache[sampleRate];
    if (!design)
        design = std::make_shared<IIRDesign>(sampleRate);
    return design;
}

void IIRDesign::ConvertAnalogSection(FilterSection& section, const FilterSection& analog,
                                     std::optional<double> referenceRate) {
    if (std::ranges::all_of(analog, [](double c) { return c == 0; })) {
        section = unitySection;
        return;
    }
    const double reference = referenceRate.value_or(sampleRate);
    const double rate = sampleRate;
    for (std::uint32_t k = 0; k < gridSize; ++k) {
        // Undoes in advance the change of rate at the end of FitMagnitude. With a reference of
        // 1000 and a rate of 48000, the middle point lies at 96000 * atan(1 / 48), about 2000
        // rad/s, so half the grid is spent below that.
        const double w = 2 * rate * std::atan(reference / rate * virtualGrid.halfTangent[k]); // rad/s
        const std::complex numerator(analog[0] - analog[2] * w * w, analog[1] * w);
        const std::complex denominator(analog[3] - analog[5] * w * w, analog[4] * w);
        targetMagnitude[k] = static_cast<float>(std::sqrt(std::norm(numerator) / std::norm(denominator)));
    }
    // analog isn't read from here on, which is why section may be the same object.
    FitMagnitude(section, static_cast<float>(reference));
}

void IIRDesign::FitMagnitude(FilterSection& section, float referenceRate) {
    const float mean = std::accumulate(targetMagnitude.begin(), targetMagnitude.end(), 0.0f) / gridSize;
    const float squares = std::accumulate(targetMagnitude.begin(), targetMagnitude.end(), 0.0f,
                                          [=](float sum, float m) { return sum + (m - mean) * (m - mean); });
    // For a flat target the a1 and b1 columns of the fit would be multiples of each other, so a
    // plain gain is the answer. An infinite or NaN point makes this comparison false and is caught
    // by the next test.
    if (std::sqrt(squares / gridSize) / std::fabs(mean) < 1e-9f) {
        section = {mean, 0, 0, 1, 0, 0};
        return;
    }
    if (!std::isfinite(mean)) {
        section = unitySection;
        return;
    }

    FindMinimumPhase();
    const auto fit = SolveFit();
    if (!fit) {
        section = {mean, 0, 0, 1, 0, 0};
        return;
    }

    const auto [a1, a2, b0, b1, b2] = *fit;
    // With equal rates the two transforms cancel up to a factor, which the division by
    // denominator[0] removes. It also sets a0 to 1, as makeStableAndMinimumPhase requires.
    const double virtualRate = 2 * referenceRate, realRate = 2 * sampleRate;
    const auto numerator = toDigital(toAnalog(b0, b1, b2, virtualRate), realRate);
    const auto denominator = toDigital(toAnalog(1, a1, a2, virtualRate), realRate);
    section = {numerator[0] / denominator[0],   numerator[1] / denominator[0],
               numerator[2] / denominator[0],   1,
               denominator[1] / denominator[0], denominator[2] / denominator[0]};
    makeStableAndMinimumPhase(section);
}

// Folds the cepstrum to get the phase that belongs to the logarithm of the magnitude.
void IIRDesign::FindMinimumPhase() {
    std::array<float, gridSize> logMagnitude;
    VectorMath::Log(targetMagnitude.data(), logMagnitude.data(), gridSize);
    std::array<float, fftLength + 2> spectrum, cepstrum;
    for (std::uint32_t k = 0; k < gridSize; ++k) {
        // The floor keeps a zero in the target from putting an infinity into the transform, which
        // would spread to the whole cepstrum.
        spectrum[2 * k] = std::max(logMagnitude[k], -50.0f);
        spectrum[2 * k + 1] = 0;
    }
    fft->Inverse(spectrum.data(), cepstrum.data());
    // Values 1 to 127 are doubled, 0 and 128 stay, and the mirrored half is cleared. The imaginary
    // part of the forward transform is then the phase, provided that Inverse and Forward together
    // have a gain of 1.
    VectorMath::Scale(&cepstrum[1], 2, &cepstrum[1], fftLength / 2 - 1);
    std::fill(cepstrum.begin() + fftLength / 2 + 1, cepstrum.end(), 0.0f);
    fft->Forward(cepstrum.data(), spectrum.data());
    for (std::uint32_t k = 0; k < gridSize; ++k)
        minimumPhase[k] = spectrum[2 * k + 1];
}

// Least squares for {a1, a2, b0, b1, b2} in B = H A, of which only the real parts count. Falls back to first
// order; nothing when that has no finite solution either.
std::optional<std::array<double, 5>> IIRDesign::SolveFit() const {
    Eigen::Matrix<double, gridSize, 5> unknowns;
    Eigen::Matrix<double, gridSize, 1> known;
    for (std::uint32_t k = 0; k < gridSize; ++k) {
        const double re = targetMagnitude[k] * std::cos(minimumPhase[k]);
        const double im = targetMagnitude[k] * std::sin(minimumPhase[k]);
        known[k] = re;
        // The real part of H e^(-j theta), negated because the a1 term moves to the side of the
        // unknowns; the next row does the same for a2 at twice the angle.
        unknowns(k, 0) = -(re * virtualGrid.cosine[k] + im * virtualGrid.sine[k]);
        unknowns(k, 1) = -(re * virtualGrid.cosineOfTwice[k] + im * virtualGrid.sineOfTwice[k]);
        unknowns(k, 2) = 1;
        unknowns(k, 3) = virtualGrid.cosine[k];
        unknowns(k, 4) = virtualGrid.cosineOfTwice[k];
    }
    const Eigen::Matrix<double, 5, 5> normal = unknowns.transpose().lazyProduct(unknowns);
    const Eigen::Matrix<double, 5, 1> right = unknowns.transpose().lazyProduct(known);

    const Eigen::Matrix<double, 5, 1> full = normal.ldlt().solve(right);
    if (full.allFinite())
        return std::array{full[0], full[1], full[2], full[3], full[4]};

    // Leaves out a2 and b2. Their rows and columns can simply be dropped from the normal
    // equations, so the sums over the grid aren't needed again.
    const std::array firstOrder{0, 2, 3};
    const Eigen::Matrix3d smallNormal = normal(firstOrder, firstOrder);
    const Eigen::Vector3d smallRight = right(firstOrder);
    const Eigen::Vector3d reduced = smallNormal.ldlt().solve(smallRight);
    if (reduced.allFinite())
        return std::array{reduced[0], 0.0, reduced[1], reduced[2], 0.0};
    return {};
}

} // namespace DSP
