#include "DSP/Valdor/Tail/ReverbJunction.h"

#include "DSP/Valdor/Tail/InterpolationTable.h"

#include <cmath>

namespace DSP::Valdor {

namespace {

// 25 ms, and what the interpolation needs on top.
std::int64_t LongestChorusDelay(float sampleRate) {
    const auto samples = InterpolationTable::margin + std::uint32_t(sampleRate / referenceRate * 1102 + 0.5f);
    return std::int64_t(std::ceil(float(samples) * referenceRate / sampleRate));
}

} // namespace

ReverbJunction::ReverbJunction(const JunctionSettings& settings, float rate)
    : ReverbJunctionBase(settings.dampingRow, settings.polarity, rate),
      chorus(rate, LongestChorusDelay(rate)),
      lows(OnePoleCoefficient(10, rate)) {}

void ReverbJunction::Reset() {
    ReverbJunctionBase::Reset();
    chorus.Clear();
    lows.state = 0;
}

} // namespace DSP::Valdor
