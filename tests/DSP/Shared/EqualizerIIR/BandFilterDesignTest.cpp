/*
 * Compares the digital band filters with their analog models by working out the frequency response
 * of the designed sections, without running audio. One helper designs a band with the default
 * ranges, another turns its cascade of sections into a level in dB, and the tests check that level
 * against tabled values. Further tests look at the coefficients themselves for stability and
 * unity, and at the modifiers that act on a band's gain, quality or frequency before the design.
 */
#include "DSP/Shared/EqualizerIIR/BandFilterDesign.h"

#include "DSP/Primitives/FilterDesign/CascadeResponse.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

using namespace DSP;
using namespace DSP::Shared::EqualizerIIR;

namespace {

// Sections run in series, so their complex responses multiply. The frequency becomes an angle per
// sample: 12 kHz at a rate of 48 kHz is a quarter turn, pi / 2.
double responseInDB(const SectionCoefficients& coefficients, double frequency, double rate) {
    std::complex<double> response = 1;
    for (const auto& section : coefficients.GetSections())
        response *= evaluateSectionResponse(section, 2, {}, 2 * std::numbers::pi * frequency / rate);
    return 20 * std::log10(std::abs(response));
}

const BandRanges ranges;

// The designer is made for this one call, so no state passes from one design to the next.
SectionCoefficients design(BandShape shape, float rate, double frequency, double gain, double quality) {
    IIRDesign designer(rate);
    return DesignBandSections(shape, designer, frequency, gain, quality, ranges.gain, ranges.quality);
}

// In dB, two octaves below the band's frequency, 1.25 times below, at it and two octaves above; worked out
// from the analog circuits.
struct ShapeCase {
    BandShape shape;
    std::array<double, 4> boost; // 250 Hz, 6 dB, Q 1 at 44.1 kHz
    std::array<double, 4> cut;   // 3 kHz, -9 dB, Q 3 at 96 kHz
};

// Reading the first row: the 250 Hz bell gives 0.42 dB at 62.5 Hz, 4.95 at 200 Hz, 6 at 250 Hz and
// 0.42 at 1 kHz. LowPass and HighPass have no gain, so their level at the band's frequency comes
// from the quality: Q 1 gives 0 dB and Q 3 gives 20 * log10(3) = 9.54 dB. The flat ones stay at
// -3.01 dB, half the power, for either quality.
const ShapeCase shapeCases[] = {
    {BandShape::Bell, {0.42, 4.95, 6.00, 0.42}, {-0.08, -3.29, -9.00, -0.08}},
    {BandShape::LowShelf, {11.94, 8.22, 6.00, 0.06}, {-17.87, -11.93, -9.00, -0.13}},
    {BandShape::HighShelf, {0.06, 3.78, 6.00, 11.94}, {-0.13, -6.07, -9.00, -17.87}},
    {BandShape::LowPass, {0.26, 1.14, 0.00, -23.82}, {0.53, 6.97, 9.54, -23.56}},
    {BandShape::HighPass, {-23.82, -2.74, 0.00, 0.26}, {-23.56, 3.10, 9.54, 0.53}},
    {BandShape::LowPass24dB, {0.52, 2.27, 0.00, -47.64}, {0.92, 9.30, 9.54, -47.25}},
    {BandShape::HighPass24dB, {-47.64, -5.48, 0.00, 0.52}, {-47.25, 1.54, 9.54, 0.92}},
    {BandShape::FlatLowPass, {-0.26, -2.15, -3.01, -12.30}, {-0.02, -1.49, -3.01, -24.10}},
    {BandShape::FlatHighPass, {-12.30, -4.09, -3.01, -0.26}, {-24.10, -5.37, -3.01, -0.02}},
    {BandShape::BrickwallLowPass, {0.02, 0.01, 0.00, -91.97}, {0.02, 0.01, 0.00, -92.90}},
    {BandShape::BrickwallHighPass, {-91.94, -93.25, 0.00, 0.02}, {-91.99, -93.58, 0.00, 0.02}},
    {BandShape::VintageLowShelf, {5.74, 5.63, 5.56, 3.68}, {-8.17, -7.72, -7.46, -2.75}},
    {BandShape::VintageHighShelf, {3.68, 5.45, 5.56, 5.74}, {-2.75, -7.10, -7.46, -8.17}},
    {BandShape::VintageBell, {0.42, 4.95, 6.00, 0.42}, {-0.01, -0.60, -9.00, -0.01}},
    {BandShape::BaxandallBass, {8.61, 2.60, 1.66, -0.52}, {-3.88, -0.47, -0.27, 0.05}},
    {BandShape::BaxandallTreble, {0.29, 2.00, 2.61, 5.52}, {-0.31, -2.28, -3.06, -7.85}},
    {BandShape::ResonantLowShelf, {10.31, 6.69, 6.00, 1.69}, {-18.00, -12.13, -9.00, 0.00}},
    {BandShape::ResonantHighShelf, {1.69, 5.31, 6.00, 10.31}, {0.00, -5.87, -9.00, -18.00}},
    {BandShape::ProportionalBell, {0.22, 4.23, 6.00, 0.22}, {-0.03, -1.61, -9.00, -0.03}},
    {BandShape::BandShelf, {0.12, 5.93, 6.00, 0.12}, {0.00, -5.01, -9.00, 0.00}},
};

TEST(BandFilterDesign, EveryShapeFollowsItsAnalogModel) {
    // Fails as soon as a shape is added without a row in the table.
    ASSERT_EQ(std::size(shapeCases), bandShapes.size());
    const auto check = [](BandShape shape, float rate, double frequency, double gain, double quality,
                          const std::array<double, 4>& expected) {
        const auto coefficients = design(shape, rate, frequency, gain, quality);
        EXPECT_EQ(coefficients.GetSections().size(), GetInfo(shape).sectionCount);
        // The four columns of the table as factors of the band's frequency; 0.8 is 1 / 1.25.
        const double ratios[] = {0.25, 0.8, 1, 4};
        for (std::size_t i = 0; i < 4; ++i) {
            const double actual = responseInDB(coefficients, ratios[i] * frequency, rate);
            // Below -90 dB the exact depth doesn't matter, so these entries serve as a mere upper
            // limit: -91.97 passes with anything under -89.9.
            if (expected[i] > -90)
                EXPECT_NEAR(actual, expected[i], 0.08) << GetInfo(shape).name << " at " << ratios[i];
            else
                EXPECT_LT(actual, -89.9) << GetInfo(shape).name << " at " << ratios[i];
        }
    };
    for (const auto& [shape, boost, cut] : shapeCases) {
        check(shape, 44100, 250, 6, 1, boost);
        check(shape, 96000, 3000, -9, 3, cut);
    }
}

// The fit must hold up to half the sample rate, where the bilinear transform would squeeze the curve.
TEST(BandFilterDesign, KeepsItsShapeNearHalfTheSampleRate) {
    const auto bell = design(BandShape::Bell, 44100, 12000, 9, 1);
    EXPECT_NEAR(responseInDB(bell, 12000, 44100), 9, 0.1);
    // The value of the analog bell: with x = 20/12 - 12/20 = 1.067 and A = 10^(9/20) = 2.818, the
    // power (x² + A) / (x² + 1/A) is 2.65, or 4.23 dB.
    EXPECT_NEAR(responseInDB(bell, 20000, 44100), 4.23, 0.2);
}

// Tries the corners of the settings in combination. At a rate of 22050 Hz the 20 kHz band lies
// above half the rate, and a gain of -0.005 dB is almost but not quite none.
TEST(BandFilterDesign, IsAlwaysStableFiniteAndUpright) {
    for (std::uint32_t shape = 0; shape < bandShapes.size(); ++shape)
        for (const float rate : {22050.0f, 44100.0f, 192000.0f})
            for (const double frequency : {20.0, 1000.0, 20000.0})
                for (const double gain : {-30.0, -0.005, 0.0, 15.0})
                    for (const double quality : {0.2, 0.707, 12.0}) {
                        const auto coefficients = design(BandShape(shape), rate, frequency, gain, quality);
                        for (const auto& [b0, b1, b2, a0, a1, a2] : coefficients.GetSections()) {
                            // One sum is enough, since a NaN or an infinity in any of the three
                            // terms makes it non-finite.
                            EXPECT_TRUE(std::isfinite(b0 + b1 + b2));
                            // A negative b0 would turn the start of the section's impulse response
                            // upside down.
                            EXPECT_GE(b0, 0);
                            // The triangle of stable poles.
                            EXPECT_LT(std::fabs(a2), 1);
                            EXPECT_LT(std::fabs(a1), 1 + a2);
                        }
                    }
}

// Shapes without a gain, such as the low-passes, are left out because they filter whatever the
// gain says. For the rest the sections must equal unity exactly, not nearly.
TEST(BandFilterDesign, BandsWithoutGainAreTransparent) {
    for (std::uint32_t shape = 0; shape < bandShapes.size(); ++shape) {
        if (!GetInfo(BandShape(shape)).hasGain)
            continue;
        const auto coefficients = design(BandShape(shape), 48000, 300, 0, 2);
        for (const auto& section : coefficients.GetSections())
            EXPECT_EQ(section, unitySection) << GetInfo(BandShape(shape)).name;
    }
}

TEST(BandFilterDesign, GlobalModifiersBendAllBands) {
    IIRDesign designer(48000);
    const auto at = [&](const BandDesignKey& key, double frequency) {
        return responseInDB(DesignBand(key, designer, ranges), frequency, 48000);
    };
    BandDesignKey bell{.frequency = 500, .gain = 10, .quality = 1};
    // The modifier is a percentage of the band's gain: 200 makes 20 dB out of 10, which is then
    // limited to 15, and 50 makes 5 dB.
    bell.boostFlattenGain = 200;
    EXPECT_NEAR(at(bell, 500), 15, 0.05); // the end of the range
    bell.boostFlattenGain = 50;
    EXPECT_NEAR(at(bell, 500), 5, 0.05);
    // The gain is still 5 dB from the step above. Zero narrows the bell to the highest quality and
    // 200 widens it to the lowest, whatever the band's own Q of 1.
    bell.narrowWidenQ = 0;
    EXPECT_NEAR(at(bell, 700), 0.08, 0.02); // Q 12
    bell.narrowWidenQ = 200;
    EXPECT_NEAR(at(bell, 2000), 3.18, 0.05); // Q 0.2

    // A high-pass has no gain to change, so the same modifier moves its frequency instead.
    BandDesignKey cut{.shape = BandShape::HighPass, .frequency = 2000};
    cut.boostFlattenGain = 0;
    EXPECT_NEAR(at(cut, 200), 0, 0.1); // moved down to 20 Hz
    cut.boostFlattenGain = 200;
    // At a tenth of its frequency a second-order high-pass is 40 dB down, so the band still stands
    // at 2 kHz.
    EXPECT_NEAR(at(cut, 200), -40, 0.3);
}

} // namespace
