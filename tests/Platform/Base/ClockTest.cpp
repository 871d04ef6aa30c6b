/*
 * Checks that Clock stands still while a Clock::Manual lives, moves by exactly what Advance() is
 * given, and returns to ordinary time afterwards.
 */
#include "Platform/Base/Clock.h"

#include <gtest/gtest.h>

namespace {

using Platform::Clock;

TEST(ClockTest, StandsStillWhileMovedByHand) {
    const std::int64_t before = Clock::GetMilliseconds();
    {
        Clock::Manual clock;
        const std::int64_t start = Clock::GetMilliseconds();
        EXPECT_GE(start, before);
        clock.Advance(3'600'000);
        EXPECT_EQ(Clock::GetMilliseconds(), start + 3'600'000);
    }
    EXPECT_LT(Clock::GetMilliseconds(), before + 3'600'000);
}

} // namespace
