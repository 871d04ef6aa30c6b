/*
 * Moves a set of read positions through one shared crossfade. Deferred requests wait in
 * requestedTaps until the update after a block copies them to nextTaps and starts fading the old
 * weight from 1 to 0. A later update that finds the fade at rest makes them current. Requests made
 * during a fade wait for the next one.
 */
#include "DSP/Valdor/MultitapDelay.h"

#include <cassert>

namespace DSP::Valdor {

MultitapDelay::MultitapDelay(float sampleRate, std::int64_t longestDelay, unsigned count)
    : CircularBuffer(sampleRate, longestDelay), tapCount(count), crossfade(sampleRate, 1) {
    assert(tapCount <= maxTaps);
}

void MultitapDelay::SetTapDelays(const float* delays, float scale, bool immediate) {
    for (unsigned t = 0; t < tapCount; ++t)
        SetTapDelay(t, std::int64_t(delays[t] * scale), immediate);
    if (!immediate)
        tapsPending = true;
}

bool MultitapDelay::SetTapDelay(unsigned tap, std::int64_t delay, bool immediate) {
    if (tap >= tapCount || delay > GetMaxDelay())
        return false;
    requestedTaps[tap] = ToSamples(delay);
    // Setting both ends keeps a running fade from bringing the old place back.
    if (immediate)
        taps[tap] = nextTaps[tap] = requestedTaps[tap];
    else
        tapsPending = true;
    return true;
}

void MultitapDelay::Reset() {
    Clear();
    taps = nextTaps = requestedTaps;
    tapsPending = crossfading = false;
    crossfade.Jump(1);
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
