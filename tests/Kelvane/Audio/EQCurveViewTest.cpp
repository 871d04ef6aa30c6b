/*
 * Feeds an EQCurveView with made-up filters and checks the points, colours and pixels it draws.
 * Reporter stands in for the source of the bands: a test fills in its fields, calls Open(), and
 * later reports changes through the reporter's signals. SpectrumViewServices turns the filters
 * into decibels for each column of the two scales, which the fixture sets up before a view is
 * opened. The curves of the bands are the first children of the view, and the composite is the
 * last.
 */
#include "Kelvane/Audio/EQCurveView.h"

#include "Canvas/UI/Meters/FreqScale.h"
#include "Canvas/UI/Meters/MagScale.h"
#include "Kelvane/Audio/EQCurveViewReporter.h"
#include "Kelvane/Audio/SpectrumViewServices.h"
#include "Kelvane/ViewPicture.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace Kelvane {

namespace {

using DSP::FilterResponseSpec;
namespace Properties = EQCurveViewProperties;

constexpr float sampleRate = 48000;

// Takes a factor, not decibels: 2 gives 20 * log10(2) = 6.02 dB at every frequency.
FilterResponseSpec MakeGain(double gain) { return {.sections = {gain, 0, 0, 1, 0, 0}}; }

// A bell as audio cookbooks have it.
FilterResponseSpec MakeBell(double frequency, double decibels, double quality) {
    // The divisor is 40 and not 20 because the factor goes into the numerator and its inverse into
    // the denominator, so it counts twice at the centre. For 12 dB it is 1.995, and 1.995 squared
    // is 3.98, which is 12 dB again.
    const double gain = std::pow(10, decibels / 40), angle = 2 * std::numbers::pi * frequency / sampleRate;
    const double width = std::sin(angle) / (2 * quality), cosine = -2 * std::cos(angle);
    return {
        .sections = {1 + width * gain, cosine, 1 - width * gain, 1 + width / gain, cosine, 1 - width / gain}};
}

// Plain data behind the interface. Writing to a band tells the view nothing; the test has to call
// the signals made public at the end.
struct Reporter : EQCurveViewReporter {
    struct Band {
        FilterResponseSpec filter{};
        float frequency = 0;
        bool isFlat = false;
        bool isActive = true;
    };

    std::vector<Band> bands;
    std::vector<int> selected;

    int GetNumBands() const override { return static_cast<int>(bands.size()); }

    const std::vector<int>& GetSelectedBands() const override { return selected; }

    bool IsBandVisible(int) const override { return true; }

    bool IsBandActive(int band) const override { return bands[band].isActive; }

    bool IsBandFlat(int band) const override { return bands[band].isFlat; }

    float GetBandFrequency(int band) const override { return bands[band].frequency; }

    float GetBandGain(int) const override { return 0; }

    FilterResponseSpec GetBandCoefficients(int band, DSP::IIRDesign&) const override {
        return bands[band].filter;
    }

    // A band that is switched off counts as flat here, which keeps it out of the sum while its own
    // curve remains.
    bool IsCompositeBandFlat(int band) const override { return bands[band].isFlat || !bands[band].isActive; }

    using EQCurveViewReporter::bandActiveChanged;
    using EQCurveViewReporter::bandChanged;
    using EQCurveViewReporter::compositeChanged;
};

class EQCurveViewTest : public testing::Test {
protected:
    EQCurveViewTest() {
        // Three decades on 300 pixels put 100 pixels in each, so 1000 Hz is at about 170. On the
        // other scale 40 dB on 100 pixels make 2.5 pixels per dB, with 0 dB at 50.
        frequencies.SetRange({20, 20000});
        frequencies.SetMode(UI::FreqScale::Log);
        frequencies.SetSegmentCount(1);
        frequencies.SetSize(300);
        magnitudes.SetRange({-20, 20});
        magnitudes.SetSize(100);
    }

    void Open(std::vector<Reporter::Band> bands) {
        // The bands are filled in before Initialize(), so the view finds them when it starts.
        // Tests set the selection before this call as well.
        reporter->bands = std::move(bands);
        view->Initialize(services, reporter);
        view->RefreshAll();
    }

    const CurveView& GetCurve(std::size_t child) const {
        return dynamic_cast<const CurveView&>(*view->GetChildren().at(child));
    }

    float GetPosition(float decibels) const {
        return static_cast<float>(magnitudes.ValueToPosition(decibels));
    }

