// The bass control of a Baxandall tone circuit as an analog section.
#pragma once

#include "DSP/Primitives/FilterDesign/FilterSection.h"

namespace DSP {

// The gain in dB is limited to its range, whose ends are the ends of the potentiometer.
FilterSection BaxandallBassSection(double frequency, double gain, double minimumGain, double maximumGain);

} // namespace DSP
