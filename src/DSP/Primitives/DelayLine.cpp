#include "DSP/Primitives/DelayLine.h"

#include <algorithm>
#include <cmath>

namespace DSP {

namespace {

// The number of whole samples that last at least as long.
std::uint32_t GetSamples(float sampleRate, float milliseconds) {
    return static_cast<std::uint32_t>(std::ceil(std::max(milliseconds / 1000 * sampleRate, 0.f)));
}

} // namespace

DelayLine::DelayLine(float sampleRate, float milliseconds) : delay(GetSamples(sampleRate, milliseconds)) {
    delay.SetDelay(GetSamples(sampleRate, milliseconds));
}

} // namespace DSP
