// The coefficient of a one-pole smoother.
#pragma once

#include <cmath>

namespace DSP {

// The part of the way to its input that the smoother takes in one step, from its time constant in steps. With
// 0 steps it follows at once.
inline float ToSmoothingCoefficient(float steps) {
    return steps > 0 ? static_cast<float>(1 - std::exp(-1 / double(steps))) : 1;
}

} // namespace DSP
