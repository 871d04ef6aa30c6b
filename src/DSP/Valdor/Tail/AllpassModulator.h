// The slow triangle that moves the allpass coefficients of a tail; each of its legs lasts a random time.
#pragma once

#include "DSP/Valdor/Block.h"
#include "DSP/Valdor/ModernGenerator.h"

namespace DSP::Valdor {

class AllpassModulator {
public:
    explicit AllpassModulator(float sampleRate) : rate(sampleRate), generator(42) {}

    // Between -1 and 1.
    float GetValue() const { return value; }

    ModernGenerator& GetGenerator() { return generator; }

    // Call once a block.
    void Step() {
        if (--stepsLeft != 0) {
            value += increment;
            return;
        }
        value = target;
        target = -target;
        const float seconds = 1.15f + 0.15f * generator.Uniform(-1, 1);
        stepsLeft = std::uint32_t(rate / blockSize * seconds + 0.5f);
        increment = (target - value) / float(stepsLeft);
    }

    void Reset() {
        stepsLeft = 1;
        value = target = 1;
        generator.Reseed();
    }

private:
    float rate;
    std::uint32_t stepsLeft = 1;
    float value = 1;
    float target = 1;
    float increment = 0;
    ModernGenerator generator;
};

} // namespace DSP::Valdor
