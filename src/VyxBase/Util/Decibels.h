// Conversions between linear levels, decibels and base-2 logarithms.
#pragma once

namespace Util {

inline constexpr float DecibelsToLog2Factor = 0.16609640474436812f; // log2(10) / 20
inline constexpr float Log2ToDecibelsFactor = 6.020599913279624f;   // 20 / log2(10)

// Inputs below 1e-20, and NaN, give -400. In and out may be the same. [any thread]
void VectorToDecibels(unsigned count, const float* in, float* out);

} // namespace Util
