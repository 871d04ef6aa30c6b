// Notices that a tail's input has become quiet, and fades a gain out after a while.
#pragma once

#include "DSP/Valdor/CoefficientGlider.h"

namespace DSP::Valdor {

class EnvelopeFollower {
public:
    explicit EnvelopeFollower(float sampleRate);

    // Takes the largest sample of a block and returns the gain after it.
    float Follow(float peak);

    // How long the level may stay low before the gain falls, and how long it then falls. In seconds.
    void SetTimes(bool immediate, float newHoldTime, float newCloseTime);

    void Reset();

private:
    float blocksPerSecond;
    float smoothing; // the weight of the new value
    float envelope = 1;
    bool closed = false;
    std::uint32_t holdBlocks;
    std::uint32_t holdCounter;
    float closeTime = 1;
    CoefficientGlider gain; // stepped once a block
};

} // namespace DSP::Valdor
