// Spreads the values of rulers and grids as a frequency scale does its frequencies; evenly for a Bark scale.
#pragma once

#include "Kelvane/FloatScale.h"

namespace UI {
class FreqScale;
}

namespace OrvelReverb {

// A copy: later changes of the frequency scale don't reach it.
Kelvane::FloatScale MakeAxisScale(const UI::FreqScale& freqScale);

} // namespace OrvelReverb
