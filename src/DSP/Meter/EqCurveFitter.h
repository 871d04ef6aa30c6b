// Approximates a gain curve with a few peaking equaliser bands.
#pragma once

#include "DSP/Meter/UnmaskBands.h"

#include <cstdint>
#include <memory>
#include <span>

namespace DSP {

// Only construction allocates. [one thread at a time]
class EqCurveFitter {
public:
    // The curve has a grid of its own, whatever the audio's sample rate: from 0 Hz to half of this one.
    static constexpr float gridSampleRate = 44100;
    static constexpr std::uint32_t gridFftSize = 4096;
    static constexpr std::uint32_t gridSize = gridFftSize / 2 + 1;

    static constexpr std::uint32_t maxBandLimit = 10;

    explicit EqCurveFitter(std::uint32_t maxBands); // at most maxBandLimit
    ~EqCurveFitter();

    // Smooths the linear gains, and begins to put bands, of at most 6 dB either way, on their first peaks and
    // dips of more than 1 dB, from 0 Hz up. Then drops those below 30 Hz, and returns false if none are left.
    // Also drops a fit that is under way.
    bool Begin(std::span<const float, gridSize> target, UnmaskBands& bands);

    // Works on the same bands, one per call so that no call takes long. Returns true when they are complete,
    // which ends the fit.
    bool Continue(UnmaskBands& bands);

private:
    struct Impl;
    const std::unique_ptr<Impl> impl;
};

} // namespace DSP
