/*
 * Drives the nodes of a NodeView as a user would, with mouse, key and wheel input, and checks what
 * reaches the band parameters, and the other way round. The fixture joins parameters held in
 * memory to an EQController, which an EQNodeViewDelegate shows on a frequency and a gain scale. A
 * changed parameter is looked for in the view after Layout(), while gestures write back to
 * parameters that stay grabbed from press to release. The last test listens to an
 * EQCurveViewReporterImpl on the same kind of controller instead.
 */
#include "Canvas/UI/Meters/SpectrumRenderer.h"
#include "Controller/BoolParamMemory.h"
#include "Controller/EnumParamMemory.h"
#include "Controller/FloatParamMemory.h"
#include "Controller/LoggedParam.h"
#include "Kelvane/Audio/Drovel/EQCurveViewReporterImpl.h"
#include "Kelvane/Audio/Drovel/EQNodeViewDelegate.h"
#include "Kelvane/Audio/Nodes/NodeView.h"
#include "Kelvane/ViewPicture.h"

#include <gmock/gmock.h>

namespace Drovel {

namespace {

using namespace Kelvane;
using testing::ElementsAre;

// A switch that can't be turned on.
struct ConstantFalse final : Controller::BoolParamMemory {
    ConstantFalse() : BoolParamMemory(false) {}

    // Drops the write, so the false given to the base class stays whatever is set.
    void SetInStorage(bool) override {}
};

// GetOptions() hands out pointers to these members, so a Band has to stay in place and outlive the
// controller that gets them.
struct Band {
    Controller::FloatParamMemory frequency{"Hz", 1000, {20, 20000}}, gain{"dB", 6, {-30, 30}},
        q{"", 1, {0, 20}};
    Controller::EnumParamMemory shape{0, {0, 8}}, gainMode{0, {0, 1}};
    Controller::BoolParamMemory enabled{true}, shown{true}, alternateFrequency{false}, ownGain{true};

    EQBandControllerOptions GetOptions() {
        EQBandControllerOptions options;
        options.frequency.param = &frequency;
        options.gain.param = &gain;
        options.q.param = &q;
        options.shape.param = &shape;
        options.enabled.param = &enabled;
        options.shown.param = &shown;
        options.useAlternateFrequency.param = &alternateFrequency;
        options.alternateUsesOwnGain.param = &ownGain;
        options.gainMode.param = &gainMode;
        // With shapes from 0 to 8 this makes 7 and 8 the ones without gain; the first test uses 7.
        options.ignoresGain = [](unsigned used) { return used >= 7; };
        return options;
    }
};

class EQNodeTest : public testing::Test {
protected:
    EQNodeTest() {
        std::vector<EQBandControllerOptions> options;
        for (Band& band : bands)
            options.push_back(band.GetOptions());
        // A fourth band borrows the parameters of the first, except for its own switch that stays
        // off. It is there to show that a band which can't be shown is passed over.
        options.push_back(bands[0].GetOptions());
        options.back().shown.param = &learnedShown;
        controller = std::make_shared<EQController>(std::move(options));
        bands[0].frequency.Set(100);
        bands[2].frequency.Set(8000);
        bands[2].gain.Set(-12);
        // Both scales are as long as the sides of the view, so their positions can be compared
        // with points in it. 60 dB on 300 pixels make 5 pixels per dB, which the drags below count
        // on.
        freqScale->SetSize(600);
        magScale->SetRange({-30, 30});
        magScale->SetSize(300);
        delegate = std::make_shared<EQNodeViewDelegate>(controller, DisplayOptions{});
        delegate->InitScales(magScale, freqScale);
        delegate->SetSelectedBandsController(selection);
        view->SetDelegate(delegate);
        Layout();
    }

    void Layout() {
        // Marks the layout as stale first; otherwise LayoutIfNeeded() might find nothing to do.
        view->SetNeedsLayout();
        view->LayoutIfNeeded();
    }

    EQNode& GetNode(int index) { return dynamic_cast<EQNode&>(*view->GetNode(index)); }

    // The frame is in the coordinates of the view, so the result can be held against positions on
    // the scales and used for mouse input.
    Point GetCentre(int index) {
        const Rect& frame = GetNode(index).GetFrame();
        return {frame.x + frame.width / 2, frame.y + frame.height / 2};
    }

    static MouseInput At(Point point, std::uint32_t clicks = 0, std::uint64_t keys = 0) {
        return MouseInput({.position = point, .buttons = 1, .button = 0, .clickCount = clicks}, {keys});
    }

