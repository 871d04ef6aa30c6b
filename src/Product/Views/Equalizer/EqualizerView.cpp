/*
 * Builds a stack of views in which one equaliser's spectrum, rulers, band curves and band nodes
 * lie over each other. CreateSpectrumView makes the lowest of them and SetController hangs most of
 * the others on it, so the calls must come in that order. Spectrum, grid, frequency ruler, curves
 * and nodes share one frequency scale; levels have two scales, one for the spectrum and one for
 * the bands' gains. layoutChildren fits the scales to the size of the view, and
 * ViewDidMoveToWindow connects the spectrum to its audio data.
 */
#include "Product/Views/Equalizer/EqualizerView.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Meters/SmoothMultiSpectrumUI.h"
#include "DSP/Shared/EqualizerIIR/BandFilterDesign.h"
#include "Fennick/View.h"
#include "Kelvane/Audio/Drovel/EQCurveViewReporterImpl.h"
#include "Kelvane/Audio/Drovel/EQNodeViewDelegate.h"
#include "Kelvane/Audio/EQCurveView.h"
#include "Kelvane/Audio/Nodes/NodeView.h"
#include "Kelvane/Audio/RulerView.h"
#include "Kelvane/Audio/SpectrumViewServices.h"
#include "Kelvane/Grid.h"
#include "Kelvane/Pane.h"
#include "Kelvane/SkiaSupport.h"
#include "Product/DSP/Equalizer/OrvelReverbEqualizer.h"
#include "Product/Views/Equalizer/AxisScale.h"
#include "Product/Views/Equalizer/EqualizerViewController.h"
#include "Product/Views/Placement.h"
#include "Product/Views/UIStyle.h"

#include <cassert>

