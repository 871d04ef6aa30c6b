// Smoothing coefficients for a spectrum that widen with frequency as the resolution of hearing does.
#pragma once

#include <cstdint>
#include <vector>

namespace DSP {

struct ErbSmoothingTable {
    float rate = 0;
    std::uint32_t size = 0; // of the transform
    std::uint32_t binCount = 0;
    float binWidth = 0; // Hz
    std::vector<float> coefficients;
};

// The time constant of each bin's one-pole smoother is the equivalent rectangular bandwidth there, times the
// width scale, counted in bins.
ErbSmoothingTable MakeErbSmoothingTable(std::uint32_t size, float rate, float widthScale);

} // namespace DSP
