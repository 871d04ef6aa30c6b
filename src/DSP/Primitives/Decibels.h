// Linear gains and decibels in double precision, with a floor at -400 dB.
#pragma once

#include <cmath>

namespace DSP {

inline double fromDecibels(double decibels) {
    return decibels < -400 ? 0 : std::exp(decibels * 0.11512925464970228);
}

inline double toDecibels(double gain) { return gain < 1e-20 ? -400 : std::log(gain) * 8.685889638065037; }

} // namespace DSP
