// How much louder a tail has to be made to sound as loud as before, whatever its time and size.
#pragma once

#include "Product/DSP/Reverb/ReverbParams.h"

namespace OrvelReverb {

inline constexpr float shortestDecay = 0.02f; // s: what users can set, and as far as the model goes

// In dB. The type is the value of the tail's parameter, the time is in seconds, the size in metres.
float GetTailCompensation(ReverbTail tail, unsigned type, float time, float size);

} // namespace OrvelReverb
