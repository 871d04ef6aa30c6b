// Keeps the level of a signal at that of another one.
#pragma once

#include "DSP/Primitives/MultichannelBufferView.h"

#include <cstdint>
#include <optional>

namespace DSP {

// Multiplies the signal by the smoothed ratio of both levels. [one thread at a time]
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
    };

    LevelMatcher(float sampleRate, const Settings& settings);

    // The reference has as many frames as the signal, which may be the output.
    void Process(const float* reference, const MultichannelBufferView<const float>& signal,
                 const MultichannelBufferView<float>& out);

    // How loud the signal's source is set from now on: a power in any unit, 0 when it is off. When that
    // rises, the gain falls at once, and not only after the louder signal has been measured.
    void SetSourcePower(float power);

    void Reset();

private:
    struct Smoother {
        void Follow(float input);

        float coefficient;
        std::optional<float> value = std::nullopt; // starts with the first input
    };

    struct Source {
        bool isOn = false;
        float power = 0;              // as set when it was on
        float recentPower = 0;        // falls more slowly
        float signalPower = 0;        // as measured if it had always been set so
        std::uint32_t fadingRest = 0; // samples in which the signal may still be louder than that
    };

    float Step(float reference, float signal);
    void MeasureSource(float power);
    void ExpectPower(float power);
    float GetRatio(float referenceLevel) const;
    float Limit(float wished) const;

    const float attackFloor;
    const float release;
    const float threshold;
    const float minSignal;
    const std::optional<float> minRatio;
    const std::optional<float> maxRatio;

    const std::optional<float> firstPower;
    Smoother referencePower;
    Smoother attack;
    Smoother gain;
    float signalPower = 0;
    float ratio = 1;

    Source source;
    const std::uint32_t fadeLength;
    const std::uint32_t attentionLength;
    const std::uint32_t fallLength;
    const float fall;
    std::uint32_t attentionRest = 0; // samples in which the reference still counts as above the threshold
    std::uint32_t fallRest = 0;      // samples in which the gain falls fast
};

} // namespace DSP
