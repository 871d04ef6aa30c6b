/*
 * Scales samples in place by a symmetric window built from the Bessel function, working from both
 * ends towards the middle.
 */
#include "DSP/Primitives/KaiserWindow.h"

#include "Platform/Math/VectorMath.h"

#include <boost/math/special_functions/bessel.hpp>

#include <cmath>

namespace DSP {

double BesselI0(double x) {
    // Many times quicker than in long double, its default, and than the standard library's.
    using InDouble = boost::math::policies::policy<boost::math::policies::promote_double<false>>;
    return boost::math::cyl_bessel_i(0, x, InDouble());
}

void ApplyKaiserWindow(float* data, std::uint32_t count, KaiserNormalisation normalisation, double beta) {
    const double peak = BesselI0(beta);
    const double centre = (double(count) - 1) * 0.5;
    double sum = 0;
    // Each value serves two mirrored samples. With 5 samples i takes 0, 1 and 2, and the test on i
    // keeps the middle one from being scaled and summed twice.
    for (std::uint32_t i = 0; i < (count + 1) / 2; ++i) {
        const double t = centre > 0 ? (i - centre) / centre : 1;
        const double value = BesselI0(beta * std::sqrt(std::max(0.0, 1 - t * t))) / peak;
        data[i] *= static_cast<float>(value);
        sum += value;
        if (i < count / 2) {
            data[count - 1 - i] *= static_cast<float>(value);
            sum += value;
        }
    }
    // The sum holds the window's values alone, so the data's own level has no influence.
    if (normalisation == KaiserNormalisation::Mean)
        VectorMath::Scale(data, static_cast<float>(count / sum), data, count);
}

} // namespace DSP
