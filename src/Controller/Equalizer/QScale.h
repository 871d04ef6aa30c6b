// What a band's stored Q stands for: a slope, a resonance or, with most shapes, the Q itself.
#pragma once

#include "DSP/Shared/EqualizerIIR/BandShape.h"

namespace Controller::Equalizer {

// Convert between the stored value and the one shown for a band of this shape.
float GetDisplayedQ(float stored, unsigned shape);
float GetStoredQ(float displayed, unsigned shape);

// For the flat pass filters.
using DSP::Shared::EqualizerIIR::flatSlopes;
unsigned GetFlatSlopeIndex(float stored);
float GetStoredQOfSlope(unsigned slope);

} // namespace Controller::Equalizer
