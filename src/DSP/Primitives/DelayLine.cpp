#include "DSP/Primitives/DelayLine.h"

#include <algorithm>
#include <cmath>

namespace DSP {

DelayLine::DelayLine(float rate, float milliseconds)
    : sampleRate(rate),
      delayMs(milliseconds),
      length(static_cast<std::uint32_t>(std::max(std::ceil(delayMs / 1000.0f * sampleRate), 0.0f))) {
    samples.reserve(length);
}

} // namespace DSP
