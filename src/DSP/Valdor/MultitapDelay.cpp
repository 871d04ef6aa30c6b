#include "DSP/Valdor/MultitapDelay.h"

#include <cassert>

namespace DSP::Valdor {

namespace {

constexpr float crossfadeTime = 0.1f; // seconds

} // namespace

MultitapDelay::MultitapDelay(float sampleRate, std::int64_t longestDelay, unsigned count)
    : CircularBuffer(sampleRate, longestDelay), tapCount(count), crossfade(sampleRate, 1) {
    assert(tapCount <= maxTaps);
}

void MultitapDelay::SetTapDelays(const float* delays, float scale, bool immediate) {
    for (unsigned t = 0; t < tapCount; ++t)
        if (const auto delay = std::int64_t(delays[t] * scale); delay <= GetMaxDelay()) {
            requestedTaps[t] = ToSamples(delay);
            if (immediate)
                taps[t] = nextTaps[t] = requestedTaps[t];
        }
    if (!immediate)
        tapsPending = true;
}

void MultitapDelay::ContinueChange() {
    if (!crossfading) {
        nextTaps = requestedTaps;
        tapsPending = false;
        crossfade.Set(false, 0, crossfadeTime, Pace::EverySample);
        crossfading = true;
    } else if (crossfade.IsResting()) {
        taps = nextTaps;
        crossfade.Jump(1);
        crossfading = false;
    }
}

} // namespace DSP::Valdor
