/*
 * Tabulates one coefficient per bin from 0 Hz up to half the rate.
 */
#include "DSP/Primitives/Filter/ErbSmoothingTable.h"

#include "DSP/Primitives/Filter/SmoothingCoefficient.h"

namespace DSP {

ErbSmoothingTable MakeErbSmoothingTable(std::uint32_t size, float rate, float widthScale) {
    ErbSmoothingTable table{rate, size, size / 2 + 1, rate / static_cast<float>(size), {}};
    table.coefficients.resize(table.binCount);
    for (std::uint32_t i = 0; i < table.binCount; ++i) {
        const float centre = static_cast<float>(i) * table.binWidth;
        // With size 1024, rate 48000 and scale 1, bin 64 lies at 3000 Hz, where the bandwidth is
        // about 348.5 Hz or 7.4 bins.
        const float bandwidth = (centre * 0.00437f + 1.0f) * 24.7f * widthScale;
        table.coefficients[i] = ToSmoothingCoefficient(bandwidth * (1.0f / table.binWidth));
    }
    return table;
}

} // namespace DSP
