// The slow modulation that all chorused delays of a tail share: a depth, and a position that wanders.
#pragma once

#include "DSP/Valdor/CoefficientGlider.h"
#include "DSP/Valdor/ModernGenerator.h"

namespace DSP::Valdor {

class ChorusModulator {
public:
    // Either the position sweeps from end to end or it goes where chance sends it; and either all delays
    // move together or the inverted ones move against the others. Or nothing moves at all.
    enum class Mode { Sweep, SweepAgainst, Random, RandomAgainst, Still };

    explicit ChorusModulator(float sampleRate);

    void SetMode(Mode newMode) { mode = newMode; }

    // 0.25 to 4: the position takes 4 to 0.25 seconds from one target to the next.
    void SetRate(bool immediate, float rate);
    // 0 to 1.
    void SetDepth(bool immediate, float amount);

    ModernGenerator& GetGenerator() { return generator; }

    // Call once a block.
    void Step();

    // The share of its length to which a chorused delay has to go.
    float GetExcursion(bool inverted) const;

    void Reset();

private:
    float ChooseTarget();

    Mode mode = Mode::SweepAgainst;
    float glideTime; // seconds from one target to the next
    float depth = 0.5f;
    float lastTarget = 0;
    CoefficientGlider depthGlider;
    CoefficientGlider positionGlider; // 0 to 1
    ModernGenerator generator;
};

} // namespace DSP::Valdor
