// The body of a stage of the tail: output taps, then a modulated allpass within an allpass, then a delay.
#pragma once

#include "DSP/Valdor/MultitapDelay.h"
#include "DSP/Valdor/SimpleDelay.h"
#include "DSP/Valdor/Tail/SectionTables.h"

namespace DSP::Valdor {

class NestedSection {
public:
    NestedSection(const SectionSettings& settings, float sampleRate);

    // Stretches all delays but those of the chorus. 1 to 10.
    void SetSize(bool immediate, float size);

    void Reset();

    MultitapDelay multitap;
    SimpleDelay outerDelay;
    SimpleDelay innerDelay;
    CircularBuffer outerChorus;  // before the outer delay
    CircularBuffer outputChorus; // before the output delay
    SimpleDelay outputDelay;

private:
    const SectionSettings& settings;
    std::array<float, outputTapCount> tapDelays; // at size 1, in reference samples
};

} // namespace DSP::Valdor
