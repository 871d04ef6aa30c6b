/*
 * Checks the edge cases of fitting and converting sections, and how designs are shared between
 * users of the same rate.
 */
#include "DSP/Primitives/FilterDesign/IIRDesign.h"

#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <limits>

using namespace DSP;

namespace {

TEST(IIRDesign, DegenerateTargetsGivePlainGains) {
    IIRDesign design(48000);
    FilterSection section;
    design.targetMagnitude.fill(2);
    design.FitMagnitude(section, 4000);
    // A flat target of 2 becomes a pure gain without poles or zeros.
    EXPECT_EQ(section, (FilterSection{2, 0, 0, 1, 0, 0}));

    design.targetMagnitude[5] = std::numeric_limits<float>::quiet_NaN();
    design.FitMagnitude(section, 4000);
    // One bad target value is enough to give up the fit and return a section that changes nothing.
    EXPECT_EQ(section, unitySection);

    section = {};
    // Input and output are the same object, and an all-zero section has no usable denominator.
    design.ConvertAnalogSection(section, section);
    EXPECT_EQ(section, unitySection);
}

TEST(IIRDesign, FitsWithoutAllocating) {
    IIRDesign design(48000);
    FilterSection section;
    // The guard starts after the constructor, so only the conversion itself has to be free of
    // allocations.
    const TestSupport::RealtimeGuard guard;
    design.ConvertAnalogSection(section, {0, 0, 1, 1e6, 1e3, 1});
    EXPECT_EQ(guard.Violation(), nullptr);
}

TEST(IIRDesign, IsSharedByRate) {
    IIRDesign::Cache cache;
    const auto design = IIRDesign::getShared(cache, 44100);
    EXPECT_EQ(IIRDesign::getShared(cache, 44100), design);
    EXPECT_NE(IIRDesign::getShared(cache, 48000), design);
}

} // namespace
