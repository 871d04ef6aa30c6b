// The momentary amplitude of a signal, without the ripple of a rectifier.
#pragma once

#include <array>
#include <cstdint>

namespace DSP {

// Two chains of all-pass sections turn the signal into two that are 90 degrees apart from 50 Hz to 15 kHz at
// 48 kHz; the amplitude is the length of that pair. One channel. [one thread at a time]
class Enveloper {
public:
    // Samples whose square no float holds count as silence: the chains would never recover.
    void Process(std::uint32_t frames, const float* input, float* envelope);

    void Reset() { *this = {}; }

private:
    struct Section {
        std::array<float, 2> y1{}, y2{}, x1{}, x2{}; // of both chains
    };

    std::array<Section, 4> sections{};
    float previous = 0; // the first chain runs one sample behind
};

} // namespace DSP
