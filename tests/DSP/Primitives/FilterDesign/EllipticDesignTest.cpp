/*
 * Compares elliptic designs and the functions below them with known numbers. The tolerances are
 * close to double precision, so even a small change in the order of the computation can show up
 * here.
 */
#include "DSP/Primitives/FilterDesign/EllipticDesign.h"

#include "DSP/Primitives/FilterDesign/EllipticFunctions.h"

#include <gtest/gtest.h>

using namespace DSP;

namespace {

void expectNear(const FilterSection& actual, const FilterSection& expected) {
    for (std::size_t i = 0; i < expected.size(); ++i)
        EXPECT_NEAR(actual[i], expected[i], 1e-13) << i;
}

TEST(EllipticDesign, MatchesKnownSections) {
    EllipticDesign design{.sampleRate = 48000, .passFrequency = 1000};
    std::array<FilterSection, 6> sections;
    designEllipticSections(design, sections);
    // The numerator is symmetric, which puts its zeros on the unit circle. Numerator and
    // denominator both add up to 0.0175219, so the gain at DC is 1.
    expectNear(sections[0], {0.7874222432870466, -1.557322579583754, 0.7874222432870466, 1,
                             -1.9785692516797748, 0.9960911586701138});
    expectNear(sections[5], {0.005443516537947505, -0.007751679580883489, 0.005443516537947505, 1,
                             -1.9005519754065154, 0.903687328901527});
    design.highPass = true;
    designEllipticSections(design, sections);
    // For the high-pass the gain is 1 at half the sample rate instead, where both sums with
    // alternating signs are 3.9757358.
    expectNear(sections[0], {0.9972129382232262, -1.9813099612957312, 0.9972129382232262, 1,
                             -1.9795459954880221, 0.9961898422541617});
}

TEST(EllipticDesign, LeavesAWrongNumberOfSectionsAlone) {
    std::array<FilterSection, 5> sections{};
    designEllipticSections({.sampleRate = 48000, .passFrequency = 1000}, sections);
    // The design needs six sections; given five it writes nothing, so the zeros remain.
    EXPECT_EQ(sections[0], FilterSection{});
}

TEST(EllipticFunctions, MatchKnownValues) {
    const auto sn = ellipticSn({0.3, 0.2}, 0.7), cd = ellipticCd({0.3, 0.2}, 0.7);
    EXPECT_NEAR(std::abs(sn - std::complex(0.5598335667578631, 0.29990109491582023)), 0, 1e-15);
    EXPECT_NEAR(std::abs(cd - std::complex(0.9604263669814744, -0.10871706647127209)), 0, 1e-15);
    // The argument counts in quarter periods. This modulus has one of about 14.33, so the argument
    // is 14.33 / 12 = 1.194, and near a modulus of 1 sn approaches tanh, which gives 0.832.
    EXPECT_NEAR(ellipticSn(1.0 / 12, 0.9999999999971134).real(), 0.8317195482685781, 1e-14);
    EXPECT_NEAR(ellipticSelectivity(12, -0.025, -90), 0.8796918727262547, 1e-10);
}

} // namespace
