// What every section of the reverb does to its input first: diffusion, then the pre-delay.
#pragma once

#include "DSP/Valdor/Limits.h"
#include "DSP/Valdor/SimpleDelay.h"
#include "DSP/Valdor/StereoDiffuser.h"

namespace DSP::Valdor {

struct InputStage {
    explicit InputStage(float sampleRate)
        : diffuser(sampleRate),
          preDelayLeft(sampleRate, ToReferenceSamples(longestPreDelay)),
          preDelayRight(sampleRate, ToReferenceSamples(longestPreDelay)) {}

    // In reference samples.
    void SetPreDelay(bool immediate, std::int64_t delay) {
        preDelayLeft.SetDelay(delay, immediate);
        preDelayRight.SetDelay(delay, immediate);
    }

    void Reset() {
        diffuser.Reset();
        preDelayLeft.Reset();
        preDelayRight.Reset();
    }

    StereoDiffuser diffuser;
    SimpleDelay preDelayLeft;
    SimpleDelay preDelayRight;
};

} // namespace DSP::Valdor
