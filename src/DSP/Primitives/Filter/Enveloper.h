// Measures the amplitude of a signal at every sample.
#pragma once

#include <cstdint>

namespace DSP {

// Two chains of allpass sections turn the signal into two that are a quarter of a turn apart; the envelope is
// the length of the vector they form. [one thread at a time]
class Enveloper {
public:
    // The envelope may be written over the samples. Bad samples count as silence.
    void Process(std::uint32_t frames, const float* samples, float* envelope);

    void Reset() { *this = Enveloper(); }

private:
    // The sections only look two samples back, so that two samples can pass together: both of the first
    // chain, then both of the second.
    using Lanes = float __attribute__((vector_size(16)));

    struct Section {
        Lanes in = {};
        Lanes out = {};
    };

    template <bool single>
    Lanes Pass(Lanes samples);

    Section sections[4];
    float previous = 0; // the first chain runs a sample late
};

} // namespace DSP
