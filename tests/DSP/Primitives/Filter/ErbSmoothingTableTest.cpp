/*
 * Checks the smoothing coefficients at both ends of the spectrum against the ERB formula.
 */
#include "DSP/Primitives/Filter/ErbSmoothingTable.h"

#include <gmock/gmock.h>

#include <cmath>

namespace {

TEST(ErbSmoothingTable, WidensWithFrequency) {
    const auto table = DSP::MakeErbSmoothingTable(1024, 48000, 0.15f);
    ASSERT_EQ(table.coefficients.size(), 513u);
    EXPECT_NEAR(table.coefficients[0], 1 - std::exp(-46.875 / (24.7 * 0.15)), 1e-6);
    // Bins are 48000 / 1024 = 46.875 Hz apart. The width here is about 392 Hz, which gives 0.11;
    // at bin 0 it is 3.7 Hz, which gives nearly 1.
    EXPECT_NEAR(table.coefficients[512], 1 - std::exp(-46.875 / (24.7 * 0.15 * (24000 * 0.00437 + 1))), 1e-6);
    EXPECT_THAT(DSP::MakeErbSmoothingTable(8, 48000, 0).coefficients, testing::Each(1.0f));
}

} // namespace
