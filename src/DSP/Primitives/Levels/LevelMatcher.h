// Keeps the level of a signal at that of another one.
#pragma once

#include "DSP/Primitives/MultichannelBufferView.h"

#include <cstdint>
#include <optional>

namespace DSP {

// Multiplies the signal by the smoothed ratio of both levels. [one thread at a time]
//
// When the signal's source is turned up, that ratio would fall only once the louder signal has been measured.
// So the signal is measured four times: as it is, and as if its source were always set to full level, to a
// soft one and to a very soft one. What is known of these still holds after a change. The smallest gain
// counts. The soft ones are there because a faint signal is measured by its peaks, and so gets another gain.
class LevelMatcher {
public:
    // Time constants are in seconds; 0 follows at once.
    struct Settings {
        float referenceTime = 0;
        float attackTime = 30; // of the signal's level, which follows faster out of near silence
        float releaseTime = 0;
        float gainTime = 0;
        float threshold = 0; // at reference levels up to this the ratio stays as it is
        float minSignal = 0; // a signal below this has no level: all waits, and the gain stays
        std::optional<float> minRatio = std::nullopt;
        std::optional<float> maxRatio = std::nullopt;
        bool referenceFromSilence = false; // else the reference's level starts with its first sample
        // Twice the time that the source takes to a new level. Were it believed to be softer than it is, it
        // would count as far too loud, and that would be remembered.
        float sourceFallTime = 0;
    };

    LevelMatcher(float sampleRate, const Settings& settings);

    // The reference has as many frames as the signal, which may be the output.
    void Process(const float* reference, const MultichannelBufferView<const float>& signal,
                 const MultichannelBufferView<float>& out);

    // How loud the signal's source is set from now on: a factor above 0 and at most 1. Call it also when the
    // level stays the same, but the source starts moving there again.
    void SetSourceLevel(float level);

    void Reset();

private:
    using Each = float __attribute__((vector_size(16))); // a number for each measurement

    void FollowSource();
    void Measure(float reference, Each signal);

    const Settings settings;
    const float referenceSmoothing;
    const float attackSmoothing;
    const float attackFloor;
    const float release;
    const float gainSmoothing;

    bool hasStarted = false;
    bool wasLoud = false; // the reference, above the threshold
    float referencePower = 0;
    Each attack = {};
    Each power = {};
    Each ratio = {};
    Each gain = {};

    const std::uint32_t riseLength;
    const std::uint32_t fallLength;
    std::uint32_t glideRest = 0;
    float wantedLevel = 1; // of the source
    float sourceLevel = 0; // on its way there; 0 until the first step, which takes the wanted one
    Each scale = {};       // of the signal that is measured
    Each weight = {};      // of the gain
};

} // namespace DSP