namespace OrvelReverb {

namespace {

using Kelvane::MakeView, Kelvane::SetProperty;

// Only the spectrum's level scale uses this; curves, nodes and the level ruler take the gain range
// of the bands.
constexpr value_range<float> spectrumRange{-120, 40}; // dB
// Both the grid's vertical lines and the labels of the frequency ruler come from this list, so a
// value added here gets a line and a label.
const std::vector<float> frequencyLabels{100, 300, 1000, 3000, 10000};
const std::vector<float> gainLabels{-24, -6, 12};

// Used in two places that must agree: the spectrum is made with this name as its stream, and the
// path to its data ends in it.
const String streamName = "SmoothAudioDataStream";

std::shared_ptr<UI::MagScale> MakeMagScale(const char* scaleName, value_range<float> range) {
    auto scale = std::make_shared<UI::MagScale>(scaleName);
    scale->SetRange(range);
    return scale;
}

// Spans the frequencies that a band can have, so the display has a place for each node.
std::shared_ptr<UI::FreqScale> MakeFreqScale() {
    auto scale = std::make_shared<UI::FreqScale>("Freq Scale");
    scale->SetRange(OrvelReverbEqualizer::bandRanges.frequency);
    scale->SetMode(UI::FreqScale::LogPlus20);
    scale->SetSegmentCount(1);
    return scale;
}

Kelvane::DirectionalFloatInterval Ascending(value_range<float> range) {
    return {Kelvane::DirectionalFloatInterval::Direction::Ascending, range.minimum, range.maximum};
}

Kelvane::EQCurveColorPalette GetBandPalette() {
    const auto fill = [](float alpha) { return UIStyle::Silver.WithAlpha(alpha); };
    Kelvane::EQCurveColorPalette palette;
    palette.lineColor.fill({1, 0, 0, 1}); // of no width
    palette.fillColor = {fill(0.03f), fill(0.1f), fill(0.03f), fill(0.1f)};
    palette.gradientColor = {fill(0.1f), fill(0.3f), fill(0.1f), fill(0.3f)};
    palette.gradientMode.fill(Kelvane::CurveViewGradientMode::Proportional);
    return palette;
}

// The curve view's reporter calls this for the response of a band. The band's shape is a number as
// the display has it, which ToBandShape turns into one that the filter design understands, as in
// the controller's ignoresGain.
DSP::FilterResponseSpec DesignBand(const Drovel::EQBandDesign& band, DSP::IIRDesign& design) {
    using namespace DSP::Shared::EqualizerIIR;
    const auto coefficients = DesignBandSections(ToBandShape(band.shape), design, band.frequency, band.gain,
                                                 band.q, band.gainRange, band.qRange);
    DSP::FilterResponseSpec spec;
    // Appends the sections end to end: two of five coefficients each would give ten values, the
    // second section starting at index 5.
    for (const auto& section : coefficients.GetSections())
        spec.sections.insert(spec.sections.end(), section.begin(), section.end());
    return spec;
}

} // namespace

// The cover and the underlay exist from the start, so SetCoverShown and GetSpectrumUnderlay work
// before the rest has been made.
EqualizerView::EqualizerView(const Kelvane::Rect& viewFrame)
    : View(viewFrame),
      freqScale(MakeFreqScale()),
      curveMagScale(MakeMagScale("Mag Scale Curve", OrvelReverbEqualizer::bandRanges.gain)),
      spectrumMagScale(MakeMagScale("Mag Scale Spectrum", spectrumRange)),
      coverPane(MakeView<Kelvane::Pane>()),
      spectrumUnderlay(MakeView<Kelvane::View>()) {
    SetCoverShown(false);
}

EqualizerView::~EqualizerView() {
    // The children use members, and would outlive them.
    for (const auto& child : GetChildren())
        child->RemoveFromParent();
}

void EqualizerView::CreateSpectrumView(int channelCount, const String& streamerName, float sampleRate) {
    assert(!spectrumView && !controller);
    // Kept for ViewDidMoveToWindow, which builds the path to the data from it.
    streamer = streamerName;
    auto spectrum = std::make_unique<UI::SmoothMultiSpectrumUI>(
        nullptr, nullptr, String(), sampleRate, channelCount, std::vector<String>{streamName});
    // Reads the settings and writes them back, so that all but the response keep their values.
    auto& calculator = spectrum->GetCalculator(0);
    auto settings = calculator.GetSettings();
    settings.response = DSP::SmoothSpectrumCalculator::Response::OneSecond;
    calculator.SetSettings(settings);
    // With the shared frequency scale a peak in the spectrum lines up with a node at the same
    // frequency. Its height is measured on the spectrum's own scale.
    spectrum->SetFreqScale(*freqScale);
    spectrum->SetMagScale(*spectrumMagScale);
    spectrum->SetProperty<std::uint32_t>("Line Color 0", Kelvane::MakeSkiaColor(UIStyle::Slate));
    spectrumView = MakeView<SpectrumView>(std::move(spectrum), UIStyle::DefaultViewFrame);
    spectrumView->GetFlex().SetFlexGrow(1);
    AddChild(spectrumView);
}

void EqualizerView::SetController(const std::shared_ptr<EqualizerViewController>& newController) {
    // A second controller would add each layer again, since nothing here takes the old ones away.
    assert(spectrumView && !controller);
    controller = newController;
    SetProperty<Kelvane::PaneProperties::BackgroundColor>(*coverPane, UIStyle::NearBlack.WithAlpha(0.65f));
    coverPane->SetCornerRadius(std::array<float, 4>{5, 5, 0, 0});
    const auto axisLayer = MakeView<Kelvane::View>();
    // The underlay goes in first, so what others put into it stays below the axis layer with its
    // rulers, curves and nodes.
    for (const auto& layer : {spectrumUnderlay, axisLayer}) {
        CoverParent(*layer);
        spectrumView->AddChild(layer);
    }
    AddChild(MakeGrid());
    axisLayer->AddChild(MakeLevelRuler());
    axisLayer->AddChild(MakeFrequencyRuler());
    // From back to front: the nodes lie over the curves, and the cover over both. The cover is
    // converted to the base type because all elements of such a list must have one type.
    for (const auto& layer : {MakeCurveView(), MakeNodeView(), std::shared_ptr<View>(coverPane)}) {
        CoverParent(*layer);
        axisLayer->AddChild(layer);
    }
}

std::shared_ptr<Kelvane::View> EqualizerView::MakeCurveView() const {
    using namespace Kelvane::EQCurveViewProperties;
    auto view = MakeView<Kelvane::EQCurveView>();
    // The services bring the scales and the sample rate, the reporter the bands and the selection.
    // The scales are those that the nodes get too.
    view->Initialize(
        std::make_shared<Kelvane::SpectrumViewServices>(*freqScale, *curveMagScale, controller->sampleRate),
        std::make_shared<Drovel::EQCurveViewReporterImpl>(
            Drovel::EQCurveViewOptions{.coefficientDesigner = DesignBand}, *controller->eqController,
            *controller->selectedBandsController));
    SetProperty<AntiAlias>(*view, true);
    SetProperty<DrawFilterCurves>(*view, true);
    SetProperty<FillFilterCurves>(*view, true);
    // The sum of the bands has a line but no fill. The single bands have fills and lines of no
    // width, which keeps the two apart.
    SetProperty<DrawCompositeCurve>(*view, true);
    SetProperty<FillCompositeCurve>(*view, false);
    SetProperty<CompositeCurveStrokeWidth>(*view, 2);
    SetProperty<CompositeCurveLineColor>(*view, UIStyle::Silver);
    SetProperty<FilterCurvesColorPalette>(*view, {GetBandPalette()});
    return view;
}

// Not const, unlike the other functions that make a view, since it stores the delegate in a
// member.
std::shared_ptr<Kelvane::View> EqualizerView::MakeNodeView() {
    nodeViewDelegate = std::make_shared<Drovel::EQNodeViewDelegate>(
        controller->eqController,
        Drovel::DisplayOptions{.labelMode = 1, .labelFont = UIStyle::DefaultFont12, .nodeSize = 20});
    nodeViewDelegate->InitScales(curveMagScale, freqScale);
    // The curves' reporter has the same object, so nodes and curves agree on which bands are
    // selected.
    nodeViewDelegate->SetSelectedBandsController(controller->selectedBandsController);
    auto view = MakeView<Kelvane::NodeView>();
    view->SetHandlesBackgroundMouse(false);
    view->SetDelegate(nodeViewDelegate);
    return view;
}

std::shared_ptr<Kelvane::View> EqualizerView::MakeGrid() const {
    using namespace Kelvane::GridProperties;
    auto grid = MakeView<Kelvane::Grid>();
    CoverParent(*grid);
    // Only the x axis gets a scale and values, so the grid has no lines for levels.
    SetProperty<XAxisScale>(*grid, MakeAxisScale(*freqScale));
    SetProperty<XAxisValues>(*grid, frequencyLabels);
    SetProperty<XAxisScaleRange>(*grid, Ascending(freqScale->GetRange()));
    SetProperty<VerticalLineColor>(*grid, UIStyle::DarkGrey);
    return grid;
}

// Its numbers are gains of bands: the label 12 belongs to the curves and nodes and can't be read
// as a level of the spectrum behind them.
std::shared_ptr<Kelvane::View> EqualizerView::MakeLevelRuler() const {
    using namespace Kelvane::RulerViewProperties;
    auto ruler = MakeView<Kelvane::RulerView>();
    SetProperty<Orientation>(*ruler, Kelvane::RulerViewOrientation::Right);
    SetProperty<LabelOffset>(*ruler, {-2, 5});
    SetProperty<TextColor>(*ruler, UIStyle::Slate);
    SetProperty<Font>(*ruler, UIStyle::DefaultFont10);
    SetProperty<DirectionalFloatInterval>(*ruler, Ascending(curveMagScale->GetRange()));
    ruler->SetLabelSets({{0.f, gainLabels}});
    auto& item = ruler->GetFlex();
    // Held at the top, bottom and right edges, the ruler is as tall as the display and takes no
    // room from the other layers.
    item.SetFlexPosition(Kelvane::FlexPosition::Absolute);
    item.SetPosition(Kelvane::FlexEdge::Vertical, 0);
    item.SetPosition(Kelvane::FlexEdge::Right, 0);
    item.SetWidth(50);
    return ruler;
}

std::shared_ptr<Kelvane::View> EqualizerView::MakeFrequencyRuler() const {
    using namespace Kelvane::RulerViewProperties;
    auto ruler = MakeView<Kelvane::RulerView>();
    SetProperty<Orientation>(*ruler, Kelvane::RulerViewOrientation::Bottom);
    SetProperty<Units>(*ruler, "Hz");
    SetProperty<UnitMode>(*ruler, Kelvane::RulerViewUnitMode::Axis);
    // Frequencies aren't spaced evenly, so this ruler needs the scale besides the range. The level
    // ruler does with its range alone.
    SetProperty<FloatScale>(*ruler, MakeAxisScale(*freqScale));
    SetProperty<AxisUnitPlacement>(*ruler, Kelvane::RulerViewAxisUnitPlacement::Beginning);
    SetProperty<TextColor>(*ruler, UIStyle::Slate);
    SetProperty<Font>(*ruler, UIStyle::DefaultFont10);
    SetProperty<LabelOffset>(*ruler, {1, -2});
    SetProperty<UnitOffset>(*ruler, {2, -2});
    SetProperty<DirectionalFloatInterval>(*ruler, Ascending(freqScale->GetRange()));
    ruler->SetLabelSets({{0.f, frequencyLabels}});
    auto& item = ruler->GetFlex();
    // The level ruler's layout turned round: full width, at the bottom edge.
    item.SetFlexPosition(Kelvane::FlexPosition::Absolute);
    item.SetPosition(Kelvane::FlexEdge::Horizontal, 0);
    item.SetPosition(Kelvane::FlexEdge::Bottom, 0);
    item.SetHeight(50);
    return ruler;
}

// Changes only the visibility, so the cover keeps its place above the nodes.
void EqualizerView::SetCoverShown(bool isShown) { coverPane->GetBackingWindow().SetVisible(isShown); }

// Uses the spectrum view without a check, so CreateSpectrumView must have run by now. Without a
// frame or its canvas nothing is connected.
void EqualizerView::ViewDidMoveToWindow() {
    const UI::Frame* const uiFrame = GetBackingWindow().GetFrame();
    // For the streamer PreEqualizerSmoothAudioStreamer the path is
    // meter.PreEqualizerSmoothAudioStreamer.SmoothAudioDataStream.
    if (uiFrame && uiFrame->GetCanvas())
        spectrumView->GetHostedWindow().SetProperty<String>("Meter Data Stream Result Delegate",
                                                            "meter." + streamer + "." + streamName);
}

void EqualizerView::layoutChildren() {
    View::layoutChildren();
    // Fractions are cut off: a width of 640.8 gives 640, and one of 0.5 gives 0, which leaves the
    // frequency scale at its last size.
    const int width = static_cast<int>(GetFrame().width);
    const int height = static_cast<int>(GetFrame().height);
    if (width > 0)
        freqScale->SetSize(width);
    // An empty height leaves both level scales as they were. The width has been dealt with by now,
    // since it doesn't depend on the height.
    if (height == 0)
        return;
    curveMagScale->SetSize(height);
    spectrumMagScale->SetSize(height);
}

} // namespace OrvelReverb
