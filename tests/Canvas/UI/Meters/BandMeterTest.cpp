/*
 * Feeds made-up results to two meters that show values per frequency band, and checks their
 * opacities, pixels and reactions to the mouse. The fixture registers providers and parameters on
 * the canvas by name; a view finds them when a property is set to that name. Emitting a result
 * then changes what the next Draw paints. Subscriber counts tell whether a view is listening to
 * its provider.
 */
#include "Canvas/UI/Meters/CollisionEventMeter.h"
#include "Canvas/UI/Meters/MaskingMeterUI.h"
#include "Canvas/UI/Meters/MeterFixture.h"
#include "Canvas/UI/Meters/SpectrumRenderer.h"
#include "Controller/BoolParamMemory.h"
#include "Controller/FloatParamMemory.h"

using DSP::Meter::CollisionResult, DSP::Meter::LoudnessResult;

namespace {

// Views get pointers to the scale and are locals of the tests, so they are gone before the
// fixture's members are destroyed.
class BandMeterTest : public MeterTest {
protected:
    BandMeterTest() {
        // The scale is as long as the views are wide, so a pixel from FrequencyToPixel is also a
        // column of the picture.
        scale->SetSize(300);
        // The casts choose the interface under which an object is registered, rather than the
        // class of the fake or of the parameter in memory.
        canvas->AddKVCObject("Loudness",
                             static_cast<DSP::Meter::MeterResultProvider<LoudnessResult>*>(&loudness));
        canvas->AddKVCObject("Collisions",
                             static_cast<DSP::Meter::MeterResultProvider<CollisionResult>*>(&events));
        canvas->AddKVCObject("Sensitivity", static_cast<Controller::FloatParam*>(&sensitivity));
        canvas->AddKVCObject("Band", static_cast<Controller::FloatParam*>(&clearBand));
        canvas->AddKVCObject("All", static_cast<Controller::BoolParam*>(&clearAll));
        context.SetSize({300, 100}, 1);
        context.SetClipRect({0, 299, 0, 99});
    }

    template <typename Result>
    static Result MakeResult(std::vector<float> values) {
        Result result;
        result.values = std::move(values);
        return result;
    }

    // Reads a whole pixel with alpha in the top byte; the tests pick out the parts they need by
    // shifts and masks.
    std::uint32_t At(int x, int y) const { return context.GetPixelBuffer()->GetRow(y)[x]; }

    FakeProvider<LoudnessResult> loudness;
    FakeProvider<CollisionResult> events;
    // The band to clear starts at -1, which is no index of a band, so a click on any band can be
    // told from no click.
    Controller::FloatParamMemory sensitivity{"", 0, {-1, 1}}, clearBand{"", -1, {-1, 100}};
    Controller::BoolParamMemory clearAll{false};
    const std::unique_ptr<UI::FreqScale> scale = UI::SpectrumRenderer::MakeFreqScale();
    // The middle, the lower and the upper edge of each band in Hz; the results hold their values
    // in the same order.
    const UI::MaskingMeterUI::Bands bands{
        {7.5F, 0, 15}, {100, 50, 200}, {500, 200, 1000}, {3000, 1000, 8000}};
    UI::OffscreenMemoryDrawContext context{"Test"};
};

} // namespace

TEST_F(BandMeterTest, ShowsLostLoudnessAsOpacity) {
    UI::MaskingMeterUI view(canvas->GetOffscreenFrame(), nullptr, "", bands, scale.get());
    view.SetWindowRect(0, 0, 300, 100);
    view.SetProperty<unsigned>("Color", 0xFF74828C);
    view.SetProperty<value_range<float>>(UI::MaskingMeterUI::visibleRangeName, {20, 55});
    view.SetProperty<String>("Masking Data Result Delegate", "Loudness");
    EXPECT_EQ(loudness.subscriberCount, 1);
    using testing::ElementsAre;
    // The later of the two results counts, or the second band would be opaque too. In the range 20
    // to 55, 80 is cut off at 255, while 37.5 lies halfway and gives 106, so opacity does not grow
    // in a straight line.
    loudness.Emit(
        {MakeResult<LoudnessResult>({90, 90, 90, 90}), MakeResult<LoudnessResult>({45, 21, 37.5F, 80})});
    EXPECT_THAT(view.GetBandAlphas(), ElementsAre(255, 5, 106, 255));
    view.Draw(context);
    const auto at = [&](float frequency) { return At(scale->FrequencyToPixel(frequency).Get(), 99); };
    // Colours are stored multiplied by their opacity: the blue part 0x8C is 140, and 140 * 106 /
    // 255 is about 58.
    EXPECT_NEAR(at(500) & 255, 0x8C * 106 / 255, 1);
    EXPECT_NEAR(at(3000) & 255, 0x8C, 1);
    // 15000 Hz lies above the last band, which ends at 8000 Hz.
    EXPECT_EQ(at(15000) & 255, 0U);

    // Bands without a value, or with NaN, show nothing.
    loudness.Emit({MakeResult<LoudnessResult>({NAN, 50})});
    EXPECT_THAT(view.GetBandAlphas(), ElementsAre(0, 207, 0, 0));
    view.SetProperty<String>(UI::MaskingMeterUI::sensitivityName, "Sensitivity");
    sensitivity.Set(-0.5F); // up to 90
    loudness.Emit({MakeResult<LoudnessResult>({0, 55, 90, 20})});
    // The parameter now sets the upper end of the range. With 20 to 90, 55 lies halfway and gives
    // the same 106 that 37.5 gave before.
    EXPECT_THAT(view.GetBandAlphas(), ElementsAre(0, 106, 255, 0));
    // A hidden view gives up its subscription and takes it again when shown.
    view.Hide();
    EXPECT_EQ(loudness.subscriberCount, 0);
    view.Show();
    EXPECT_EQ(loudness.subscriberCount, 1);
}

