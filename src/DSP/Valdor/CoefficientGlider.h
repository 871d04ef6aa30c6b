// A coefficient that moves to its target on a straight line over a whole number of steps.
#pragma once

#include "DSP/Valdor/Block.h"

#include <cstdint>

namespace DSP::Valdor {

// How often the owner steps a glider.
enum class Pace { EverySample, EveryBlock };

class CoefficientGlider {
public:
    explicit CoefficientGlider(float sampleRate, float start = 0)
        : rate(sampleRate), value(start), target(start) {}

    float GetValue() const { return value; }

    float GetTarget() const { return target; }

    std::uint32_t GetStepsLeft() const { return stepsLeft; }

    bool IsResting() const { return stepsLeft == 0; }

    void Step() {
        if (stepsLeft != 0)
            value = --stepsLeft == 0 ? target : value + increment;
    }

    void Jump(float newValue) {
        value = target = newValue;
        stepsLeft = 0;
    }

    void Finish() {
        if (stepsLeft != 0)
            Jump(target);
    }

    void GlideTo(float newTarget, std::uint32_t steps) {
        target = newTarget;
        stepsLeft = steps == 0 ? 1 : steps;
        increment = (newTarget - value) / float(stepsLeft);
    }

    // Glides over the given time, or jumps where there is nothing to glide.
    void Set(bool immediate, float newTarget, float seconds, Pace pace) {
        if (immediate || seconds == 0 || newTarget == value)
            Jump(newTarget);
        else
            GlideTo(newTarget, Steps(seconds, pace));
    }

private:
    std::uint32_t Steps(float seconds, Pace pace) const {
        const float perStep = pace == Pace::EverySample ? 1.f : 1.f / blockSize;
        return std::uint32_t(seconds * rate * perStep + 0.5f);
    }

    float rate; // Hz
    std::uint32_t stepsLeft = 0;
    float value;
    float target;
    float increment = 0;
};

} // namespace DSP::Valdor
