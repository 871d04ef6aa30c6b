// An analog low shelf modelled on a passive equaliser circuit.
#pragma once

#include "DSP/Primitives/FilterDesign/FilterSection.h"

namespace DSP {

// The gain is in dB, the shape from 0 to 1. A cut is the inverse of the boost of the same size.
FilterSection DesignAnalogShelf(double frequency, double gain, double shape);

} // namespace DSP
