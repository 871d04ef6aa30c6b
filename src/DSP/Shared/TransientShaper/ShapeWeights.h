// How far one envelope rises above another, as a weight from 0 to about 1.
#pragma once

#include <cstdint>

namespace DSP::Shared::TransientShaper {

// The ratio of the envelopes at which the weight begins to rise, and how fast it does.
class ShapeWeightRange {
public:
    // The ends may be in either order; equal ones are taken as 0.1 apart.
    ShapeWeightRange(float minimum, float maximum);

    // The output may be one of the envelopes.
    void ComputeWeights(std::uint32_t frames, const float* numerator, const float* denominator,
                        float* weights) const;

private:
    float lower;
    float inverseRange;
};

} // namespace DSP::Shared::TransientShaper
