// Conversions between linear levels, decibels and base-2 logarithms.
#pragma once

#include <cmath>

namespace Util {

inline constexpr float DecibelsToLog2Factor = 0.16609640474436812f; // log2(10) / 20
inline constexpr float Log2ToDecibelsFactor = 6.020599913279624f;   // 20 / log2(10)

// Returns 0 (silence) below -400 dB. [any thread]
inline double FromDecibels(double decibels) {
    return decibels < -400 ? 0 : std::exp(decibels * 0.11512925464970228);
}

inline double ToDecibels(double gain) { return gain < 1e-20 ? -400 : std::log(gain) * 8.685889638065037; }

// Inputs below 1e-20, and NaN, give -400. In and out may be the same. [any thread]
void VectorToDecibels(unsigned count, const float* in, float* out);

} // namespace Util
