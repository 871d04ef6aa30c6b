/*
 * Exercises the controllers of one equalizer band against a real equalizer whose host records its
 * notifications. The band's Q is stored on one scale from 0.2 to 12, while QController shows it in
 * the units of the current shape and FlatSlopeController as an index. BandController treats all
 * five parameters as one record with one signal and one gesture. Most tests therefore write
 * through one controller and read through another.
 */
#include "Controller/Equalizer/ControllerSet.h"
#include "DSP/Shared/EqualizerIIR/BandShape.h"
#include "DSP/Shared/EqualizerIIR/EqualizerIIR.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

namespace Controller::Equalizer {

namespace {

using DSP::Shared::EqualizerIIR::BandShape;
using DSP::Shared::EqualizerIIR::EqualizerIIR;

constexpr unsigned ToIndex(BandShape shape) { return static_cast<unsigned>(shape); }

class BandControllerTest : public testing::Test {
protected:
    void Watch() {
        band.GetValueSignal().Connect(tracker, [this](const BandParams& value) { records.push_back(value); });
    }

    TestSupport::RecordingElementHost host;
    EqualizerIIR equalizer{&host, 48000, DSP::ChannelConfig::Stereo, {}};
    ControllerSet& set = dynamic_cast<ControllerSet&>(*equalizer.GetControllerSet());
    // Controllers are counted from 0 and parameter names from 1, so index 1 is "Band 2".
    BandController& band = *set.GetBandController(1);
    FloatParam& storedQ = *set.GetFloatParam("Band 2 Q");
    EnumParam& shape = *set.GetEnumParam("Band 2 Shape");
    Tracker tracker;
    std::vector<BandParams> records;
};

TEST_F(BandControllerTest, ShowsTheQInTheUnitsOfTheShape) {
    QController& q = band.GetQController();

    // Values are limited to the shape's range and then mapped linearly to the stored one: 12.5 is
    // the middle of 1 to 24 and is stored as 6.1, the middle of 0.2 to 12. Flat passes store what
    // was set but show a step: 10 shows as 12, and 36, halfway between 24 and 48, as 48.
    const struct {
        BandShape shape;
        float set, stored, shown, minimum, maximum;
    } cases[] = {
        {BandShape::Bell, 3, 3, 3, 0.2f, 12},
        {BandShape::LowShelf, 30, 12, 24, 1, 24},
        {BandShape::HighShelf, 12.5f, 6.1f, 12.5f, 1, 24},
        {BandShape::FlatHighPass, 10, 1.3238095f, 12, 6, 48},
        {BandShape::FlatLowPass, 36, 8.628571f, 48, 6, 48},
        {BandShape::VintageLowShelf, 0.5f, 6.1f, 0.5f, 0, 1},
        {BandShape::ResonantHighShelf, 0, 0.2f, 0.2f, 0.2f, 2.5f},
        {BandShape::BandShelf, 20, 12, 12, 0.2f, 12},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(ToIndex(c.shape));
        // The shape comes first, since it decides how the Q is converted.
        shape.Set(ToIndex(c.shape));
        q.Set(c.set);
        EXPECT_FLOAT_EQ(storedQ.GetValue(), c.stored);
        EXPECT_FLOAT_EQ(q.GetValue(), c.shown);
        EXPECT_FLOAT_EQ(q.GetRange().minimum, c.minimum);
        EXPECT_FLOAT_EQ(q.GetRange().maximum, c.maximum);
    }
}

TEST_F(BandControllerTest, OffersTheSlopeAsAChoice) {
    FlatSlopeController& slope = band.GetFlatSlopeController();
    EXPECT_EQ(slope.GetDefault(), 0u);
    // The steps 6, 12, 24 and 48 on the stored scale; for 12 that is 0.2 + 11.8 * 6 / 42 =
    // 1.885714.
    const float stored[] = {0.2f, 1.885714f, 5.257143f, 12};
    for (unsigned i = 0; i < 4; ++i) {
        slope.Set(i);
        EXPECT_NEAR(storedQ.GetValue(), stored[i], 1e-6);
        EXPECT_EQ(slope.GetValue(), i);
    }
    // An index too high ends at the last step.
    slope.Set(7);
    EXPECT_EQ(slope.GetValueName(slope.GetValue()), "48");
    EXPECT_TRUE(slope.GetValueName(4).IsNull());
}

TEST_F(BandControllerTest, SetsAWholeRecordAndAnnouncesItOnce) {
    Watch();
    const BandParams wanted{500, 6, 12, ToIndex(BandShape::LowShelf), true};
    band.Set(wanted);
    // The Q of 12 is the top of the stored scale, and the shelf shows the top as 24.
    const BandParams held{500, 6, 24, ToIndex(BandShape::LowShelf), true}; // the Q was meant for a bell
    ASSERT_EQ(records.size(), 1u);
    EXPECT_EQ(records[0], held);
    band.Set(held);
    // Setting an equal record is announced all the same.
    EXPECT_EQ(records.size(), 2u);
    set.GetFloatParam("Band 2 Gain")->Set(-3);
    ASSERT_EQ(records.size(), 3u);
    EXPECT_EQ(records[2].gain, -3);
}

TEST_F(BandControllerTest, MakesOneGestureOfIt) {
    // Drops whatever was recorded while the equalizer was set up.
    host.notifications.clear();
    {
        const auto drag = MakeSharedGrabbedParamHandle(band);
        band.Set({500, 6, 1, 0, true});
        band.Set({600, 7, 2, 0, true});
    }
    std::vector<std::string> ends;
    std::ranges::copy_if(host.notifications, std::back_inserter(ends),
                         [](const std::string& text) { return text.starts_with("end"); });
    EXPECT_EQ(ends, (std::vector<std::string>{"end Band 2 Frequency", "end Band 2 Gain", "end Band 2 Q",
                                              "end Band 2 Shape", "end Band 2 Enable"}));
    // The two sets inside the drag open no further gestures, so each parameter begins exactly
    // once.
    for (const char* name : {"Frequency", "Gain", "Q", "Shape", "Enable"})
        EXPECT_EQ(std::ranges::count(host.notifications, std::string("begin Band 2 ") + name), 1) << name;
}

TEST_F(BandControllerTest, HasOneControllerForEachBand) {
    EXPECT_NE(set.GetBandController(12), nullptr);
    EXPECT_EQ(set.GetBandController(13), nullptr);
    EXPECT_EQ(ControllerSet(equalizer, true).GetBandController(0), nullptr); // there are no such names
}

} // namespace

} // namespace Controller::Equalizer
