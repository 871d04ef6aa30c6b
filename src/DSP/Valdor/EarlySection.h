// The early reflections: 13 echoes per side of the diffused input, some of which cross over.
#pragma once

#include "DSP/Valdor/BlockRegrouper.h"
#include "DSP/Valdor/InputStage.h"
#include "DSP/Valdor/SpreadEnvelope.h"

namespace DSP::Valdor {

// Settings take effect at once until the first block after construction or a reset, the pre-delay only until
// the first frames; later ones glide.
class EarlySection {
public:
    explicit EarlySection(float sampleRate);

    // In reference samples.
    void SetPreDelay(std::int64_t delay) { input.SetPreDelay(!started, delay); }

    // In dB; from -70 dB down it is silence.
    void SetLevel(float level);
    // 0 to 100: from echoes that get quieter to echoes that get louder.
    void SetShape(unsigned shape);
    // The share of 250 ms over which the echoes are spread.
    void SetTime(float share);
    void SetDampingFrequency(float frequency);

    // A factor of the diffusion's lengths, up to 10.
    void SetSize(float size) { input.diffuser.SetSize(immediate, size); }

    // 0 to 1.
    void SetDiffusion(float amount) { input.diffuser.SetAmount(immediate, amount); }

    // Works in place, 32 frames late.
    void Process(float* left, float* right, std::uint32_t frames);

    void Reset();

private:
    struct Kernel;

    bool immediate = true; // until the first full block
    bool started = false;  // whether any frames have come in
    BlockRegrouper regrouper;
    InputStage input;
    SpreadEnvelope spreadLeft;
    SpreadEnvelope spreadRight;
    CoefficientGlider outputLevel; // stepped once a sample of the left, then of the right channel
};

} // namespace DSP::Valdor
