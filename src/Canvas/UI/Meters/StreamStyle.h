// How one curve of a spectrum view looks.
#pragma once

#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <vector>

namespace UI {

// Colours are 0xAARRGGBB; transparent ones draw nothing.
struct StreamStyle {
    // A deviation is filled to the line of 0 dB instead of the bottom.
    enum class Curve : std::int32_t { Spectrum, Deviation };
    // How differences that share a column are combined.
    enum class Aggregation : std::uint32_t { Largest, Smallest, Mean, First };

    bool drawPeakHold = false;
    bool drawMirrored = false;            // about the middle of the view
    float differenceSmoothingRadius = 10; // pixels
    float differenceDecayPerFrame = 0.24837F;
    std::uint32_t lineColor = 0xFFFFFFFF;
    std::uint32_t peakHoldColor = 0xFFFFFFFF;
    std::uint32_t fillColor = 0;
    std::uint32_t differenceColor = 0;         // the more opaque the greater a difference
    std::uint32_t negativeDifferenceColor = 0; // likewise below 0, but rarely seen after the first picture
    std::uint32_t midLineColor = 0;
    std::vector<std::uint32_t> gradientColors{}; // from the curve downwards
    std::vector<float> gradientPositions{};
    value_range<float> differenceRange{0, 12};
    value_range<float> negativeDifferenceRange{-12, 0};
    Aggregation differenceAggregation = Aggregation::Largest;
    Curve curveKind = Curve::Spectrum;
};

} // namespace UI
