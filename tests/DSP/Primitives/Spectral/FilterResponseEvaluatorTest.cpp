/*
 * Checks the response of digital filters at five fixed frequencies and a rate of 48000 Hz. A
 * specification holds recursive sections, FIR taps or both; the fixture's Evaluate turns it into
 * magnitude in decibels, phase in radians and two delays in seconds. The cases go from a cascade
 * of sections through pure delays to combinations and broken input.
 */
#include "DSP/Primitives/Spectral/FilterResponseEvaluator.h"

#include <gtest/gtest.h>

namespace {

using DSP::FilterResponseEvaluator;
using DSP::FilterResponseSpec;
using Kind = FilterResponseSpec::Kind;

class FilterResponseEvaluatorTest : public testing::Test {
protected:
    FilterResponseEvaluatorTest() { evaluator.SetFrequencies({0, 100, 1000, 5000, 20000}); }

    void Evaluate(const FilterResponseSpec& spec) {
        evaluator.Evaluate(spec, magnitude, {phase, phaseDelay, groupDelay});
    }

    FilterResponseEvaluator evaluator{48000};
    // Starts empty and gets its size from the evaluator, whereas the three below are handed over
    // at full length, one value for each frequency.
    std::vector<float> magnitude;
    std::vector<float> phase = std::vector<float>(5), phaseDelay = phase, groupDelay = phase;
};

TEST_F(FilterResponseEvaluatorTest, MultipliesSections) {
    // One of second and one of first order; numbers from scipy.
    Evaluate({.sections = {1.2, -1.1, 0.4, 1, -1.3, 0.6, 0.5, 0.2, 1, -0.4}});

    // Six coefficients make the second-order section and four the first-order one, numerator
    // first. At 0 Hz they give 0.5 / 0.3 * 0.7 / 0.6 = 1.944, which is 5.776 dB.
    const struct {
        double magnitude, phase, phaseDelay, groupDelay;
    } expected[] = {{5.7759108, 0, 0, 1.428571e-05},
                    {5.7771019, -0.0089786, 1.428989e-05, 1.429824e-05},
                    {5.8971482, -0.0925409, 1.472834e-05, 1.566498e-05},
                    {5.7632888, -0.9852470, 3.136139e-05, 4.485905e-05},
                    {-12.5892673, -0.5296427, 4.214762e-06, -1.758695e-05}};

    for (std::size_t i = 0; i < std::size(expected); ++i) {
        EXPECT_NEAR(magnitude[i], expected[i].magnitude, 1e-5) << i;
        EXPECT_NEAR(phase[i], expected[i].phase, 1e-5) << i;
        EXPECT_NEAR(phaseDelay[i], expected[i].phaseDelay, 1e-9) << i;
        EXPECT_NEAR(groupDelay[i], expected[i].groupDelay, 2e-8) << i;
    }
}

TEST_F(FilterResponseEvaluatorTest, TakesTapsAlone) {
    for (const std::size_t delay : {0u, 2u, 6u}) { // none of the lengths is a power of two but 1
        std::vector<float> taps(delay + 1);
        taps[delay] = 0.5f;
        Evaluate({.firTaps = taps, .kind = Kind::FIR});
        for (std::size_t i = 0; i < magnitude.size(); ++i) {
            EXPECT_NEAR(magnitude[i], -6.0206, 1e-3);
            EXPECT_NEAR(groupDelay[i], double(delay) / 48000, 1e-8);
            // Phase delay is phase divided by frequency, which has no value at 0 Hz, so 0 is
            // reported there.
            EXPECT_NEAR(phaseDelay[i], i == 0 ? 0 : double(delay) / 48000, 1e-8);
        }
        // With a delay of 6 this is -15.7 radians, far past half a turn, so the phase must come
        // out unwrapped.
        EXPECT_NEAR(phase[4], -6.2831853 * 20000 / 48000 * double(delay), 1e-3);
    }
}

TEST_F(FilterResponseEvaluatorTest, AddsBothAndSkipsWhatIsBroken) {
    const std::vector<double> twice{2, 0, 0, 1, 0, 0};

    // A gain of 2 and a tap of 0.5 cancel to 0 dB. Seven coefficients fit no set of sections and
    // are passed over, leaving 0 dB. A zero numerator stops at -400 dB and a zero denominator at
    // 240 dB, so neither yields an infinity.
    const struct {
        FilterResponseSpec spec;
        float expected;
    } cases[] = {
        {{twice, {0.5f}, Kind::Both}, 0},
        {{twice, {}, Kind::Both}, 6.0206f},
        {{{2, 0, 0, 1, 0, 0, 1}, {}, Kind::IIR}, 0},
        {{{0, 0, 0, 1, 0, 0}, {}, Kind::IIR}, -400},
        {{{1, 0, 0, 0, 0, 0}, {}, Kind::IIR}, 240},
    };

    for (const auto& test : cases) {
        Evaluate(test.spec);
        EXPECT_NEAR(magnitude[2], test.expected, 1e-3) << &test - cases;
    }

    // Three places cannot hold five frequencies, so the span is zeroed instead of filled in part.
    // The filter is a delay of one sample, whose true phase is not zero above 0 Hz.
    std::vector<float> tooShort(3, 7.0f);
    evaluator.Evaluate({.sections = {0, 1, 1, 0}}, magnitude, {.phase = tooShort});
    EXPECT_EQ(tooShort, std::vector<float>(3));
}

} // namespace
