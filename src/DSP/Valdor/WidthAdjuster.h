// The stereo width of a tail, as the glided sine and cosine of an angle.
#pragma once

#include "DSP/Valdor/CoefficientMultiGlider.h"

namespace DSP::Valdor {

class WidthAdjuster {
public:
    explicit WidthAdjuster(float sampleRate) : rotation(2, sampleRate, 0.5f) {}

    void SetAngle(bool immediate, float degrees);

    float GetSine() const { return rotation.GetValue(0); }

    float GetCosine() const { return rotation.GetValue(1); }

    // Call once a block.
    void Step() { rotation.StepAll(); }

    void Reset() { rotation.FinishAll(); }

private:
    CoefficientMultiGlider rotation;
};

} // namespace DSP::Valdor
