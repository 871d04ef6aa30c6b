// The input diffusion of a stereo signal, behind a gentle high-pass.
#pragma once

#include "DSP/Valdor/Diffuser.h"

namespace DSP::Valdor {

class StereoDiffuser {
public:
    explicit StereoDiffuser(float sampleRate);

    // The mode, a Variant's number, also sets the high-pass corner. Other numbers neither diffuse nor cut.
    void SetMode(bool immediate, unsigned mode);
    void SetSize(bool immediate, float size);
    // The factor of the allpass gains, 0 to 1.
    void SetAmount(bool immediate, float amount);

    Diffuser& GetLeft() { return left; }

    Diffuser& GetRight() { return right; }

    // Stepped once a sample.
    CoefficientGlider& GetAmount() { return amountGlider; }

    // Stepped once a block.
    CoefficientGlider& GetHighPass() { return highPassGlider; }

    void Reset();

private:
    float sampleRate;
    Diffuser left;
    Diffuser right;
    CoefficientGlider amountGlider;
    CoefficientGlider highPassGlider;
};

} // namespace DSP::Valdor
