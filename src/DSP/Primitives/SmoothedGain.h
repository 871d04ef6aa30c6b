// A gain that glides to its target, sample by sample.
#pragma once

namespace DSP {

struct SmoothedGain {
    float target = 1;
    float current = 1;
    float coefficient = 1; // the part of the way that one sample takes
    bool changed = true;

    bool IsResting() const { return current == target; }

    // The gain of the next sample.
    float Advance() {
        const float next = current + (target - current) * coefficient;
        // In single precision the gain may get stuck before the target.
        current = next == current ? target : next;
        return current;
    }

    void Reset() {
        current = target;
        changed = true;
    }
};

} // namespace DSP
