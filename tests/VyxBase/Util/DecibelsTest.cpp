// The fast decibel conversion against the exact one.
#include "VyxBase/Util/Decibels.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <vector>

namespace {

// Steps of 0.07 percent from 1e-20 to 1e20 give roughly 130,000 levels. The error may reach 2e-5
// between 1e-6 and 4, and 1e-4 elsewhere.
TEST(Decibels, StaysCloseToTheExactValue) {
    std::vector<float> levels;
    for (double level = 1e-20; level < 1e20; level *= 1.0007)
        levels.push_back(static_cast<float>(level));
    std::vector<float> decibels(levels.size());
    Util::VectorToDecibels(static_cast<unsigned>(levels.size()), levels.data(), decibels.data());
    // Skips the first level, which lies right at the floor of -400.
    for (std::size_t i = 1; i < levels.size(); ++i)
        ASSERT_NEAR(decibels[i], 20 * std::log10(static_cast<double>(levels[i])),
                    levels[i] >= 1e-6f && levels[i] <= 4 ? 2e-5 : 1e-4)
            << levels[i];
}

TEST(Decibels, HasAFloorAndTouchesOnlyItsValues) {
    float values[] = {1, 0, -1, 1e-21f, std::numeric_limits<float>::quiet_NaN(), 10, 7};
    // Source and target are the same array, and the count of 6 must leave the seventh value alone.
    // Zero, negative, tiny and NaN input all give -400, which is 20 * log10(1e-20).
    Util::VectorToDecibels(6, values, values);
    EXPECT_EQ(values[0], 0);
    for (int i = 1; i < 5; ++i)
        EXPECT_EQ(values[i], -400);
    EXPECT_NEAR(values[5], 20, 1e-5);
    EXPECT_EQ(values[6], 7);
    Util::VectorToDecibels(0, nullptr, nullptr);
}

} // namespace
