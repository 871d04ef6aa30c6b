/*
 * Checks the conversion between slider positions and values for the scale types, without any
 * window. A table fixes known points, a second test goes from position to value and back, and the
 * third feeds in ranges that offer nothing to divide by. The functions keep no state between calls
 * here: type, position range, value range and ratio percentage are passed in on the call.
 */
#include "Canvas/UI/Widgets/Sliders/SliderScale.h"

#include <gtest/gtest.h>

#include <cmath>

namespace UI {
namespace {

using enum SliderScaleType;

// Reads the table in both directions. The middle of a logarithmic 20 to 20000 is the root of 20 *
// 20000, or 632.46. A range from 0 has no logarithm at its start, yet must begin at exactly 0. On
// the ratio scales 1 lies at ratioPercent, and the lower side holds reciprocals: 2.5 at position
// 75 answers to 0.4 at 25. The root scales run evenly over the signed root, so -16 to 16 is -4 to
// 4, and position 75 means 2 squared. For the mirrored -100 to 10, two decades against one put
// zero at two thirds, rounded to 67.
TEST(SliderScale, RunsAlongItsCurves) {
    struct {
        SliderScaleType type;
        unsigned last;
        value_range<float> values;
        unsigned position;
        float value;
        float ratioPercent = 50;
    } const cases[] = {
        {Linear, 100, {0, 1}, 50, 0.5f},
        {Log, 1000, {20, 20000}, 500, 632.46f},
        {Log, 1000, {0, 100}, 0, 0},
        {Log, 1000, {0, 100}, 500, 23.17f},
        {Log, 1000, {0, 100}, 1000, 100},
        {RatioLinear, 100, {0.25f, 4}, 75, 2.5f},
        {RatioLinear, 100, {0.25f, 4}, 25, 0.4f},
        {RatioLinear, 100, {0.25f, 4}, 0, 0.25f},
        {RatioLinear, 100, {0.25f, 4}, 20, 1, 20},
        {RatioLog, 100, {0.25f, 4}, 75, 2},
        {RatioLog, 100, {0.25f, 4}, 25, 0.5f},
        {SquareRoot, 100, {-16, 16}, 75, 4},
        {SquareRoot, 100, {-16, 16}, 25, -4},
        {CubeRoot, 100, {-8, 8}, 75, 1},
        {QuarticRoot, 100, {-16, 16}, 0, -16},
        {QuarticRoot, 100, {-16, 16}, 25, -1},
        {MirroredLog, 100, {-100, 10}, 67, 0},
        {MirroredLog, 100, {-100, 10}, 0, -100},
        {MirroredLog, 100, {-100, 10}, 100, 10},
        {MirroredLog, 100, {-100, 100}, 75, 23.17f},
        {MirroredLog, 100, {-100, 100}, 25, -23.17f},
        {MirroredLog, 100, {-0.5f, 0.5f}, 50, 0}, // the ends have no decades of their own
        {MirroredLog, 100, {-0.5f, 20}, 50, 0},
    };

    for (const auto& [type, last, values, position, value, ratioPercent] : cases) {
        SCOPED_TRACE(SliderScaleTypeNames[static_cast<std::size_t>(type)]);
        // The tolerance is a thousandth of the value, so an expected 0 has to be met exactly.
        EXPECT_NEAR(SliderScale::PositionToValue(type, position, {0, last}, values, ratioPercent), value,
                    std::abs(value) / 1000);
        EXPECT_EQ(SliderScale::ValueToPosition(type, {0, last}, values, value, ratioPercent), position);
    }
}

TEST(SliderScale, ComesBackToEachPosition) {
    for (std::size_t type = 0; type < SliderScaleTypeNames.size(); ++type)
        for (const auto& values : {value_range<float>{0.1f, 12}, {-3, 40}, {-60, 0}}) {
            const auto scale = static_cast<SliderScaleType>(type);
            // Ratio scales need a minimum above zero, and the mirrored logarithm needs a range
            // that reaches down to zero. Plain Log is not skipped, so it has to work for -3 to 40
            // as well.
            if ((IsRatio(scale) && values.minimum <= 0) || (scale == MirroredLog && values.minimum > 0))
                continue;
            for (unsigned position = 0; position <= 200; ++position) {
                const float value = SliderScale::PositionToValue(scale, position, {0, 200}, values);
                EXPECT_EQ(SliderScale::ValueToPosition(scale, {0, 200}, values, value), position)
                    << SliderScaleTypeNames[type];
            }
        }
}

TEST(SliderScale, BearsRangesWithoutLength) {
    for (std::size_t type = 0; type < SliderScaleTypeNames.size(); ++type)
        for (const auto& values : {value_range<float>{1, 1}, {0, 0}, {1, 10}, {-INFINITY, INFINITY}})
            for (const unsigned last : {0u, 100u}) {
                const auto scale = static_cast<SliderScaleType>(type);
                // The result is dropped, since the call just has to return. Position 50 even lies
                // beyond the end when last is 0.
                SliderScale::PositionToValue(scale, 50, {0, last}, values);
                // Whatever the arithmetic gives, the position must stay within its range.
                EXPECT_LE(SliderScale::ValueToPosition(scale, {0, last}, values, 5), last);
            }
    // Zero has no reciprocal; it ends up at the lowest position.
    EXPECT_EQ(SliderScale::ValueToPosition(RatioLinear, {0, 100}, {0.25f, 4}, 0), 0u);
    EXPECT_EQ(SliderScale::PositionToValue(MirroredLog, 50, {0, 100}, {1, 10}), 0);
}

} // namespace
} // namespace UI
