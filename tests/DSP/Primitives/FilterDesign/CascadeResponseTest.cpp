/*
 * Evaluates cascades whose response is known by hand. A section lists its numerator and then its
 * denominator, by rising delay, with one coefficient more than the order in each half.
 */
#include "DSP/Primitives/FilterDesign/CascadeResponse.h"

#include <gtest/gtest.h>

#include <numbers>

namespace {

constexpr double pi = std::numbers::pi;

TEST(CascadeResponse, EvaluatesOneSectionOfAnyOrder) {
    // (1 + 2/z) / (1 - 0.5/z) at z = i.
    const double first[] = {1, 2, 1, -0.5};
    const auto response = DSP::evaluateSectionResponse(first, 1, {}, pi / 2);
    EXPECT_NEAR(response.real(), 0, 1e-12);
    EXPECT_NEAR(response.imag(), -2, 1e-12);

    // At z = 1 the denominator is 0, yet the result has to be finite.
    const double poleAtDC[] = {1, 1, 1, -1};
    EXPECT_EQ(DSP::evaluateSectionResponse(poleAtDC, 1, 0.25, 0), std::complex<double>(1, 1));
}

TEST(CascadeResponse, MeasuresGroupDelayAcrossPhaseJumps) {
    // Two sections that each delay by one sample. At w = 3.1 both together turn the phase by -6.2,
    // which wraps to 0.083, so a plain phase difference could be wrong by a whole turn.
    const double delays[] = {0, 1, 1, 0, 0, 1, 1, 0};
    for (const float w : {0.01f, 1.0f, 2.0f, 3.1f, float(pi)}) {
        EXPECT_NEAR(DSP::sectionGroupDelay(delays, 1, 1, w), 1, 1e-5) << w;
        EXPECT_NEAR(DSP::sectionGroupDelay(delays, 1, 2, w), 2, 1e-5) << w;
    }
    EXPECT_EQ(DSP::sectionGroupDelay(delays, 1, 0, 1), 0);

    // Linear phase with a zero on the unit circle at a quarter of the sample rate.
    const double notch[] = {1, 0, 1, 1, 0, 0};
    // At pi / 2 the magnitude is 0 and the phase jumps by pi; the delay has to stay 1.
    for (const float w : {1.0f, float(pi / 2), 2.0f})
        EXPECT_NEAR(DSP::sectionGroupDelay(notch, 2, 1, w), 1, 1e-3) << w;
}

} // namespace
