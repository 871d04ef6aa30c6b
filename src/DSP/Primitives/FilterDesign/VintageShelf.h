// An analog low shelf modelled on a passive equaliser circuit.
#pragma once

#include "DSP/Primitives/FilterDesign/FilterSection.h"

namespace DSP {

// The gain, in dB, is reached with shape 0; shapes up to 1 give less, but more beyond 22 dB. A cut is the
// inverse of the boost of the same size.
FilterSection DesignAnalogShelf(double frequency, double gain, double shape);

} // namespace DSP
