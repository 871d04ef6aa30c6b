/*
 * Checks two ways of lining up streams whose blocks arrive at different times. The first manager
 * merges blocks into a list of intervals, laid end to end as a timeline on which Sync returns
 * positions and from whose front Consume cuts. The second keeps frames of values and hands them
 * out once its registered streams have frames close enough in position. An aligned set stays until
 * it is consumed, so a caller pushes, aligns, reads and then consumes.
 */
#include "DSP/Element/StreamSync/DSPSyncManager.h"
#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

using StreamSync::Interval;
using Intervals = std::vector<Interval>;

namespace {

TEST(StreamSyncManager, PlacesBlocksAlsoWhenTheTransportJumps) {
    StreamSync::StreamSyncManager manager(30);
    const auto a = manager.AddStream();
    const auto b = manager.AddStream();

    // Intervals include both ends, so {1000, 1511} is 512 long. After the jump the same numbers
    // occur twice: the second {1000, 1511} of b lands at 1024 and not at 0, because b has already
    // passed through the first interval.
    const struct {
        std::uint32_t stream;
        Interval block;
        Intervals intervals;
        std::int64_t position;
    } calls[] = {
        {a, {1000, 1511}, {{1000, 1511}}, 0},
        {b, {1000, 1511}, {{1000, 1511}}, 0},
        {a, {1512, 2023}, {{1000, 2023}}, 512},
        {a, {1000, 1511}, {{1000, 2023}, {1000, 1511}}, 1024}, // jumped back
        {b, {1512, 2023}, {{1000, 2023}, {1000, 1511}}, 512},
        {b, {1000, 1511}, {{1000, 2023}, {1000, 1511}}, 1024},
        {b, {1500, 1600}, {{1000, 2023}, {1000, 1511}, {1500, 1600}}, 1536},
    };

    for (const auto& call : calls) {
        EXPECT_EQ(manager.Sync(call.stream, call.block), call.position);
        EXPECT_EQ(manager.GetIntervals(), call.intervals);
    }
    // The three intervals are 1024, 512 and 101 long.
    EXPECT_EQ(manager.GetLength(), 1637);
    EXPECT_FALSE(manager.Sync(7, {0, 1}));

    // Takes the whole first interval and 76 of the second, which then starts at 1076.
    manager.Consume(1100);
    EXPECT_EQ(manager.GetIntervals(), (Intervals{{1076, 1511}, {1500, 1600}}));
    EXPECT_EQ(manager.GetStream(a)->block, (Interval{1076, 1511}));
    manager.Consume(5000);
    EXPECT_EQ(manager.GetLength(), 0);
    EXPECT_FALSE(manager.GetStream(a)->valid || manager.GetStream(b)->valid);
}

TEST(StreamSyncManager, CutsABlockToAnEarlierInterval) {
    StreamSync::StreamSyncManager manager(30);
    const auto a = manager.AddStream();
    const auto b = manager.AddStream();
    manager.Sync(a, {0, 99});
    manager.Sync(a, {500, 599});
    // The block starts 50 into the first interval. Another interval follows that one, so it
    // doesn't grow, and the block loses 100 to 149.
    EXPECT_EQ(manager.Sync(b, {50, 149}), 50);
    EXPECT_EQ(manager.GetStream(b)->block, (Interval{50, 99}));
    manager.Sync(b, {550, 649});
    EXPECT_EQ(manager.GetIntervals().back(), (Interval{500, 649})) << "the final one grows";
}

struct DSPSyncManager : testing::Test {
    // Room for ten frames, four values in a frame, two streams.
    DSP::DSPSyncManager manager{10, 4, 2};

    // Gives -1 where no aligned frame is there.
    float GetFirst(std::uint32_t id) {
        const auto frame = manager.GetAlignedFrame(id);
        return frame.empty() ? -1 : frame[0];
    }

