/*
 * Checks that whole points and pixels convert into each other without gaps or overlaps at 4 to 12
 * quarters, and how halves are rounded.
 */
#include "Platform/Window/QuarterScale.h"

#include <gtest/gtest.h>

using Platform::QuarterScale;

TEST(QuarterScaleTest, GivesEachPixelToThePointThatHasIt) {
    for (int quarters = 4; quarters <= 12; ++quarters) {
        const QuarterScale scale(quarters);
        for (int point = -1000; point <= 3000; ++point) {
            const int first = scale.ToPixels(point), end = scale.ToPixels(point + 1);
            ASSERT_LT(first, end) << quarters;
            ASSERT_EQ(scale.ToPoints(first), point) << quarters;
            ASSERT_EQ(scale.ToPoints(end - 1), point) << quarters;
        }
    }
}

TEST(QuarterScaleTest, RoundsHalvesUp) {
    // 606 points at 5 quarters are 757.5 pixels, hence 758.
    const Platform::Size editor = QuarterScale(5).ToPixels(Platform::Size{788, 606});
    EXPECT_EQ(editor, (Platform::Size{985, 758}));
    // -1.5 becomes -1, not -2.
    EXPECT_EQ(QuarterScale(6).ToPixels(-1), -1);
}
