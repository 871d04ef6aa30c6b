/*
 * Mixes a dry signal into the processed one, in place, along a cosine-shaped curve. A request for
 * bypass is noted and passed to a small state machine, which Process also moves on after each
 * faded stretch. Fully wet, the buffer is left as it is; fully dry, it is overwritten. Until the
 * first Process call after construction or a reset, requests skip the fade.
 */
#include "DSP/Primitives/BypassCrossfader.h"

#include <algorithm>
#include <cmath>

namespace DSP {

BypassCrossfader::BypassCrossfader(std::uint32_t channelCount, std::uint32_t fadeLength)
    : channels(channelCount) {
    SetLength(fadeLength);
}

void BypassCrossfader::SetLength(std::uint32_t fadeLength) {
    length = std::max(fadeLength, 1u);
    curve.resize(length);
    const float step = 3.1415927f / static_cast<float>(length);
    // Half a cosine wave from 0 towards 1: with a length of 4 the values are 0, 0.15, 0.5 and
    // 0.85. The frame after the last is wholly the new signal, so the 1 isn't needed.
    for (std::uint32_t i = 0; i < length; ++i)
        curve[i] = 0.5f - 0.5f * std::cos(step * static_cast<float>(i));
    // A position in the old curve means nothing in the new one.
    if (state == State::FadingToDry || state == State::FadingToWet)
        state = bypassRequested ? State::Dry : State::Wet;
}

void BypassCrossfader::SetBypassed(bool bypass) {
    // Repeating a request must not disturb a running fade.
    if (bypass == bypassRequested)
        return;
    bypassRequested = bypass;
    Step();
}

void BypassCrossfader::Reset(bool bypass) {
    bypassRequested = bypass;
    jumpImmediately = true;
    state = bypass ? State::Dry : State::Wet;
}

void BypassCrossfader::Step() {
    switch (state) {
    case State::Wet:
        if (bypassRequested)
            Fade(State::FadingToDry);
        break;
    case State::Dry:
        if (!bypassRequested)
            Fade(State::FadingToWet);
        break;
    case State::FadingToDry:
    case State::FadingToWet:
        // The request no longer matches the direction of the fade, so it turns round.
        if (bypassRequested != (state == State::FadingToDry)) {
            state = bypassRequested ? State::FadingToDry : State::FadingToWet;
            // Mirrors the position so that the mix goes on from nearly the same weights. With a
            // length of 100, position 30 becomes 69: the curve there is 0.78, and the signal
            // returned to had a weight of 0.79. While a request can arrive here the position is
            // below the length, so this can't wrap.
            position = length - 1 - position;
        } else if (position >= length) {
            state = bypassRequested ? State::Dry : State::Wet;
        }
        break;
    }
}

void BypassCrossfader::Fade(State newState) {
    position = 0;
    state = newState;
    // Overrides the fade just set when no audio has been processed since the reset.
    if (jumpImmediately)
        state = bypassRequested ? State::Dry : State::Wet;
}

// Dry and wet need a pointer for every channel. A block may hold the end of a fade and what
// follows, so the loop handles one stretch per state.
void BypassCrossfader::Process(std::uint32_t frames, const float* const* dry, float* const* wetInOut) {
    jumpImmediately = false;
    for (std::uint32_t done = 0; done < frames && state != State::Wet;) {
        const std::uint32_t rest = frames - done;
        if (state == State::Dry) {
            for (std::uint32_t c = 0; c < channels; ++c)
                std::copy_n(dry[c] + done, rest, wetInOut[c] + done);
            return;
        }
        // Stops at the end of the curve; Step then picks the final state for the rest of the
        // block.
        const std::uint32_t count = std::min(rest, length - position);
        const float* const rising = curve.data() + position;
        for (std::uint32_t c = 0; c < channels; ++c) {
            // The output is also one of the two inputs. That works because each frame is read
            // before it is written.
            const float* const from = (state == State::FadingToDry ? wetInOut[c] : dry[c]) + done;
            const float* const to = (state == State::FadingToDry ? dry[c] : wetInOut[c]) + done;
            float* const out = wetInOut[c] + done;
            for (std::uint32_t i = 0; i < count; ++i)
                out[i] = rising[i] * to[i] + (1 - rising[i]) * from[i];
        }
        position += count;
        done += count;
        Step();
    }
}

} // namespace DSP
