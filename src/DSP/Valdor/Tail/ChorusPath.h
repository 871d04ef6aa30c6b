// How the shared delay of equal chorusers moves: by at most one sample per block.
#pragma once

#include <algorithm>
#include <cstdint>

namespace DSP::Valdor {

// All chorusers of the same length and direction move alike, so they share one path.
class ChorusPath {
public:
    // Within one block the delay moves evenly from start to start + change. In samples.
    struct Leg {
        float start;
        float change;
    };

    Leg Advance(float excursion, std::int32_t length) {
        const float target = excursion * float(length - 1) + 1;
        const Leg leg{delay, std::clamp(target - delay, -1.f, 1.f)};
        delay += leg.change;
        return leg;
    }

    void Reset() { delay = 1; }

private:
    float delay = 1;
};

} // namespace DSP::Valdor
