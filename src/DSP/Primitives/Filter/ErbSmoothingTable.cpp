#include "DSP/Primitives/Filter/ErbSmoothingTable.h"

#include <cmath>

namespace DSP {

ErbSmoothingTable MakeErbSmoothingTable(std::uint32_t size, float rate, float widthScale) {
    ErbSmoothingTable table{rate, size, size / 2 + 1, rate / static_cast<float>(size), {}};
    table.coefficients.assign(table.binCount, 1.0f);
    for (std::uint32_t i = 0; i < table.binCount; ++i) {
        const float centre = static_cast<float>(i) * table.binWidth;
        const float bandwidth = (centre * 0.00437f + 1.0f) * 24.7f * widthScale;
        if (bandwidth > 0) {
            const float bins = bandwidth * (1.0f / table.binWidth);
            table.coefficients[i] = static_cast<float>(1 - std::exp(-1 / double(bins)));
        }
    }
    return table;
}

} // namespace DSP
