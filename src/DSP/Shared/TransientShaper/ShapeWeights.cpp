/*
 * Maps the ratio of two envelopes to t, 0 at the lower end of the range and 1 at the upper, and
 * bends t into a weight.
 */
#include "DSP/Shared/TransientShaper/ShapeWeights.h"

#include <algorithm>

namespace DSP::Shared::TransientShaper {

ShapeWeightRange::ShapeWeightRange(float minimum, float maximum) {
    const float upper = minimum == maximum ? minimum + 0.1f : std::max(minimum, maximum);
    lower = std::min(minimum, maximum);
    inverseRange = 1 / (upper - lower);
}

// A rational approximation of a soft knee, which exceeds 1 by up to 0.7 % before it settles.
void ShapeWeightRange::ComputeWeights(std::uint32_t frames, const float* numerator, const float* denominator,
                                      float* weights) const {
    for (std::uint32_t i = 0; i < frames; ++i) {
        // The small addend makes silence in both envelopes a ratio of 0 instead of 0/0.
        const float ratio = numerator[i] / (denominator[i] + 0.0001f);
        const float t = std::min((ratio - lower) * inverseRange, 10.0f);
        const float p = (((-0.000666192966f * t + 0.0201780815f) * t - 0.14272593f) * t + 0.738418818f) * t -
                        0.309390306f;
        const float q =
            (((0.0000652686795f * t + 0.00115467457f) * t + 0.0394680053f) * t - 0.0435805395f) * t + 1;
        // For a range of 1.9 to 2.5, a ratio of 2.2 gives t = 0.5 and a weight near 0.26. Far
        // below the range the sum is negative and becomes 0.
        weights[i] = std::max(0.0f, (std::min(t, p / q) + 0.313261688f) * 0.761462808f);
    }
}

} // namespace DSP::Shared::TransientShaper
