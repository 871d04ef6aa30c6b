// Where the taps of the spread envelopes lie, how loud they are in each shape, and how much they are damped.
#pragma once

#include <array>

namespace DSP::Valdor {

struct SpreadPattern {
    static constexpr unsigned maxTaps = 13;
    static constexpr unsigned shapeCount = 101;

    using Taps = std::array<float, maxTaps>;

    unsigned tapCount;
    std::array<Taps, 2> positions; // left and right, as fractions of the time range
    Taps damping;                  // 0: open, 1: down to the damping frequency
    // Gains of unit energy. Shape 0 falls steeply, 50 is nearly flat, 100 rises to the last tap.
    std::array<Taps, shapeCount> shapes;
};

const SpreadPattern& GetEarlyPattern();
const SpreadPattern& GetTailPattern();

} // namespace DSP::Valdor
