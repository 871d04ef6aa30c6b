// Blends between an element's processed signal and its dry one when the element is bypassed or not.
#pragma once

#include <cstdint>
#include <vector>

namespace DSP {

// Allocates only when made or given another length. [under the processing lock]
class BypassCrossfader {
public:
    // The length of a fade in frames; 0 counts as 1.
    BypassCrossfader(std::uint32_t channelCount, std::uint32_t fadeLength);

    void SetLength(std::uint32_t fadeLength);

    // Takes effect with the next block. Fades, except in the first block after a reset; a change during a
    // fade turns back from where it is.
    void SetBypassed(bool bypass);
    // Takes effect at once, without a fade.
    void Reset(bool bypass);

    void Process(std::uint32_t frames, const float* const* dry, float* const* wetInOut);

    bool IsDry() const { return state == State::Dry; }

private:
    enum class State { Wet, FadingToDry, Dry, FadingToWet };

    void Step();
    void Fade(State newState);

    std::uint32_t channels;
    std::uint32_t length;
    State state = State::Wet;
    bool bypassRequested = false;
    bool jumpImmediately = true;
    std::uint32_t position = 0; // in the curve, while fading
    std::vector<float> curve;   // rises from 0; the final 1 is never stored
};

} // namespace DSP
