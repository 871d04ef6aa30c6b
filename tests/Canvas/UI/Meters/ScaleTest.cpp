/*
 * Checks how the frequency and the level scale turn values into positions and back, which ranges
 * and modes they accept, and how often they signal a change. Pixel centres lie at whole positions:
 * a scale of size 100 runs from -0.4999 to 99.4999, so its ends still round to the pixels 0 and
 * 99. On the level scale the loudest value is at position 0.
 */
#include "Canvas/UI/Meters/FreqScale.h"
#include "Canvas/UI/Meters/MagScale.h"

#include <gmock/gmock.h>

using UI::FreqScale, UI::MagScale;

namespace {

using Range = value_range<float>;

// Counts how often a signal was emitted since the last query.
class Counter {
public:
    explicit Counter(Connectable<>& signal) {
        // The signal keeps a pointer to this object, so a counter must stay where it was made.
        signal.Connect(tracker, [this] { ++count; });
    }

    // Starts again from zero, so each check sees just the signals since the one before.
    int Take() { return std::exchange(count, 0); }

private:
    const Tracker tracker;
    int count = 0;
};

// The limits of both ends come before the range, because the range is held within them.
std::unique_ptr<FreqScale> MakeFreqScale(int mode, bool flipped = false) {
    auto scale = std::make_unique<FreqScale>("Freq Scale", flipped);
    scale->GetMinController().SetRange({20, 20000});
    scale->GetMaxController().SetRange({20, 20000});
    scale->SetRange({20, 20000});
    scale->SetMode(mode);
    scale->SetSegmentCount(1);
    scale->SetSize(100);
    return scale;
}

} // namespace

TEST(FreqScaleTest, PlacesFrequencies) {
    struct Case {
        int mode;
        double middle; // the frequency at position 49.5
    };

    // 49.5 is the exact middle of the scale. In mode 0 it shows the mean, (20 + 20000) / 2 =
    // 10010; in mode 5 the geometric mean, the root of 20 * 20000, which is 632.46. The other two
    // modes lie between.
    for (const auto& [mode, middle] : {Case{0, 10010}, Case{3, 1453.1}, Case{4, 874.9}, Case{5, 632.46}}) {
        const auto scale = MakeFreqScale(mode);
        EXPECT_NEAR(scale->PositionToFrequency(49.5), middle, middle / 10000);
        for (const double frequency : {20.0, 333.0, 20000.0})
            EXPECT_NEAR(scale->PositionToFrequency(scale->FrequencyToPosition(frequency)), frequency, 1e-6);
        EXPECT_NEAR(scale->FrequencyToPosition(20), -0.4999, 1e-9);
        EXPECT_NEAR(scale->FrequencyToPosition(20000), 99.4999, 1e-9);
    }
    EXPECT_NEAR(MakeFreqScale(4)->FrequencyToPosition(1000), 51.61, 0.01);
    // A mode the scale does not know puts frequencies at 0 instead of failing.
    EXPECT_EQ(MakeFreqScale(9)->FrequencyToPosition(1000), 0);
}

TEST(FreqScaleTest, FindsPixels) {
    const auto scale = MakeFreqScale(4), flipped = MakeFreqScale(4, true);
    EXPECT_EQ(scale->FrequencyToPixel(20), checked_value<int>(0));
    EXPECT_EQ(scale->FrequencyToPixel(20000), checked_value<int>(99));
    EXPECT_EQ(flipped->FrequencyToPixel(20), checked_value<int>(99));
    // A frequency off the scale gives an invalid value, unless the last argument asks for the
    // nearest pixel.
    EXPECT_FALSE(scale->FrequencyToPixel(1e6).IsValid());
    EXPECT_EQ(scale->FrequencyToPixel(1e6, 0, true), checked_value<int>(99));
    scale->SetSegmentCount(2);
    // Two segments share 201 pixels with one left between them: (201 - 1) / 2 = 100 for each, so
    // the second covers 101 to 200.
    scale->SetSize(201);
    EXPECT_EQ(scale->FrequencyToPixel(20, 1), checked_value<int>(101));
    EXPECT_EQ(scale->FrequencyToPixel(20000, 1), checked_value<int>(200));
}