    // Stands before the controller, so the parameters are destroyed after the fixture has let go
    // of it.
    std::array<Band, 3> bands;
    ConstantFalse learnedShown;
    std::shared_ptr<EQController> controller;
    const std::shared_ptr<SelectedBandsController> selection = std::make_shared<SelectedBandsController>();
    const std::shared_ptr<UI::FreqScale> freqScale = UI::SpectrumRenderer::MakeFreqScale();
    const std::shared_ptr<UI::MagScale> magScale = UI::SpectrumRenderer::MakeMagScale("Gain");
    std::shared_ptr<EQNodeViewDelegate> delegate;
    const std::shared_ptr<NodeView> view = MakeView<NodeView>(Rect{0, 0, 600, 300});
};

} // namespace

TEST_F(EQNodeTest, FollowsAndMovesItsBand) {
    EXPECT_EQ(view->GetNodes().size(), 3U);
    EXPECT_NEAR(GetCentre(1).x, freqScale->FrequencyToPosition(1000), 1);
    EXPECT_NEAR(GetCentre(1).y, magScale->DecibelsToPosition(6), 1);
    bands[1].gain.Set(-20);
    Layout();
    EXPECT_NEAR(GetCentre(1).y, magScale->DecibelsToPosition(-20), 1);

    const Point from = GetCentre(1);
    GetNode(1).MouseDown(At(from, 1));
    EXPECT_TRUE(bands[1].gain.IsGrabbed() && bands[1].frequency.IsGrabbed());
    // Far beyond the right edge the frequency stops at its upper limit, while 20 pixels upwards at
    // 5 pixels per dB raise the gain by 4 dB, from -20 to -16.
    GetNode(1).MouseMoved(At(from + Point{1000, -20}));
    EXPECT_TRUE(bands[1].gain.IsGrabbed());
    // The release is at the starting point, yet the values of the last move stay: a release ends
    // the gesture and sets nothing.
    GetNode(1).MouseUp(At(from));
    EXPECT_FALSE(bands[1].gain.IsGrabbed() || bands[1].frequency.IsGrabbed());
    EXPECT_NEAR(bands[1].frequency.GetValue(), 20000, 200);
    EXPECT_NEAR(bands[1].gain.GetValue(), -16, 0.3);
    EXPECT_THAT(selection->GetSelectedBands(), ElementsAre(1));

    // 1000 pixels lead out of the 600 by 300 view from any point in it, so the values must be the
    // exact limits. -1000 goes left and down, to 20 Hz and -30 dB; 1000 goes right and up, to
    // 20000 Hz and 30 dB.
    for (const float way : {-1000.0F, 1000.0F}) {
        GetNode(1).MouseDown(At(GetCentre(1), 1));
        GetNode(1).MouseMoved(At(GetCentre(1) + Point{way, -way}));
        GetNode(1).MouseUp(At(from));
        EXPECT_EQ(bands[1].frequency.GetValue(), way < 0 ? 20 : 20000);
        EXPECT_EQ(bands[1].gain.GetValue(), way < 0 ? -30 : 30);
    }

    // A shape without gain stays at 0 dB.
    bands[0].shape.Set(7);
    Layout();
    EXPECT_NEAR(GetCentre(0).y, magScale->DecibelsToPosition(0), 1);
}

TEST_F(EQNodeTest, ExplainsOnlyWhatIsThere) {
    // Finds the text as the mouse would, at an offset from the centre of the node. A visible child
    // with a text comes first. Otherwise the node's own window is asked about the exact point,
    // since its rectangle also covers empty space that must not explain anything.
    const auto getText = [this](Point fromCentre) {
        const EQNode& node = GetNode(1);
        const Point point = fromCentre + Point{node.GetBounds().width / 2, node.GetBounds().height / 2};
        for (const auto& child : node.GetChildren())
            if (child->GetBackingWindow().IsVisible() && child->GetFrame().Contains(point) &&
                !child->GetBackingWindow().GetToolTip().IsEmpty())
                return child->GetBackingWindow().GetToolTip().GetBytes();
        const auto& window = node.GetBackingWindow();
        return window.HasToolTipAt({int(point.x), int(point.y)}) ? window.GetToolTip().GetBytes() : "";
    };
    constexpr const char* body = "Adjusts frequency and gain for this filter.";
    bands[1].q.Set(0); // the handles stand far apart
    for (const bool selects : {false, true}) {
        GetNode(1).SetSelected(selects);
        EXPECT_EQ(getText({0, 0}), body);
        EXPECT_EQ(getText({0, 25}), "");
        EXPECT_EQ(getText({30, 0}), "");
        // At a Q of 0 the handle is 50 pixels from the centre. It has a text only while the node
        // is selected, and the gap at 30 pixels has none in either case.
        EXPECT_EQ(getText({50, 0}), selects ? "Adjusts Q for this filter." : "");
    }
}

TEST_F(EQNodeTest, SetsOnlyWhatMoves) {
    view->SelectOnlyNode(GetNode(1));
    // 1.2345 dB is 6.17 pixels above the line of 0 dB. A value read back from a whole pixel would
    // differ, so an unwanted write can't pass unnoticed.
    const float frequency = 1234.567F, gain = 1.2345F;
    bands[1].frequency.Set(frequency);
    bands[1].gain.Set(gain);
    Layout();
    std::string log;
    const Tracker tracker;
    // Connected before the vertical gesture: the log must stay empty through the drag and the
    // three keys, which may change the gain alone.
    Controller::LogValues(tracker, bands[1].frequency, log);
    const Point from = GetCentre(1);
    GetNode(1).MouseDown(At(from, 1));
    for (const float way : {3.0F, 6.0F})
        GetNode(1).MouseMoved(At(from + Point{0, way}));
    GetNode(1).MouseUp(At(from));
    for (const std::uint32_t key : {38U, 40U, 40U})
        GetNode(1).KeyDown(KeyInput({key}));
    EXPECT_EQ(log, "");
    EXPECT_NE(bands[1].gain.GetValue(), gain);
    bands[1].gain.Set(gain); // between two rows of pixels, where setting it again would change it
    Layout();
    log.clear();
    Controller::LogValues(tracker, bands[1].gain, log);
    GetNode(1).KeyDown(KeyInput({39}));
    EXPECT_GT(bands[1].frequency.GetValue(), frequency);
    // Both parameters write to the same log by now. The frequency has changed, so a single space
    // leaves no room for an entry of the gain.
    EXPECT_EQ(std::ranges::count(log, ' '), 1);
}

TEST_F(EQNodeTest, HoldsOneGestureForEachSelectedBand) {
    view->SelectNode(GetNode(0));
    view->SelectNode(GetNode(1));
    const Point from = GetCentre(0);
    GetNode(0).MouseDown(At(from, 1));
    GetNode(0).MouseMoved(At(from + Point{5, 5}));
    EXPECT_TRUE(bands[0].gain.IsGrabbed() && bands[1].gain.IsGrabbed());
    // A press that is lost, not released, must free both bands too, or their parameters would stay
    // grabbed.
    GetNode(0).MouseUp(LostPress(ModifierEvent()));
    EXPECT_FALSE(bands[0].gain.IsGrabbed() || bands[1].gain.IsGrabbed());
}

TEST_F(EQNodeTest, AddsAndRemovesBands) {
    view->SelectOnlyNode(GetNode(1));
    EXPECT_TRUE(view->KeyDown(KeyInput({46})));
    EXPECT_FALSE(bands[1].shown.GetValue() || bands[1].enabled.GetValue());
    EXPECT_EQ(view->GetNodes().size(), 2U);
    // Removal has cleared both switches of band 1, which makes it the first free one. Adding a
    // node takes it again, turns it on and sets the gain from the given height.
    EXPECT_EQ(view->AddNode(300.0F, static_cast<float>(magScale->DecibelsToPosition(0))), 1);
    EXPECT_TRUE(bands[1].shown.GetValue() && bands[1].enabled.GetValue());
    EXPECT_EQ(bands[1].gain.GetValue(), 0);
    // The learned band never gets a node.
    EXPECT_EQ(view->AddNode(), std::nullopt);
    EXPECT_EQ(view->GetNodes().size(), 3U);
}

TEST_F(EQNodeTest, SetsTheWidthOfABand) {
    EQNode& node = GetNode(1);
    view->SelectOnlyNode(node);
    const Point centre = GetCentre(1);
    bands[1].q.Set(0);
    // The press takes the handle where a Q of 0 puts it, 50 pixels out. Moving inwards raises Q,
    // and at 17.75 pixels it has reached its maximum of 20.
    node.MouseDown(At(centre + Point{50, 0}, 1));
    node.MouseMoved(At(centre + Point{17.75F, 0}));
    node.MouseUp(At(centre + Point{17.75F, 0}));
    EXPECT_EQ(bands[1].q.GetValue(), 20);
    EXPECT_TRUE(node.KeyDown(CompositeEvent<KeyboardEvent, ModifierEvent>({39}, {Modifiers::Option})));
    EXPECT_LT(bands[1].q.GetValue(), 20);
    // The corner of the node's rectangle lets the mouse through although the point is inside its
    // bounds.
    EXPECT_FALSE(node.HitTest({2, 2}));
    EXPECT_TRUE(node.HitTest({61, 31}));

    // A double click on the spot resets the band.
    for (const std::uint32_t clicks : {1U, 2U}) {
        node.MouseDown(At(centre, clicks));
        node.MouseUp(At(centre));
    }
    // Both are the defaults given in Band; Q had been moved away from 1 by the steps above.
    EXPECT_EQ(bands[1].q.GetValue(), 1);
    EXPECT_EQ(bands[1].gain.GetValue(), 6);

    // Neither two fingers sideways nor a drag of the node touch the width.
    std::string log;
    const Tracker tracker;
    Controller::LogValues(tracker, bands[1].q, log);
    node.ScrollWheel(WheelInput({80, 0}, {}));
    node.MouseDown(At(centre, 1));
    node.MouseMoved(At(centre + Point{30, 0}));
    node.MouseUp(At(centre + Point{30, 0}));
    EXPECT_EQ(log, "");
}

TEST_F(EQNodeTest, LooksLikeANode) {
    view->SelectOnlyNode(GetNode(1));
    bands[2].enabled.Set(false);
    for (const int scale : {1, 2}) {
        const ViewPicture picture(*view, scale);
        picture.Write("nodes-" + std::to_string(scale));
        const Point centre = GetCentre(1);
        // The same coordinates serve for both scales, because the picture is asked for points of
        // the view and not for its own pixels.
        EXPECT_EQ(picture.At(static_cast<int>(centre.x) + 7, static_cast<int>(centre.y)), 0xEBEBEBU);
        EXPECT_EQ(picture.At(static_cast<int>(GetCentre(2).x) + 6, static_cast<int>(GetCentre(2).y)),
                  0x13161AU);
    }
}

TEST_F(EQNodeTest, TellsTheCurvesWhatChanged) {
    // Returns its input as if it were coefficients, so that the numbers at the end show which
    // design reached it.
    EQCurveViewReporterImpl reporter({.coefficientDesigner =
                                          [](const EQBandDesign& design, DSP::IIRDesign&) {
                                              return DSP::FilterResponseSpec{
                                                  {design.frequency, design.gain, design.q, 1}};
                                          }},
                                     *controller, *selection);
    std::vector<std::string> heard;
    const Tracker tracker;
    reporter.GetBandChangedSignal().Connect(
        tracker, [&](int band) { heard.push_back("band " + std::to_string(band)); });
    reporter.GetCompositeChangedSignal().Connect(tracker, [&](int) { heard.push_back("composite"); });
    reporter.GetBandActiveChangedSignal().Connect(
        tracker, [&](int, bool active) { heard.push_back(active ? "on" : "off"); });
    reporter.GetBandSelectionChangedSignal().Connect(tracker,
                                                     [&](int, bool) { heard.push_back("selection"); });
    bands[1].gain.Set(3);
    // Setting the same value again must stay silent. The four entries expected below come from the
    // first change of gain and from the shape, two each.
    bands[1].gain.Set(3);
    bands[1].shape.Set(2);
    EXPECT_THAT(heard, ElementsAre("band 1", "composite", "band 1", "composite"));
    heard.clear();
    bands[1].enabled.Set(false);
    // The band is off by now, so its own curve changes but the composite doesn't: "band 1" comes
    // without "composite" after it.
    bands[1].q.Set(5);
    selection->SetSelectedBands({2});
    EXPECT_THAT(heard, ElementsAre("band 1", "composite", "off", "band 1", "selection"));
    EXPECT_TRUE(reporter.IsCompositeBandFlat(1));
    EXPECT_TRUE(reporter.CompositeMatchesBand(0));
    DSP::IIRDesign design(48000);
    EXPECT_THAT(reporter.GetBandCoefficients(1, design).sections, ElementsAre(1000, 3, 5, 1));
    // A band that is off adds nothing to the composite, so it has no sections there, though its
    // own curve still has them.
    EXPECT_THAT(reporter.GetCompositeBandCoefficients(1, design).sections, ElementsAre());
}

} // namespace Drovel
