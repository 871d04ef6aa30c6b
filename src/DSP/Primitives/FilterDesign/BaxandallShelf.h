// The bass control of a Baxandall tone circuit as an analog section.
#pragma once

#include "DSP/Primitives/FilterDesign/FilterSection.h"

namespace DSP {

// The gain, in dB, is limited to its range, whose ends are the ends of the potentiometer; at 0 Hz the section
// has twice as much.
FilterSection BaxandallBassSection(double frequency, double gain, double minimumGain, double maximumGain);

} // namespace DSP
