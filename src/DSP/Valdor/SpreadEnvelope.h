// Turns one channel into a pattern of up to 13 echoes, each with a gain and a low-pass of its own.
#pragma once

#include "DSP/Valdor/CircularBuffer.h"
#include "DSP/Valdor/CoefficientMultiGlider.h"
#include "DSP/Valdor/OnePole.h"
#include "DSP/Valdor/ShapeTables.h"

#include <functional>
#include <span>

namespace DSP::Valdor {

class SpreadEnvelope {
public:
    static constexpr unsigned maxTaps = SpreadPattern::maxTaps;

    // Read distances in samples of the running rate.
    using Taps = std::array<std::int32_t, maxTaps>;

    // The channel, 0 or 1, chooses the tap positions.
    SpreadEnvelope(const SpreadPattern& pattern, unsigned channel, float sampleRate);
    SpreadEnvelope(const SpreadEnvelope&) = delete;
    SpreadEnvelope& operator=(const SpreadEnvelope&) = delete;

    // One of the pattern's shapes, 0 to 100.
    void SetShape(bool immediate, unsigned shape);
    // The share of the range of 250 ms over which the taps are spread.
    void SetTime(bool immediate, float scale);
    void SetDamping(bool immediate, float frequency);

    // The tap's echoes of the current block.
    const float* GetTapOutput(unsigned tap) const { return outputs[tap]; }

    void Reset();

    struct Echo {
        float milliseconds;
        float gain;
    };

    // For displays: called with each new pattern, on the thread that sets it.
    void SetPatternObserver(std::function<void(std::span<const Echo>)> newObserver);

    // The rest is for the kernel.

    unsigned GetTapCount() const { return pattern.tapCount; }

    CircularBuffer& GetRing() { return ring; }

    float* GetOutput(unsigned tap) { return outputs[tap]; }

    OnePole& GetFilter(unsigned tap) { return filters[tap]; }

    CoefficientMultiGlider& GetGains() { return gains; }

    CoefficientMultiGlider& GetDamping() { return damping; }

    const Taps& GetTaps() const { return taps; }

    const Taps& GetNextTaps() const { return nextTaps; }

    bool IsCrossfading() const { return crossfading; }

    // The weight of the old taps, stepped once a sample.
    CoefficientGlider& GetCrossfade() { return crossfade; }

    // Call once a block, after reading its taps.
    void UpdateCrossfade() {
        if (crossfading || timePending)
            ContinueChange();
    }

private:
    std::int64_t GetDelay(unsigned tap) const;
    Taps PlaceTaps() const;
    void ReportPattern() const;
    void ContinueChange();

    const SpreadPattern& pattern;
    const SpreadPattern::Taps& positions;
    float sampleRate;
    float timeScale = 1;
    unsigned shape = 25;
    std::function<void(std::span<const Echo>)> patternObserver;
    bool timePending = false;
    bool crossfading = false;
    CoefficientGlider crossfade;
    CoefficientMultiGlider gains;   // stepped once a sample
    CoefficientMultiGlider damping; // stepped once a sample
    CircularBuffer ring;
    Taps taps;
    Taps nextTaps;
    std::array<OnePole, maxTaps> filters;
    alignas(64) float outputs[maxTaps][blockSize] = {};
};

} // namespace DSP::Valdor
