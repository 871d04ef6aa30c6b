#include "DSP/Primitives/DataTail.h"

#include <gtest/gtest.h>

namespace {

TEST(DataTail, KeepsOnlyTheHistoryWhenItsLengthChanges) {
    DSP::DataTail tail;
    tail.Setup(2, 8, 4);
    EXPECT_EQ(tail.position, 4u);
    for (int i = 0; i < 12; ++i)
        tail.GetChannel(1)[i] = float(i + 1);
    tail.position = 7;
    tail.Setup(2, 9, 4, false);
    EXPECT_EQ(tail.position, 7u);
    EXPECT_EQ(tail.GetChannel(1)[11], 12);

    tail.SetLength(16);
    EXPECT_EQ(tail.position, 4u);
    EXPECT_EQ(tail.GetLength(), 16u);
    for (int i = 0; i < 20; ++i)
        EXPECT_EQ(tail.GetChannel(1)[i], i < 4 ? i + 1 : 0) << i;
}

TEST(DataTail, HasRoomForOneElementAtLeast) {
    DSP::DataTailT<unsigned> tail(1, 5);
    tail.SetLength(0);
    EXPECT_EQ(tail.GetLength(), 1u);
    EXPECT_EQ(tail.GetChannel(0)[0], 0u);
}

TEST(DataTail, GoesRoundWithACursorForEachChannel) {
    DSP::DataTailCirc ring(2, 3);
    for (int i = 1; i <= 5; ++i)
        ring.Push(1, float(i));
    ring.Push(0, 9);
    EXPECT_EQ(ring.GetPast(1, 0), 5);
    EXPECT_EQ(ring.GetPast(1, 2), 3);
    EXPECT_EQ(ring.GetPast(0, 0), 9);
    EXPECT_EQ(ring.GetPast(0, 1), 0);
}

} // namespace
