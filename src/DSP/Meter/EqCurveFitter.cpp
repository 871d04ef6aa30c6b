// Finds the peaks of the curve, their widths from their distances, and their gains by least squares.
#include "DSP/Meter/EqCurveFitter.h"

#include "DSP/Primitives/Filter/ErbSmoothingTable.h"
#include "VyxBase/Util/Decibels.h"

#include <Eigen/QR>

#include <algorithm>
#include <array>
#include <cassert>
#include <cmath>
#include <numbers>
#include <numeric>
#include <vector>

namespace DSP {

namespace {

// Turns a curve of linear gains into a few bands, with the work spread over several calls. Begin
// smooths the curve, converts it to decibels and settles the frequencies and qualities, which are
// not changed after that. Each Continue then adds one band to a system of equations, and the last
// one solves it for the gains. The peaks, the curve and the count of equations carry the state
// from call to call, so Continue needs a Begin that returned true and the same, unchanged bands.
constexpr auto gridSize = EqCurveFitter::gridSize;
constexpr double binWidth = double(EqCurveFitter::gridSampleRate) / EqCurveFitter::gridFftSize;
constexpr float thirdOctave = 1.2599211f;

double ToRadians(double frequency) {
    return 2 * std::numbers::pi * frequency / EqCurveFitter::gridSampleRate;
}

// The quality of a band with this level that reaches from one frequency to the other.
double FindQuality(double lower, double upper, double decibels) {
    const double c1 = std::cos(ToRadians(lower));
    const double c2 = std::cos(ToRadians(upper));
    // The cosine of the centre is a root of a quadratic equation. Its two roots are each other's
    // reciprocals, and the one taken here has a magnitude of at most 1, as acos needs. Rounding
    // can push the radicand just below zero, hence the max.
    const double x = (c1 * c2 + 1) / (c1 + c2);
    const double centre = std::acos(x - std::copysign(std::sqrt(std::max(0.0, x * x - 1)), x));
    const double sine = std::sin(centre);
    const double numerator = sine * sine * Util::FromDecibels(decibels) * (c1 + c2);
    const double denominator = 2 * std::cos(centre) - c2 - c1;
    constexpr double minimum = 0.5, maximum = 6;
    if (numerator * (denominator + 1e-10) < 0)
        return maximum;
    const double quality = 0.5 * std::sqrt(numerator / denominator);
    // Written so that an infinite or undefined quality fails the comparison and becomes the
    // maximum. This happens when both edges coincide and the denominator is zero.
    return quality < maximum ? std::max(quality, minimum) : maximum;
}

// The scalar product of two curves.
double Multiply(const float* a, const float* b) {
    constexpr std::uint32_t lanes = 8;
    static_assert(gridSize % lanes == 1);
    // The grid has 2049 points, so the first is taken by itself and the other 2048 fill 256 rounds
    // of eight. Separate sums let the compiler use vector instructions without changing the order
    // of additions within a sum.
    std::array<double, lanes> sums{double(a[0]) * b[0]};
    for (std::uint32_t k = 1; k < gridSize; k += lanes)
        for (std::uint32_t lane = 0; lane < lanes; ++lane)
            sums[lane] += double(a[k + lane]) * b[k + lane];
    return std::reduce(sums.begin(), sums.end());
}

} // namespace

struct EqCurveFitter::Impl {
    // Their maximum sizes keep them off the heap.
    using Curve = Eigen::Matrix<float, gridSize, 1>;
    using Products =
        Eigen::Matrix<double, Eigen::Dynamic, Eigen::Dynamic, Eigen::ColMajor, maxBandLimit, maxBandLimit>;
    using Column = Eigen::Matrix<double, Eigen::Dynamic, 1, Eigen::ColMajor, maxBandLimit, 1>;

    // Reserves room for as many peaks as FindPeaks ever stores, so that a fit does not allocate.
    explicit Impl(std::uint32_t bands)
        : maxBands(bands), smoothing(MakeErbSmoothingTable(gridFftSize, gridSampleRate, 1).coefficients) {
        peaks.reserve(maxBands);
        for (std::uint32_t k = 0; k < gridSize; ++k)
            sineSquares[k] = std::pow(std::sin(std::numbers::pi * k / gridFftSize), 2);
    }

    void Smooth();
    void FindPeaks();
    std::uint32_t FindEdge(std::uint32_t from, std::int32_t step, std::uint32_t peak) const;
    void FindWidths(UnmaskBands& bands) const;
    void ComputeUnitResponse(double frequency, double quality, float* decibels) const;
    void AddEquation(const UnmaskBands& bands);
    void FindGains(UnmaskBands& bands) const;

