/*
 * Checks a running maximum and a collision counter that holds its highest recent count. Values go
 * in one at a time, and the result of each push is collected and compared with a whole expected
 * series.
 */
#include "DSP/Meter/CollisionCounter.h"

#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

namespace {

TEST(RunningMax, ForgetsWhatHasLeftTheWindow) {
    // The window starts out as if filled with zeros, so -1 as the first value in a window of 2
    // gives 0.
    const struct {
        std::size_t window;
        std::vector<int> values, maxima;
    } cases[] = {
        {3, {5, 1, 2, 0, 0, 0}, {5, 5, 5, 2, 2, 0}},
        {4, {1, 2, 3, 4, 0, 0, 0, 0}, {1, 2, 3, 4, 4, 4, 4, 0}},
        {1, {3, 1}, {3, 1}},
        {2, {-1, -2, -1}, {0, -1, -1}},
    };

    for (const auto& test : cases) {
        RunningMax<int> maximum(test.window);
        std::vector<int> maxima;
        for (const int value : test.values)
            maxima.push_back(maximum.Push(value));
        EXPECT_EQ(maxima, test.maxima) << test.window;
    }
}

TEST(CollisionCounter, HoldsTheHighestCountOfItsWindow) {
    // With a window of 3 the plain counts are 1, 2, 2, 1, 0, 1, 1, and the highest of the last
    // three gives the row. A window of 0 sees just the newest push, and nullopt forgets nothing.
    const struct {
        std::optional<std::uint16_t> window;
        std::vector<std::uint32_t> counts;
    } cases[] = {
        {3, {1, 2, 2, 2, 2, 1, 1}},
        {0, {1, 1, 0, 0, 0, 1, 0}},
        {std::nullopt, {1, 2, 2, 2, 2, 3, 3}},
    };

    DSP::Meter::CollisionCounter counter(3);
    for (const auto& test : cases) {
        std::vector<std::uint32_t> counts;
        // Room for the seven pushes, so that the vector itself doesn't allocate under the guard.
        counts.reserve(7);
        TestSupport::RealtimeGuard guard;
        counter.SetWindow(test.window);
        for (const bool happens : {true, true, false, false, false, true, false})
            counts.push_back(counter.Push(happens));
        counter.Clear();
        EXPECT_STREQ(guard.Violation(), nullptr);
        EXPECT_EQ(counts, test.counts);
        EXPECT_EQ(counter.Push(false), 0u);
    }
}

} // namespace
