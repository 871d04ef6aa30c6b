// A gain that glides to its target, and also sets off gently: where a glide has to be short, a single
// SmoothedGain would click.
#pragma once

#include "DSP/Primitives/Filter/SmoothingCoefficient.h"
#include "DSP/Primitives/SmoothedGain.h"

#include <algorithm>
#include <array>

namespace DSP {

class SoftGain {
public:
    // 99 % of the way takes length samples.
    explicit SoftGain(float length) {
        for (auto& stage : stages)
            stage.coefficient = ToSmoothingCoefficient(length / 10);
    }

    void SetTarget(float newTarget) { target = newTarget; }

    bool IsResting() const {
        return std::ranges::all_of(stages, [this](const auto& stage) { return stage.current == target; });
    }

    // The gain of the next sample.
    float Advance() {
        float gain = target;
        for (auto& stage : stages) {
            stage.target = gain;
            gain = stage.Advance();
        }
        return gain;
    }

    // Jumps to the target.
    void Reset() {
        for (auto& stage : stages) {
            stage.target = target;
            stage.Reset();
        }
    }

private:
    float target = 1;
    std::array<SmoothedGain, 4> stages; // each follows the one before
};

} // namespace DSP
