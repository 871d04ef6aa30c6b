// Coefficients of the one-pole filters s = c·x + (1 − c)·s of the network.
#pragma once

#include <cmath>
#include <numbers>

namespace DSP::Valdor {

// From half the sample rate on the filter is open.
inline float OnePoleCoefficient(float frequency, float sampleRate) {
    if (!(0.5f * sampleRate > frequency))
        return 1;
    return float(1 - std::exp(-2 * std::numbers::pi * double(frequency) / double(sampleRate)));
}

} // namespace DSP::Valdor
