// The damping of a junction: a one-pole low-pass whose openness comes from a table.
#pragma once

#include "DSP/Valdor/CoefficientGlider.h"
#include "DSP/Valdor/OnePole.h"

namespace DSP::Valdor {

class ReverbJunctionBase {
public:
    // The character, 0 to 2, is the junction's own row of the damping table, not the type of the tail.
    ReverbJunctionBase(unsigned character, float polarity, float sampleRate);

    void SetDampingFrequency(bool immediate, float frequency);
    // The amount is 0 to 10: a column of the damping table.
    void SetDampingColumn(bool immediate, unsigned column);

    float GetPolarity() const { return polarity; }

    // Stepped once a block.
    CoefficientGlider& GetDamping() { return damping; }

    OnePole crossoverFilter;
    OnePole dampingFilter;

protected:
    void Reset();

private:
    float sampleRate;
    unsigned dampingRow;
    unsigned dampingColumn = 5;
    float dampingFrequency = 4000;
    float polarity;
    CoefficientGlider damping;
};

} // namespace DSP::Valdor
