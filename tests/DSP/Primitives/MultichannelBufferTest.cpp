/*
 * Checks that a multichannel buffer keeps its samples when it grows, that a view holds a limited
 * number of channels, and that copying needs equal shapes.
 */
#include "DSP/Primitives/MultichannelBuffer.h"

#include <gtest/gtest.h>

namespace {

TEST(MultichannelBuffer, KeepsItsFramesWhenItGrows) {
    DSP::MultichannelBuffer<float> buffer(2, 3);
    for (unsigned c = 0; c < 2; ++c)
        for (unsigned i = 0; i < 3; ++i)
            buffer.GetChannel(c)[i] = float(10 * c + i);
    buffer.Reserve(100);
    // Reserving leaves the frame count at 3, so dropping one frame leaves two, and the first
    // sample of channel 1 is then 10 * 1 + 1 = 11.
    const auto view = buffer.GetView().Drop(1);
    EXPECT_EQ(view.GetFrames(), 2u);
    EXPECT_EQ(view[1][0], 11);
    EXPECT_EQ(view.Drop(5).GetFrames(), 0u);
    EXPECT_EQ(view.Keep(1)[0].size(), 1u);
}

TEST(MultichannelBuffer, RefusesMoreThan24Channels) {
    DSP::MultichannelBuffer<float> buffer(25, 1);
    // Building a buffer of 25 channels succeeds; asking for its view is what throws.
    EXPECT_THROW(buffer.GetView(), std::bad_alloc);
    EXPECT_EQ(DSP::MultichannelBuffer<float>(24, 1).GetView().GetChannelCount(), 24u);
}

TEST(MultichannelBuffer, CopiesOnlyBetweenEqualShapes) {
    DSP::MultichannelBuffer<float> a(1, 4), b(1, 4), c(1, 5);
    b.GetView().Fill(1);
    a.GetView().CopyFrom(c.GetView());
    // The mismatched copy does nothing and throws nothing, so the initial zero is still there.
    EXPECT_EQ(a.GetChannel(0)[3], 0);
    a.GetView().CopyFrom(b.GetView());
    EXPECT_EQ(a.GetChannel(0)[3], 1);

    c = a;
    c.GetView().Fill(2);
    EXPECT_EQ(a.GetChannel(0)[3], 1) << "a copy has samples of its own";
}

} // namespace
