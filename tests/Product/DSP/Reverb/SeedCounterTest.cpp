/*
 * Checks that the next seed is the larger of the first value and one past the saved one: 1000
 * saved gives 1001, but 0xFFFFFFFF wraps to 0, so 500 stays.
 */
#include "Product/DSP/Reverb/SeedCounter.h"

#include <gtest/gtest.h>

namespace OrvelReverb {
namespace {

TEST(SeedCounterTest, NeverGivesASeedTwiceNorZero) {
    struct {
        std::uint32_t first, saved, next;
    } const cases[] = {{500, 1000, 1001}, {2000, 1000, 2000}, {7, 7, 8}, {500, 0xFFFFFFFF, 500}, {0, 0, 1}};

    for (const auto& [first, saved, next] : cases) {
        SeedCounter counter(first);
        counter.KeepAbove(saved);
        EXPECT_EQ(counter.Take(), next) << first << ", " << saved;
        EXPECT_EQ(counter.Take(), next + 1) << first << ", " << saved;
    }
}

} // namespace
} // namespace OrvelReverb
