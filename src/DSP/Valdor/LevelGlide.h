// How the level of a section moves: it takes a little longer into and out of silence.
#pragma once

#include "DSP/Valdor/CoefficientGlider.h"
#include "VyxBase/Util/Decibels.h"

namespace DSP::Valdor {

// From this level in dB down a section is silent.
inline constexpr float silentLevel = -70;

// The longest that the glider takes, in seconds of its steps. A section steps it for both channels, so it
// arrives in half of that.
inline constexpr float longestLevelGlide = 0.06f;

// The glider, stepped once a sample, holds the scale times the gain.
inline void GlideToLevel(CoefficientGlider& glider, bool immediate, float level, float scale) {
    const bool audible = level > silentLevel;
    const bool wasAudible = glider.GetValue() >= scale * float(Util::FromDecibels(silentLevel));
    const float gain = audible ? scale * float(Util::FromDecibels(level)) : 0;
    glider.Set(immediate, gain, audible && wasAudible ? 0.03f : longestLevelGlide, Pace::EverySample);
}

} // namespace DSP::Valdor