TEST_F(BandMeterTest, ShowsCollisionsAsBars) {
    UI::CollisionEventMeter view(canvas->GetOffscreenFrame(), nullptr, "", bands, scale.get(), {});
    view.SetWindowRect(0, 0, 300, 100);
    view.SetProperty<String>("Collision Meter Result Delegate", "Collisions");
    // The values belong to the bands around 7.5, 100, 500 and 3000 Hz.
    events.Emit({MakeResult<CollisionResult>({0, 2, 50, 120})});

    struct Case {
        unsigned mode;
        int top, bottom; // of the bar with 50
    };

    const int middle = scale->FrequencyToPixel(500).Get(), high = scale->FrequencyToPixel(3000).Get();
    // A value of 50 fills 50 of the 100 rows: from the top in mode 0, around the middle in mode 1
    // and from the bottom in mode 2.
    for (const auto& [mode, top, bottom] : {Case{0, 0, 49}, Case{1, 25, 74}, Case{2, 50, 99}}) {
        view.SetProperty<unsigned>(UI::CollisionEventMeter::drawModeName, mode);
        view.SetProperty<bool>(UI::CollisionEventMeter::drawBackgroundName, false);
        // Bars of the mode before would otherwise remain in the picture and be counted as rows of
        // this one.
        context.Clear();
        view.Draw(context);
        std::vector<int> rows;
        for (int y = 0; y < 100; ++y)
            if (At(middle, y) >> 24 && At(middle, y) << 8)
                rows.push_back(y);
        ASSERT_FALSE(rows.empty());
        EXPECT_EQ(rows.front(), top);
        EXPECT_EQ(rows.back(), bottom);
        // 120 is more than the height holds, so this bar covers the middle row in each mode.
        EXPECT_EQ(At(high, 50) & 0xFFFFFF, 0x282828U);
        EXPECT_EQ(At(scale->FrequencyToPixel(100).Get(), mode == 0 ? 0 : 99) & 0xFFFFFF, 0U);
    }
    // A range whose end lies below its start shows nothing, not even the bar with 120, whose foot
    // would be in row 99.
    view.SetProperty<value_range<unsigned>>(UI::CollisionEventMeter::visibleRangeName, {5, 4});
    context.Clear();
    view.Draw(context);
    EXPECT_EQ(At(high, 99), 0U);
}

TEST_F(BandMeterTest, ForgetsCollisionsOnClicks) {
    UI::Window target(canvas->GetOffscreenFrame(), nullptr, "Target");
    // The target is declared first, so it outlives the view that holds a pointer to it.
    UI::CollisionEventMeter view(canvas->GetOffscreenFrame(), nullptr, "", bands, scale.get(), {&target});
    view.SetWindowRect(0, 0, 300, 100);
    view.SetProperty<String>(UI::CollisionEventMeter::clearAllName, "All");
    view.SetProperty<String>(UI::CollisionEventMeter::clearBandName, "Band");
    const UI::Point point{scale->FrequencyToPixel(500).Get(), 50};

    view.OnMouseDown(point, 1);
    // A move between press and release makes it a drag, even at the same point, so no band is
    // cleared.
    view.OnMouseMove(point, 1);
    view.OnMouseUp(point, 0);
    EXPECT_EQ(clearBand.GetValue(), -1);
    view.OnMouseDown(point, 1);
    view.OnMouseUp(point, 0);
    // 500 Hz lies in the third band, whose index is 2.
    EXPECT_EQ(clearBand.GetValue(), 2);
    EXPECT_FALSE(clearAll.GetValue());
    view.OnDoubleClick(point, 1);
    EXPECT_TRUE(clearAll.GetValue());
    view.SetProperty<bool>(UI::CollisionEventMeter::clearAllOnClickName, true);
    view.OnMouseDown(point, 1);
    view.OnMouseUp(point, 0);
    // The double click turned the value on and this click turns it off again, so a click flips it
    // instead of setting it to true.
    EXPECT_FALSE(clearAll.GetValue());
    EXPECT_FALSE(view.OnMouseWheel(point, 0, 1, 0)); // left to views around it that scroll sideways
}

// A path that leads elsewhere changes nothing.
TEST_F(BandMeterTest, KeepsItsMeter) {
    UI::MaskingMeterUI view(canvas->GetOffscreenFrame(), nullptr, "", bands, scale.get());
    view.SetProperty<String>("Masking Data Result Delegate", "Loudness");
    // "Sensitivity" is registered but is a parameter, not a provider of loudness, and "Nowhere" is
    // not registered. The view keeps its one subscription in both cases.
    for (const char* path : {"Sensitivity", "Nowhere", ""}) {
        view.SetProperty<String>("Masking Data Result Delegate", path);
        EXPECT_EQ(loudness.subscriberCount, 1);
    }
    FakeProvider<LoudnessResult> other;
    canvas->AddKVCObject("Other", static_cast<DSP::Meter::MeterResultProvider<LoudnessResult>*>(&other));
    view.SetProperty<String>("Masking Data Result Delegate", "Other");
    // Moving to a valid provider ends the old subscription, so results do not arrive from two
    // sides.
    EXPECT_EQ(loudness.subscriberCount, 0);
    EXPECT_EQ(other.subscriberCount, 1);
}