    void Push(std::uint32_t id, std::int64_t start, float value) {
        const float values[] = {value, value, value, value};
        manager.Sync(id, start, 512, values);
    }
};

TEST_F(DSPSyncManager, AlignsFramesOfTheSamePosition) {
    EXPECT_TRUE(manager.RegisterStream(0));
    EXPECT_TRUE(manager.RegisterStream(1));
    EXPECT_FALSE(manager.RegisterStream(1));
    EXPECT_FALSE(manager.RegisterStream(2));

    Push(0, 0, 10);
    EXPECT_EQ(GetFirst(0), -1) << "the other stream has nothing yet";
    Push(1, 2, 20);
    EXPECT_EQ(GetFirst(1), -1) << "half a frame away";
    // A distance of 1 is still accepted, one of 2 isn't.
    Push(1, 1, 21);
    EXPECT_EQ(GetFirst(0), 10);
    EXPECT_EQ(GetFirst(1), 21);
    EXPECT_THROW(manager.GetAlignedFrame(5), std::out_of_range);

    Push(0, 512, 11);
    EXPECT_EQ(GetFirst(0), 10) << "until it is consumed";
    manager.Consume(512);
    Push(1, 512, 22);
    EXPECT_EQ(GetFirst(0), 11);
    EXPECT_EQ(GetFirst(1), 22);
}

TEST_F(DSPSyncManager, TakesTheNewestOfTheNearestFrames) {
    manager.RegisterStream(0);
    manager.RegisterStream(1);
    for (const float value : {1.f, 2.f, 3.f}) { // while the transport stands
        Push(0, 0, value);
        Push(1, 0, -value);
    }
    // The newest frame of stream 0 is one away from stream 1, so an exact match at 0 wins over it,
    // and among the three of those the last one.
    Push(0, 1, 4);
    EXPECT_EQ(GetFirst(0), 3);
    EXPECT_EQ(GetFirst(1), -3);
}

TEST_F(DSPSyncManager, TakesNoHarmFromOddSizes) {
    manager.RegisterStream(0);
    const std::vector<float> many(100, 5), few(1, 7);
    manager.Sync(0, 0, 0, many);
    manager.Sync(0, 0, -5, many);
    for (const auto odd :
         {std::numeric_limits<std::int64_t>::min(), std::numeric_limits<std::int64_t>::max()}) {
        manager.Sync(0, odd, 2, many);
        manager.Sync(0, 0, odd, many);
    }
    EXPECT_TRUE(manager.GetAlignedFrame(0).empty());
    manager.Sync(0, 0, 1, many);
    EXPECT_EQ(manager.GetAlignedFrame(0).size(), 4u);
    manager.Consume(1);
    // Earlier frames were fives. Overwriting all ten shows that a short input is filled up with
    // zeros and not with what was there before.
    for (int i = 0; i < 10; ++i) // all places of the ring
        manager.Sync(0, 10, 1, few);
    EXPECT_EQ(manager.GetAlignedFrame(0)[0], 7);
    EXPECT_EQ(manager.GetAlignedFrame(0)[1], 0);
}

// Each hop of a host block comes with the position of the whole block.
TEST_F(DSPSyncManager, RunsForAMinuteWithoutAllocating) {
    manager.RegisterStream(0);
    manager.RegisterStream(1);
    unsigned pairs = 0;
    const char* violation = nullptr;
    {
        const TestSupport::RealtimeGuard guard;
        // That makes 2812 blocks, with the position back at 0 after each 500.
        for (std::int64_t block = 0; block < 60 * 48000 / 1024; ++block) {
            const std::int64_t position = block % 500 * 1024; // a loop
            Push(1, position, float(block));
            for (int hop = 0; hop < 2; ++hop) {
                Push(0, position, float(block));
                if (manager.TryAlign()) {
                    pairs += GetFirst(0) == GetFirst(1);
                    manager.Consume(512);
                }
            }
        }
        // Read while the guard still exists but checked after its scope, so that the checks
        // themselves don't run under it.
        violation = guard.Violation();
    }
    EXPECT_EQ(violation, nullptr);
    EXPECT_GT(pairs, 2000u);
}

} // namespace
