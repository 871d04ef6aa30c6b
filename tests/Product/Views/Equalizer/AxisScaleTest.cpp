/*
 * Checks that the axis scale made from a frequency scale puts frequencies where that scale does,
 * in five modes, and that a mode without a counterpart becomes linear.
 */
#include "Product/Views/Equalizer/AxisScale.h"

#include "Canvas/UI/Meters/FreqScale.h"

#include <gtest/gtest.h>

namespace OrvelReverb {

namespace {

TEST(AxisScaleTest, AgreesWithTheFrequencyScale) {
    UI::FreqScale freqScale("Freq Scale");
    freqScale.SetRange({20, 20000});
    freqScale.SetSegmentCount(1);
    freqScale.SetSize(1000);
    for (const int mode : {UI::FreqScale::Linear, UI::FreqScale::Mel, UI::FreqScale::LogPlus100,
                           UI::FreqScale::LogPlus20, UI::FreqScale::Log}) {
        freqScale.SetMode(mode);
        const auto axisScale = MakeAxisScale(freqScale);
        // The axis scale yields a fraction of the range, so it is multiplied by the size of 1000
        // set above. Positions on the frequency scale lie half a unit lower.
        for (const float frequency : {20.f, 300.f, 20000.f})
            EXPECT_NEAR(axisScale.ToLogical(frequency, freqScale.GetRange()) * 1000 - 0.5f,
                        freqScale.FrequencyToPosition(frequency), 0.01)
                << mode << ": " << frequency;
    }
    freqScale.SetMode(UI::FreqScale::Bark); // no axis scale matches it
    EXPECT_EQ(MakeAxisScale(freqScale).GetText(), "linear");
}

} // namespace

} // namespace OrvelReverb
