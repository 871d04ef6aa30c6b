// Where a stage of the tail begins: a high-pass, a chorused delay and the damping of the loop.
#pragma once

#include "DSP/Valdor/CircularBuffer.h"
#include "DSP/Valdor/ReverbJunctionBase.h"
#include "DSP/Valdor/Tail/SectionTables.h"

namespace DSP::Valdor {

class ReverbJunction : public ReverbJunctionBase {
public:
    // Band-limited interpolation needs a longer chorus than linear interpolation.
    ReverbJunction(const JunctionSettings& settings, float sampleRate, bool isBandLimited = true);

    void Reset();

    CircularBuffer chorus;
    OnePole lows; // what the high-pass takes away
};

} // namespace DSP::Valdor