    UI::FreqScale frequencies{"Frequencies"};
    UI::MagScale magnitudes{"Magnitudes"};
    const std::shared_ptr<SpectrumViewServices> services =
        std::make_shared<SpectrumViewServices>(frequencies, magnitudes, sampleRate);
    const std::shared_ptr<Reporter> reporter = std::make_shared<Reporter>();
    const std::shared_ptr<EQCurveView> view = MakeView<EQCurveView>(Rect{0, 0, 300.7f, 100});
};

TEST_F(EQCurveViewTest, AddsUpTheBandsThatAreInEffect) {
    // Two bands of 6.02 dB are in effect and add up to 12.04 dB. The flat one and the inactive one
    // stay out of the sum, but the inactive one still shows its own 6.02 dB.
    Open({{MakeGain(2)}, {MakeGain(2)}, {.isFlat = true}, {.filter = MakeGain(2), .isActive = false}});
    ASSERT_EQ(view->GetChildren().size(), 8u);
    const auto expectLine = [&](std::size_t child, float decibels) {
        const auto& points = GetCurve(child).GetPoints();
        ASSERT_EQ(points.size(), 2u);
        EXPECT_NEAR(points[0].y, GetPosition(decibels), 0.01f);
        EXPECT_NEAR(points[1].y, GetPosition(decibels), 0.01f);
    };
    expectLine(0, 6.02f);
    expectLine(2, 0);
    // A flat line runs to the edge of the view, not just to the end of the scale at 300.
    EXPECT_EQ(GetCurve(2).GetPoints()[1].x, 300.7f);
    expectLine(3, 6.02f);
    expectLine(7, 12.04f);

    reporter->bands[0].filter = MakeGain(0.5);
    reporter->bandChanged(0);
    reporter->compositeChanged(0);
    expectLine(0, -6.02f);
    expectLine(7, 0);
}

TEST_F(EQCurveViewTest, ShowsEachStateInItsColors) {
    reporter->selected = {1};
    Open({{MakeGain(2)}, {MakeGain(2)}});
    const auto getColor = [&](std::size_t band) {
        return GetProperty<CurveViewProperties::LineColor>(GetCurve(band));
    };
    EXPECT_EQ(getColor(0), (Color{0.75f, 0.75f, 0.75f, 1}));
    EXPECT_EQ(getColor(1), (Color{1, 1, 1, 1}));
    // The field isActive stays true, so the colour has to follow what the signal says. Being
    // inactive also outweighs being selected.
    reporter->bandActiveChanged(1, false);
    EXPECT_EQ(getColor(1), (Color{0.5f, 0.5f, 0.5f, 1}));

    EQCurveColorPalette palette;
    palette.lineColor.fill({1, 0, 0, 1});
    SetProperty<Properties::FilterCurvesColorPalette>(*view, {palette});
    EXPECT_EQ(getColor(0), (Color{1, 0, 0, 1}));
    EXPECT_FALSE(GetProperty<CurveViewProperties::DrawCurve>(GetCurve(0))); // its stroke has no width
}

TEST_F(EQCurveViewTest, ANarrowPeakShowsInFull) {
    // Between two columns, and much narrower than they are.
    const auto frequency = static_cast<float>(frequencies.PositionToFrequency(150.4));
    std::vector<float> response;
    // The bell is about 1.3 Hz wide at 638 Hz, where a column spans some 15 Hz, so values taken at
    // the columns alone would miss the top. The last argument names the frequency that must be
    // met, and column 150, which contains it, shows the full 12 dB.
    services->ComputeFilterResponse(MakeBell(frequency, 12, 500), response, {}, frequency);
    ASSERT_EQ(response.size(), 300u);
    EXPECT_NEAR(response[150], 12, 0.01);
    EXPECT_LT(response[151], 6);
}

TEST_F(EQCurveViewTest, FollowsTheScaleAtOnce) {
    const auto bell = MakeBell(1000, 12, 1);
    Open({{bell, 1000}});
    const auto getPeak = [this] {
        const auto& points = GetCurve(0).GetPoints();
        // Positions grow downwards, so the highest point of the curve has the smallest y.
        return std::ranges::min_element(points, {}, &Point::y)->x;
    };
    EXPECT_NEAR(getPeak(), frequencies.FrequencyToPosition(1000), 2);
    // No refresh follows: the curve has to hear of the new range from the scale. 1000 Hz moves
    // from about 170 to about 56.
    frequencies.SetRange({500, 20000});
    EXPECT_NEAR(getPeak(), frequencies.FrequencyToPosition(1000), 2);
    EXPECT_LT(getPeak(), 100);
}

TEST_F(EQCurveViewTest, FillsTowardsItsZeroLine) {
    reporter->selected = {1};
    SetProperty<Properties::AntiAlias>(*view, true);
    SetProperty<Properties::DrawCenterline>(*view, true);
    SetProperty<Properties::FillFilterCurves>(*view, false);
    SetProperty<Properties::FillCompositeCurve>(*view, true);
    SetProperty<Properties::CompositeCurveFillColor>(*view, {0, 0.6f, 0.8f, 0.4f});
    Open({{MakeBell(100, 9, 1), 100}, {MakeBell(1000, -12, 2), 1000}, {MakeBell(8000, 6, 0.5), 8000}});
    const ViewPicture picture(*view, 2);
    picture.Write("equaliser");
    // x = 169 is near 1000 Hz, where the curve dips to about y = 80, so the fill covers 60 but not
    // 40, above the zero line at 50. At x = 69, near 100 Hz, the curve rises and 40 is filled.
    // Over black the blue part is 0.8 * 0.4 = 0.32, about 82 of 255 and thus above 0x40.
    EXPECT_GT(picture.At(169, 60) & 0xFF, 0x40u);
    EXPECT_EQ(picture.At(169, 40), 0u);
    EXPECT_GT(picture.At(69, 40) & 0xFF, 0x40u);
}

} // namespace

} // namespace Kelvane
