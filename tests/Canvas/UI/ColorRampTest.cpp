#include "Canvas/UI/ColorRamp.h"

#include <gtest/gtest.h>

namespace UI {

namespace {

using Colours = std::vector<std::uint32_t>;

TEST(ColorRampTest, RunsInEvenSteps) {
    EXPECT_EQ(MakeColorRamp(3, 0x80FF0000, 0xFF0000FF), (Colours{0xFFFF0000, 0xFF800080, 0xFF0000FF}));
    EXPECT_EQ(MakeColorRamp(2, 0x80010203, 0xFF010203), (Colours{0xFF010203, 0xFF010203}));
}

TEST(ColorRampTest, KeepsASingleColourAsItIs) {
    EXPECT_EQ(MakeColorRamp(0, 1, 2), Colours{});
    EXPECT_EQ(MakeColorRamp(1, 0x80FF0000, 2), Colours{0x80FF0000});
    EXPECT_EQ(MakeColorRamp(2, 0x80FF0000, 0x80FF0000), (Colours{0x80FF0000, 0x80FF0000}));
}

} // namespace

} // namespace UI
