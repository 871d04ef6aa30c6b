// The low-pass filter s = c·x + (1 − c)·s, of which the network has many.
#pragma once

#include <cmath>
#include <numbers>

namespace DSP::Valdor {

// From half the sample rate on the filter is open.
inline float OnePoleCoefficient(float frequency, float sampleRate) {
    if (!(0.5f * sampleRate > frequency))
        return 1;
    return float(1 - std::exp(-2 * std::numbers::pi * double(frequency) / double(sampleRate)));
}

class OnePole {
public:
    explicit OnePole(float c = 1) { SetCoefficient(c); }

    void SetCoefficient(float c) {
        if (c == coefficient)
            return;
        coefficient = c;
        float power = 1;
        for (float& value : powers)
            value = power *= 1 - c;
    }

    float GetCoefficient() const { return coefficient; }

    // What is left of the state after one sample, after two, and so on: kernels work on many at a time.
    const float* GetPowers() const { return powers; }

    float state = 0;

private:
    float coefficient = 0;
    alignas(64) float powers[16] = {};
};

} // namespace DSP::Valdor