    const std::uint32_t maxBands;
    // One coefficient per grid point: 1 keeps the point as it is, 0 takes over its neighbour's
    // value.
    const std::vector<float> smoothing;
    std::array<double, gridSize> sineSquares; // of half the grid's angles
    Curve curve;                              // in dB once it is smooth
    // Grid indices in ascending order, at most maxBands of them.
    std::vector<std::uint32_t> peaks;

    // The normal equations, which can be set up band by band. They need twice the precision of the curves.
    std::array<Curve, maxBandLimit> responses;
    Products products = Products::Zero(maxBandLimit, maxBandLimit); // of the responses with each other
    Column targets = Column::Zero(maxBandLimit);                    // and with the curve
    // Also the index of the band that is next; entries of the equations beyond it are left over
    // from earlier fits.
    std::uint32_t equationCount = 0;
};

EqCurveFitter::EqCurveFitter(std::uint32_t maxBands) : impl(std::make_unique<Impl>(maxBands)) {
    assert(maxBands > 0 && maxBands <= maxBandLimit);
}

EqCurveFitter::~EqCurveFitter() = default;

// Empties the bands first, so they stay empty when no peak is found. On success they have
// frequencies and qualities, but their gains come only with the last Continue.
bool EqCurveFitter::Begin(std::span<const float, gridSize> target, UnmaskBands& bands) {
    bands.Assign(0, 0);
    std::copy(target.begin(), target.end(), impl->curve.data());
    impl->Smooth();
    impl->FindPeaks();
    if (impl->peaks.empty())
        return false;
    impl->FindWidths(bands);
    impl->equationCount = 0;
    return true;
}

// With three peaks, the first three calls add an equation each and return false, and the fourth
// solves them and returns true.
bool EqCurveFitter::Continue(UnmaskBands& bands) {
    if (impl->equationCount < impl->peaks.size()) {
        impl->AddEquation(bands);
        return false;
    }
    impl->FindGains(bands);
    return true;
}

void EqCurveFitter::Impl::Smooth() {
    // One pass up and one pass down, so that the lag of the first is made up for by the second and
    // peaks hardly move. The gains are still linear here.
    for (std::uint32_t k = 1; k < gridSize; ++k)
        curve[k] = curve[k - 1] + smoothing[k] * (curve[k] - curve[k - 1]);
    for (auto k = gridSize - 1; k-- > 0;)
        curve[k] = curve[k + 1] + smoothing[k] * (curve[k] - curve[k + 1]);
    Util::VectorToDecibels(gridSize, curve.data(), curve.data());
    // Limits what gains near zero give in decibels, so that a deep notch cannot dominate the fit.
    for (float& value : curve)
        value = std::clamp(value, -30.0f, 30.0f);
}

// A peak is the highest point within a third of an octave; of equal ones, the first.
void EqCurveFitter::Impl::FindPeaks() {
    peaks.clear();
    // The comparison is strict on one side only, which lets the first of several equal points win
    // and rules out the rest. The upper limit is exclusive.
    const auto isHighest = [this](std::uint32_t k, std::uint32_t low, std::uint32_t high) {
        const float height = std::abs(curve[k]);
        for (auto i = k; i-- > low;)
            if (std::abs(curve[i]) >= height)
                return false;
        for (auto i = k + 1; i < high; ++i)
            if (std::abs(curve[i]) > height)
                return false;
        return true;
    };
    std::uint32_t low = 0, high = 0;
    // Ends once the neighbourhood would leave the grid: for point 1625 the limit is 2048, for 1626
    // it is 2049. No peak is therefore found above about 17.5 kHz.
    for (std::uint32_t k = 0; peaks.size() < maxBands && high <= gridFftSize / 2;) {
        // Magnitudes are compared, so a dip counts as a peak too.
        if (std::abs(curve[k]) > 1 && isHighest(k, low, high)) {
            peaks.push_back(k);
            // No point up to the limit is higher than this peak, so the search skips them. After a
            // peak at 100 the limit is 126, and it goes on at 127.
            k = high + 1;
        } else {
            ++k;
        }
        low = static_cast<std::uint32_t>(float(k) / thirdOctave);
        high = static_cast<std::uint32_t>(std::ceil(float(k) * thirdOctave));
    }
    // Points are about 10.77 Hz apart, so this removes 0, 1 and 2 and keeps 3 at about 32.3 Hz. It
    // comes after the search, so the removed ones have counted towards maxBands.
    std::erase_if(peaks, [](std::uint32_t peak) { return peak * binWidth < 30; });
}

// Goes towards the peak until the level differs from the peak's by less than half of its height.
std::uint32_t EqCurveFitter::Impl::FindEdge(std::uint32_t from, std::int32_t step, std::uint32_t peak) const {
    // The step must lead towards the peak, or the index would leave the grid. A step of -1 becomes
    // the largest unsigned number, and adding it wraps round to one less. For a peak of 8 dB,
    // points of 4 dB or less are passed over.
    while (from != peak && !(std::abs(curve[from] - curve[peak]) < std::abs(curve[peak]) / 2))
        from += static_cast<std::uint32_t>(step);
    return from;
}

// Neighbouring bands meet at the geometric mean of their peaks: peaks at points 100 and 400 share
// a border at 200, about 2153 Hz. Only the outer sides of the first and last band have no
// neighbour and use FindEdge. There must be at least one peak.
void EqCurveFitter::Impl::FindWidths(UnmaskBands& bands) const {
    bands.Assign(peaks.size(), 0);
    double lower = FindEdge(0, 1, peaks.front());
    for (std::size_t i = 0; i < peaks.size(); ++i) {
        const double peak = peaks[i];
        const bool isLast = i + 1 == peaks.size();
        const double upper = isLast ? FindEdge(gridSize - 1, -1, peaks.back()) : peaks[i + 1];
        bands.frequencies[i] = static_cast<float>(peak * binWidth);
        bands.qs[i] = static_cast<float>(FindQuality(std::sqrt(lower * peak) * binWidth,
                                                     std::sqrt(peak * upper) * binWidth, curve[peaks[i]]));
        lower = peak;
    }
}

// The response of a band of 1 dB.
void EqCurveFitter::Impl::ComputeUnitResponse(double frequency, double quality, float* decibels) const {
    // The zeros are widened and the poles narrowed by this factor, so the gain at the centre is
    // its square, which is 1 dB.
    const double amplitude = std::pow(10, 1 / 40.0);
    const double omega = ToRadians(frequency);
    const double alpha = std::sin(omega) / (2 * quality);

    // The squared magnitude of {1 + width, -2 cos, 1 - width}, in a form that stays exact at low frequencies.
    struct Polynomial {
        Polynomial(double cosine, double width)
            : constant(4 * (1 - cosine) * (1 - cosine)),
              linear(16 * cosine - 16 * (1 - width * width)),
              square(16 * (1 - width * width)) {}

        // Takes the squared sine of half the angle. At 0 this leaves 4 (1 - cosine)², and at 1 it
        // gives 4 (1 + cosine)², whatever the width, so both ends of the grid come out at 0 dB.
        double operator()(double s) const { return constant + (linear + square * s) * s; }

        double constant, linear, square;
    };

    const Polynomial zeros(std::cos(omega), alpha * amplitude);
    const Polynomial poles(std::cos(omega), alpha / amplitude);
    for (std::uint32_t k = 0; k < gridSize; ++k)
        decibels[k] = static_cast<float>(std::sqrt(zeros(sineSquares[k]) / poles(sineSquares[k])));
    Util::VectorToDecibels(gridSize, decibels, decibels);
}

// Multiplies the new response with itself and the earlier ones, and mirrors the products as the
// matrix is symmetric. The third call thus fills row and column 2, after which the upper left 3 by
// 3 corner is complete.
void EqCurveFitter::Impl::AddEquation(const UnmaskBands& bands) {
    const auto band = equationCount++;
    float* const response = responses[band].data();
    ComputeUnitResponse(bands.frequencies[band], bands.qs[band], response);
    for (std::uint32_t other = 0; other <= band; ++other)
        products(band, other) = products(other, band) = Multiply(response, responses[other].data());
    targets[band] = Multiply(response, curve.data());
}

// Treats a band's decibels as proportional to its gain, so a solution of 3 means three times the
// response of 1 dB. Pivoting keeps the solution usable when two bands have nearly the same
// response. The limit is applied afterwards, without solving again for the other bands.
void EqCurveFitter::Impl::FindGains(UnmaskBands& bands) const {
    const auto count = equationCount;
    const Column gains =
        Eigen::ColPivHouseholderQR<Products>(products.topLeftCorner(count, count)).solve(targets.head(count));
    for (std::uint32_t i = 0; i < count; ++i)
        bands.gains[i] = static_cast<float>(std::clamp(gains[i], -6.0, 6.0));
}

} // namespace DSP
