/*
 * Sizes the chorus buffer of a junction for its kind of interpolation, and on Reset clears it
 * along with the base class and the low-pass state.
 */
#include "DSP/Valdor/Tail/ReverbJunction.h"

#include "DSP/Valdor/Tail/InterpolationTable.h"

#include <cmath>

namespace DSP::Valdor {

namespace {

constexpr std::int64_t chorusDelay = 1102; // 25 ms

// Includes what band-limited interpolation needs on top.
std::int64_t GetLongestChorusDelay(float sampleRate, bool isBandLimited) {
    if (!isBandLimited)
        return chorusDelay;
    // The margin counts samples of the running rate but the buffer is given in reference samples,
    // hence the way back, rounded up. At twice the reference rate, 10 + 2204 = 2214 samples become
    // 1107.
    const auto samples =
        InterpolationTable::margin + std::uint32_t(sampleRate / referenceRate * chorusDelay + 0.5f);
    return std::int64_t(std::ceil(float(samples) * referenceRate / sampleRate));
}

} // namespace

ReverbJunction::ReverbJunction(const JunctionSettings& settings, float rate, bool isBandLimited)
    : ReverbJunctionBase(settings.dampingRow, settings.polarity, rate),
      chorus(rate, GetLongestChorusDelay(rate, isBandLimited)),
      lows(OnePoleCoefficient(10, rate)) {}

void ReverbJunction::Reset() {
    ReverbJunctionBase::Reset();
    chorus.Clear();
    lows.state = 0;
}

} // namespace DSP::Valdor
