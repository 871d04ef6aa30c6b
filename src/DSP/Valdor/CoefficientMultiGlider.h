// A bank of gliders. Kernels read a copy of their values, which only steps and immediate changes update.
#pragma once

#include "DSP/Valdor/CoefficientGlider.h"

#include <algorithm>
#include <array>
#include <cassert>
#include <vector>

namespace DSP::Valdor {

class CoefficientMultiGlider {
public:
    static constexpr unsigned maxCount = 32;

    CoefficientMultiGlider(unsigned count, float sampleRate, float start = 0)
        : gliders(count, CoefficientGlider(sampleRate, start)) {
        assert(count <= maxCount);
        std::fill_n(values.begin(), count, start);
    }

    unsigned GetCount() const { return unsigned(gliders.size()); }

    float GetValue(unsigned index) const { return values[index]; }

    // Whether the values stay as they are until one is set.
    bool IsResting() {
        if (!resting)
            resting = std::equal(gliders.begin(), gliders.end(), values.begin(),
                                 [](const auto& glider, float value) {
                                     return glider.IsResting() && glider.GetValue() == value;
                                 });
        return resting;
    }

    void StepAll() {
        if (!IsResting())
            for (unsigned i = 0; i < GetCount(); ++i)
                Step(i);
    }

    // One block of one glider: each sample carries the value before its step.
    void FillBlock(unsigned index, float* block) {
        if (IsResting()) {
            Valdor::FillBlock(block, values[index]);
            return;
        }
        for (unsigned i = 0; i < blockSize; ++i) {
            block[i] = values[index];
            Step(index);
        }
    }

    // A change that isn't immediate shows from the next step on.
    void Set(bool immediate, unsigned index, float target, float seconds, Pace pace) {
        resting = false;
        gliders[index].Set(immediate, target, seconds, pace);
        if (immediate)
            values[index] = target;
    }

    void SetAll(bool immediate, const float* targets, float seconds, Pace pace) {
        for (unsigned i = 0; i < GetCount(); ++i)
            Set(immediate, i, targets[i], seconds, pace);
    }

    void FinishAll() {
        resting = false;
        for (auto& glider : gliders)
            glider.Finish();
    }

private:
    void Step(unsigned index) {
        gliders[index].Step();
        values[index] = gliders[index].GetValue();
    }

    bool resting = false; // also false until checked
    std::array<float, maxCount> values{};
    std::vector<CoefficientGlider> gliders;
};

} // namespace DSP::Valdor
