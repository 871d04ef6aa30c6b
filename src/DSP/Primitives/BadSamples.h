// Keeps NaN and huge samples out of filters and sums.
#pragma once

#include <cmath>

namespace DSP {

// NaN, and anything 200 dB above full scale, counts as silence: filters with feedback and running sums would
// keep it, or what comes of it, for good.
inline constexpr auto DropBadSample = [](float sample) { return std::fabs(sample) < 1e10f ? sample : 0.0f; };

} // namespace DSP
