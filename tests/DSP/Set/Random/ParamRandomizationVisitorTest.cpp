/*
 * Checks a visitor that walks over an element's parameters, counts and reports them, and on
 * request writes random or default values. Results are collected in a structure that the caller
 * passes in, and the random numbers come from a separate generator, so that a seed decides the
 * outcome.
 */
#include "DSP/Set/Random/ParamRandomizationVisitor.h"

#include "support/GainElement.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

namespace {

using Options = ParamRandomizationVisitor::Options;

struct ParamRandomization : testing::Test {
    // Makes a new generator and new results for each run, so runs with equal seeds draw the same
    // numbers; just the element's values carry over from one run to the next.
    ParamRandomizationVisitor::Results Run(const Options& options, std::uint32_t seed = 7) {
        ParamRandomizationVisitor::Results results;
        RandGeneratorDelegate random(seed);
        ParamRandomizationVisitor visitor(random, options, results);
        visitor.SetElementName("Gain");
        element.VisitParams(visitor);
        return results;
    }

    TestSupport::RecordingElementHost host;
    TestSupport::GainElement element{&host};
};

TEST_F(ParamRandomization, ReportsWithoutWriting) {
    const auto results = Run({});
    EXPECT_EQ(results.counters.visited, 3u);
    EXPECT_EQ(results.counters.atDefault, 3u);
    EXPECT_TRUE(results.firstDefaultMismatch.IsEmpty());
    EXPECT_TRUE(results.report.StartsWith("Gain\tbool\tActive\tparam\t0\t1\t1\t1\t1\t0\t1\t"));
    EXPECT_TRUE(results.report.Find("Gain\tfloat\tLevel\tparam\t0.000000\t2.000000\t1.000000\t1.000000\t"));
    element.SetParam(DSP::ElementThreadID::UI, TestSupport::GainElement::Level, 0.5f);
    // Level is at 0.5 instead of its default of 1, which leaves two of the three. That the other
    // two still count shows that the first run wrote nothing.
    EXPECT_EQ(Run({}).counters.atDefault, 2u);
}

TEST_F(ParamRandomization, WritesTheSameValuesForTheSameSeed) {
    const Options options{.avoidDefault = true, .writeValues = true, .writeRandom = true};
    const auto first = Run(options);
    EXPECT_EQ(first.counters.atDefault, 0u);
    EXPECT_EQ(first.counters.atSeed, 3u);
    // Active comes first, and a bool that must avoid its default of 1 can only become 0.
    EXPECT_EQ(first.firstDefaultMismatch, "Element Gain bool param Active value 0 default 1");
    const float level = element.GetParam<float>(DSP::ElementThreadID::UI, 0);

    // Writing without random values puts the defaults back. The run after it therefore has to
    // produce the same level anew, rather than find it still there.
    EXPECT_EQ(Run({.writeValues = true}).counters.atDefault, 3u) << "back to the defaults";
    Run(options);
    EXPECT_EQ(element.GetParam<float>(DSP::ElementThreadID::UI, 0), level);
}

TEST(RandGeneratorDelegate, StepsThroughAKnownSequence) {
    RandGeneratorDelegate random(1);
    // These are the first numbers of the Windows C runtime's rand() for seed 1. Multiplying by its
    // maximum of 32767 undoes the scaling of Next to the range from 0 to 1.
    for (const float expected : {41.0f, 18467.0f, 6334.0f})
        EXPECT_FLOAT_EQ(random.Next() * 32767, expected);
}

} // namespace
