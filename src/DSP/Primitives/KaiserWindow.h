// The Kaiser window.
#pragma once

#include <cstdint>

namespace DSP {

enum class KaiserNormalisation {
    Mean = 1, // the window's values have mean 1
    None = 2  // the window is 1 at its centre
};

// Multiplies the data in place by a window of its length.
void ApplyKaiserWindow(float* data, std::uint32_t count, KaiserNormalisation normalisation, double beta);

// The modified Bessel function of order 0, which gives the window its shape.
double BesselI0(double x);

} // namespace DSP