TEST(FreqScaleTest, TellsOfChangesOnce) {
    const auto scale = MakeFreqScale(4);
    Counter changed(scale->GetChangedSignal()), updated(scale->GetUpdatedSignal()),
        modeChanged(scale->GetModeChangedSignal());
    // The first range is already set and the second is too narrow, so neither is taken and no
    // signal goes out.
    for (const Range ignored : {Range{20, 20000}, Range{20, 20.5F}})
        scale->SetRange(ignored);
    scale->SetMode(4);
    EXPECT_EQ(changed.Take(), 0);
    // Both ends are cut back to the limits, which leaves the range as it was; the second argument
    // makes the signals go out all the same.
    scale->SetRange({10, 30000}, true);
    EXPECT_EQ(scale->GetRange(), (Range{20, 20000}));
    EXPECT_EQ(changed.Take(), 1);
    EXPECT_EQ(updated.Take(), 1);
    scale->GetMinController().Set(50);
    scale->SetMode(0);
    // One change comes from the new lower end and one from the new mode.
    EXPECT_EQ(changed.Take(), 2);
    EXPECT_EQ(modeChanged.Take(), 1);
}

TEST(MagScaleTest, PlacesLevels) {
    MagScale scale("Mag Scale");
    EXPECT_EQ(scale.GetRange(), (Range{-120, 0}));
    scale.SetRange({-90, 0});
    scale.SetSize(100);
    EXPECT_NEAR(scale.DecibelsToPosition(0), -0.4999, 1e-9);
    EXPECT_NEAR(scale.DecibelsToPosition(-90), 99.4999, 1e-9);
    // With the last argument, levels off the scale land on the first or last pixel.
    EXPECT_EQ(scale.DecibelsToPosition(-200, true), 99);
    EXPECT_EQ(scale.DecibelsToPosition(10, true), 0);
    EXPECT_NEAR(scale.PositionToDecibels(49.5), -45, 1e-6);
    EXPECT_NEAR(scale.MagnitudeToPosition(1), -0.4999, 1e-9);
    // A magnitude of 1 is 0 dB and 0.1 is -20 dB.
    EXPECT_NEAR(scale.PositionToMagnitude(scale.MagnitudeToPosition(0.1)), 0.1, 1e-9);

    scale.SetMode(MagScale::Floor96);
    EXPECT_EQ(scale.GetRange(), (Range{-400, 0}));
    EXPECT_NEAR(scale.DecibelsToPosition(-20), 20.33, 0.01);
    EXPECT_NEAR(scale.DecibelsToPosition(-96), 93.22, 0.01);
    // Magnitude 0 is infinitely low in decibels, yet in this mode it has a finite place at the
    // lower end.
    EXPECT_NEAR(scale.MagnitudeToPosition(0), 99.4999, 1e-6);
    EXPECT_NEAR(scale.PositionToDecibels(20.33), -20, 0.01);
    scale.SetMode(MagScale::Floor46);
    EXPECT_NEAR(scale.DecibelsToPosition(-60), 96.06, 0.01);
    scale.SetMode(MagScale::Decibels);
    // The lower end of -400 is cut back to -120; the -90 set at first is not remembered.
    EXPECT_EQ(scale.GetRange(), (Range{-120, 0}));
}

TEST(MagScaleTest, KeepsSensibleRanges) {
    MagScale scale("Mag Scale");
    Counter changed(scale.GetChangedSignal()), modeChanged(scale.GetModeChangedSignal());
    // Even when signals are asked for, a range this narrow is refused without one.
    scale.SetRange({-30, -29.5F}, true);
    scale.SetMode(5);
    EXPECT_EQ(scale.GetRange(), (Range{-120, 0}));
    EXPECT_EQ(changed.Take(), 0);
    scale.SetMode(1);
    EXPECT_EQ(changed.Take(), 2);
    // The total is 1, so the unknown mode 5 was not announced either.
    EXPECT_EQ(modeChanged.Take(), 1);
    scale.SetRange({-300, -80});
    scale.SetMode(0);
    // Going back to mode 0 moves both ends into what it allows: -300 becomes -120 and -80 becomes
    // -50.
    EXPECT_EQ(scale.GetRange(), (Range{-120, -50}));
}
