/*
 * Checks that scales turn positions from 0 to 1 into values of a range and back, and what they
 * answer for input outside their pieces.
 */
#include "Kelvane/FloatScale.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Kelvane {

namespace {

TEST(FloatScaleTest, MapsPositionsToValuesAndBack) {
    const auto octaves = FloatScale::EqualOctaveScale();
    // The piece starts at position 0.25 and value 0.25; below it the empty scale is linear.
    // Position 0.625 is halfway through the piece, so equal octaves give the root of 0.25 * 1,
    // which is 0.5.
    const auto pieces = FloatScale::PiecewiseScale({}, {{{0.25f, 0.25f}, octaves}});

    const struct {
        FloatScale scale;
        value_range<float> range;
        float position, value;
    } cases[] = {
        {{}, {10, 20}, 0.25f, 12.5f},
        {octaves, {20, 20000}, 0.5f, 632.4555f},
        {octaves, {-60, 0}, 1, 0},
        {FloatScale::PowerScale(2), {0, 1}, 0.5f, 0.25f},
        {FloatScale::LogScale(10), {0, 1}, 0.1f, 0.76978f},
        {FloatScale::ExpScale(10), {0, 1}, 0.5f, 0.0066929f},
        {pieces, {0, 1}, 0.125f, 0.125f},
        {pieces, {0, 1}, 0.625f, 0.5f},
    };

    for (const auto& [scale, range, position, value] : cases) {
        // The tolerance grows with the value: 1e-4 at 0, about 0.06 at 632.
        EXPECT_NEAR(scale.ToNominal(position, range), value, 1e-4 * (1 + std::abs(value))) << scale.GetText();
        EXPECT_NEAR(scale.ToLogical(value, range), position, 1e-4) << scale.GetText();
    }
    // Both ends stay finite over decibels.
    EXPECT_NEAR(octaves.ToLogical(-60, {-60, 0}), 0, 1e-4);
}

TEST(FloatScaleTest, WhatIsInNoPieceIsTheMinimum) {
    const auto scale = FloatScale::PiecewiseScale({}, {{{0.5f, 0.2f}, {}}});
    EXPECT_EQ(scale.ToNominal(1.5f, {10, 20}), 10);
    // NaN compares false with any bound, so no piece claims it.
    EXPECT_EQ(scale.ToNominal(NAN, {10, 20}), 10);
    EXPECT_EQ(scale.ToLogical(30, {10, 20}), 0);
    EXPECT_EQ(FloatScale::PiecewiseScale(FloatScale::PowerScale(2), {}).GetText(), "power_2.000000");
}

} // namespace

} // namespace Kelvane
