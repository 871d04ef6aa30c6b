/*
 * Places the echoes of one channel and sets the targets of their gains and filters. Shape and
 * damping glide, while a change of time crossfades all taps from their old places to new ones,
 * begun and ended by the update after a block. Changes of shape or time are also reported to the
 * observer, if there is one.
 */
#include "DSP/Valdor/SpreadEnvelope.h"

#include "DSP/Valdor/Limits.h"

#include <cstring>

namespace DSP::Valdor {

namespace {

constexpr std::int64_t timeRange = ToReferenceSamples(longestSpread);
constexpr float openFrequency = 20000; // Hz

} // namespace

// PlaceTaps() reads pattern, positions, timeScale and ring, so these must stay declared before
// taps.
SpreadEnvelope::SpreadEnvelope(const SpreadPattern& tapPattern, unsigned channel, float rate)
    : pattern(tapPattern),
      positions(tapPattern.positions[channel]),
      sampleRate(rate),
      crossfade(rate, 1),
      gains(pattern.tapCount, rate),
      damping(pattern.tapCount, rate),
      ring(rate, timeRange),
      taps(PlaceTaps()),
      nextTaps(taps) {
    SetShape(true, shape);
    SetDamping(true, openFrequency);
}

// In reference samples.
std::int64_t SpreadEnvelope::GetDelay(unsigned tap) const {
    const auto range = std::int64_t(float(timeRange) * timeScale);
    return std::int64_t(float(range) * positions[tap]);
}

SpreadEnvelope::Taps SpreadEnvelope::PlaceTaps() const {
    Taps result{};
    for (unsigned t = 0; t < pattern.tapCount; ++t)
        result[t] = ring.ToSamples(GetDelay(t));
    return result;
}

void SpreadEnvelope::SetPatternObserver(std::function<void(std::span<const Echo>)> newObserver) {
    patternObserver = std::move(newObserver);
    ReportPattern();
}

void SpreadEnvelope::ReportPattern() const {
    if (!patternObserver)
        return;
    // Lives on the stack, so the observer may use the span only during the call.
    std::array<Echo, maxTaps> echoes;
    for (unsigned t = 0; t < pattern.tapCount; ++t)
        echoes[t] = {float(GetDelay(t)) * 1000 / referenceRate, pattern.shapes[shape][t]};
    patternObserver(std::span(echoes).first(pattern.tapCount));
}

void SpreadEnvelope::SetShape(bool immediate, unsigned newShape) {
    shape = newShape;
    gains.SetAll(immediate, pattern.shapes[shape].data(), 0.02f, Pace::EverySample);
    ReportPattern();
}

void SpreadEnvelope::SetTime(bool immediate, float scale) {
    timeScale = scale;
    timePending = !immediate;
    if (immediate) {
        crossfading = false;
        taps = nextTaps = PlaceTaps();
    }
    ReportPattern();
}

void SpreadEnvelope::SetDamping(bool immediate, float frequency) {
    for (unsigned t = 0; t < pattern.tapCount; ++t) {
        // Damping 0 leaves the corner at 20000 Hz and 1 brings it to the frequency. With 0.5 and
        // 4000 Hz it is 20000 - 0.5 * 16000 = 12000 Hz.
        const float corner = openFrequency - pattern.damping[t] * (openFrequency - frequency);
        damping.Set(immediate, t, OnePoleCoefficient(corner, sampleRate), 0.03f, Pace::EverySample);
    }
}

void SpreadEnvelope::ContinueChange() {
    if (!crossfading) {
        timePending = false;
        // Placed from the latest time scale, so several requests before this point make one fade.
        nextTaps = PlaceTaps();
        // The last fade left the weight at 0, or an immediate change stopped it midway.
        crossfade.Jump(1);
        crossfade.Set(false, 0, 0.02f, Pace::EverySample);
        crossfading = true;
    } else if (crossfade.IsResting()) {
        taps = nextTaps;
        crossfading = false;
    }
}

void SpreadEnvelope::Reset() {
    std::memset(outputs, 0, sizeof(outputs));
    for (auto& filter : filters)
        filter.state = 0;
    ring.Clear();
    gains.FinishAll();
    damping.FinishAll();
    // Drops any fade and places the taps by the time asked for last, which also calls the
    // observer.
    SetTime(true, timeScale);
}

} // namespace DSP::Valdor
