// What a band's stored Q stands for: a slope, a resonance or, with most shapes, the Q itself.
#pragma once

#include <array>

namespace Controller::Equalizer {

// Between the stored value and the one shown for a band of this shape.
float GetDisplayedQ(float stored, unsigned shape);
float GetStoredQ(float displayed, unsigned shape);

// The slopes of the flat pass filters, in dB per octave.
inline constexpr std::array<unsigned, 4> flatSlopes{6, 12, 24, 48};
unsigned GetFlatSlopeIndex(float stored);
float GetStoredQOfSlope(unsigned slope);

} // namespace Controller::Equalizer
