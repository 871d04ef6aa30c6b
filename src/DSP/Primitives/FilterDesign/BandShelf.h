// The analog prototype of a band that is raised or lowered with shelf-like flanks.
#pragma once

#include "DSP/Primitives/FilterDesign/FilterSection.h"

namespace DSP {

// The gain in dB holds at the centre frequency and is 0 far away. The bandwidth is relative to the centre,
// the quality that of the flanks.
std::array<FilterSection, 2> designBandShelfPrototype(double frequency, double gain, double quality,
                                                      double bandwidth);

} // namespace DSP
