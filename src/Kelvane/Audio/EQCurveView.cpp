/*
 * Draws an equaliser's response as child curves: one for each band, one for their sum, and three
 * for phase, phase delay and group delay. Initialize builds the curves and connects the reporter,
 * which supplies bands and their states, and the services, which supply scales and compute
 * responses. From then on, signals, property changes and new frames lead to the update methods.
 * Each band keeps its computed values, one per column of the view, and the composite reuses them
 * where it can, so a band has to be updated before the composite. Until Initialize has run there
 * are no curves, and changed properties are only read when the curves are made.
 */
#include "Kelvane/Audio/EQCurveView.h"

#include "Canvas/UI/Meters/MagScale.h"
#include "Canvas/UI/Window.h"
#include "Kelvane/Audio/EQCurveViewReporter.h"
#include "Kelvane/Audio/SpectrumViewServices.h"
#include "Kelvane/DrawContext.h"

#include <utility>

namespace Kelvane {

namespace {

namespace Properties = EQCurveViewProperties;
namespace Curve = CurveViewProperties;

constexpr float degreesPerRadian = 57.295776f;

// The curves' default, half the stroke width, would show corners.
constexpr float curveTolerance = 0.05f;

// The four greys follow the order of EQCurveColorPalette::GetState: enabled 0.75, enabled and
// selected 1, disabled 0.25, disabled and selected 0.5.
EQCurveColorPalette MakeGreys() {
    constexpr std::array<float, 4> brightness{0.75f, 1, 0.25f, 0.5f};
    EQCurveColorPalette palette;
    palette.strokeWidth.fill(1.5f);
    for (std::size_t state = 0; state < brightness.size(); ++state) {
        const float grey = brightness[state];
        palette.lineColor[state] = palette.fillColor[state] =
            palette.gradientColor[state] = {grey, grey, grey, 1};
    }
    return palette;
}

// Used by UpdateBandColors as long as the property holds no palettes.
const EQCurveColorPalette builtInPalette = MakeGreys();

// Pinned to all edges, a curve covers the whole view, so column numbers and scale positions
// computed for the view hold within the curve too.
std::shared_ptr<CurveView> MakeCurve() {
    auto curve = MakeView<CurveView>(DefaultFrame);
    curve->GetFlex().SetFlexPosition(FlexPosition::Absolute);
    curve->GetFlex().SetPosition(FlexEdge::All, 0);
    return curve;
}

// Spares the curve a redraw for the same value.
template <typename P>
void Update(CurveView& curve, const typename P::Value& value) {
    if (GetProperty<P>(curve) != value)
        SetProperty<P>(curve, value);
}

// Adds only the columns both have, so a shorter or empty list leaves the rest of the sum as it is.
void AddTo(std::vector<float>& sum, const std::vector<float>& values) {
    const std::size_t count = std::min(sum.size(), values.size());
    for (std::size_t column = 0; column < count; ++column)
        sum[column] += values[column];
}

// The index of a value is its x. Three values give points at x = 0, 1, 2 and a last one at 3 that
// repeats the third's height; no values give no points.
template <typename ToPosition>
std::vector<Point> MakePoints(const std::vector<float>& values, const ToPosition& toPosition) {
    std::vector<Point> points;
    points.reserve(values.size() + 1);
    for (const float value : values)
        points.push_back({static_cast<float>(points.size()), static_cast<float>(toPosition(value))});
    if (!points.empty()) // through the last column, to the edge
        points.push_back({static_cast<float>(points.size()), points.back().y});
    return points;
}

// Fixes what the indices of the extras mean. The colours in AddExtraCurves and the flags in
// GetDisplayed have to keep the same order.
template <typename Extras>
DSP::FilterResponseEvaluator::Outputs MakeOutputs(Extras& extras) {
    return {.phase = extras[0], .phaseDelay = extras[1], .groupDelay = extras[2]};
}

} // namespace

template <typename P, PropertyText name, typename CurveProperty>
void Properties::ForComposite<P, name, CurveProperty>::Changed(EQCurveView& view) {
    // Without a composite curve nothing is lost: AddCompositeCurve reads the properties when it
    // makes one.
    if (view.compositeCurve)
        Update<CurveProperty>(*view.compositeCurve, GetProperty<P>(view));
    view.SetNeedsDisplay();
}

template <typename P, PropertyText name, typename CurveProperty>
void Properties::ForBands<P, name, CurveProperty>::Changed(EQCurveView& view) {
    for (const auto& band : view.bands)
        Update<CurveProperty>(*band.curve, GetProperty<P>(view));
    view.SetNeedsDisplay();
}

template <typename P, PropertyText name, std::size_t extra>
void Properties::DisplayExtra<P, name, extra>::Changed(EQCurveView& view) {
    // Values are computed only for displayed extras, so one that has just been switched on needs a
    // full refresh before it has anything to show.
    view.ShowExtra(extra);
    view.RefreshAll();
    view.SetNeedsDisplay();
}

template <typename P, PropertyText name, std::size_t extra>
void Properties::ExtraLineColor<P, name, extra>::Changed(EQCurveView& view) {
    if (view.extraCurves[extra])
        SetProperty<Curve::LineColor>(*view.extraCurves[extra], GetProperty<P>(view));
    view.SetNeedsDisplay();
}

void Properties::AntiAlias::Changed(EQCurveView& view) {
    const bool antiAlias = GetProperty<AntiAlias>(view);
    for (const auto& band : view.bands)
        Update<Curve::AntiAlias>(*band.curve, antiAlias);
    // Initialize makes the extra curves before the composite, so once this one exists, the others
    // can be dereferenced as well.
    if (view.compositeCurve) {
        Update<Curve::AntiAlias>(*view.compositeCurve, antiAlias);
        for (const auto& curve : view.extraCurves)
            Update<Curve::AntiAlias>(*curve, antiAlias);
    }
    view.SetNeedsDisplay();
}

void Properties::FilterCurvesColorPalette::Changed(EQCurveView& view) {
    for (std::size_t band = 0; band < view.bands.size(); ++band)
        view.UpdateBandColors(static_cast<int>(band));
    view.SetNeedsDisplay();
}

EQCurveView::EQCurveView(const Rect& viewFrame)
    : View(viewFrame), HasProperties<EQCurveView, Properties::All>(*this) {}

EQCurveView::~EQCurveView() = default;

// Call it before the view is laid out with a new frame or receives signals. The bands get their
// selection first, because AddBandCurve already picks colours by it.
void EQCurveView::Initialize(std::shared_ptr<SpectrumViewServices> newServices,
                             std::shared_ptr<EQCurveViewReporter> newReporter) {
    services = std::move(newServices);
    reporter = std::move(newReporter);
    lastFrame = GetFrame();
    bands.resize(static_cast<std::size_t>(reporter->GetNumBands()));
    for (const int band : reporter->GetSelectedBands())
        bands.at(static_cast<std::size_t>(band)).isSelected = true;
    for (std::size_t band = 0; band < bands.size(); ++band)
        AddBandCurve(static_cast<int>(band));
    AddExtraCurves();
    AddCompositeCurve();
    ConnectReporter();
    UpdateGroupDelayOffset();
}

// A band's change redraws only that band; the composite waits for its own signal. As it may reuse
// the band's stored values, it shows the change only if the band's signal came first.
void EQCurveView::ConnectReporter() {
    const auto getBand = [this](int band) -> Band& { return bands.at(static_cast<std::size_t>(band)); };
    reporter->GetBandChangedSignal().Connect(*this, [this](int band) { UpdateBandCurve(band); });
    reporter->GetCompositeChangedSignal().Connect(*this, [this](int) { UpdateCompositeCurve(); });
    reporter->GetBandVisibilityChangedSignal().Connect(*this, [getBand](int band, bool visible) {
        getBand(band).curve->GetBackingWindow().SetVisible(visible);
    });
    reporter->GetBandActiveChangedSignal().Connect(*this, [this, getBand](int band, bool active) {
        // Recolours only if the state really differs, so repeated signals cost nothing. The new
        // state is stored before UpdateBandColors reads it.
        if (std::exchange(getBand(band).isActive, active) != active)
            UpdateBandColors(band);
    });
    reporter->GetBandSelectionChangedSignal().Connect(*this, [this, getBand](int band, bool selected) {
        if (std::exchange(getBand(band).isSelected, selected) != selected)
            UpdateBandColors(band);
    });
    reporter->GetGroupDelayOffsetChangedSignal().Connect(*this, [this] { UpdateGroupDelayOffset(); });
    services->GetChangedSignal().Connect(*this, [this] { RefreshAll(); });
}

void EQCurveView::AddBandCurve(int index) {
    Band& band = bands[static_cast<std::size_t>(index)];
    band.curve = MakeCurve();
    SetProperty<Curve::AntiAlias>(*band.curve, GetProperty<Properties::AntiAlias>(*this));
    SetProperty<Curve::FillCurve>(*band.curve, GetProperty<Properties::FillFilterCurves>(*this));
    // Visibility affects only the band's own curve. UpdateCompositeCurve doesn't ask for it, so a
    // hidden band still counts if the reporter doesn't call it flat there.
    band.curve->GetBackingWindow().SetVisible(reporter->IsBandVisible(index));
    band.isActive = reporter->IsBandActive(index);
    // Does nothing while the view has no width; layoutChildren catches up when the frame changes.
    UpdateBandCurve(index);
    UpdateBandColors(index);
    AddChild(band.curve);
}

void EQCurveView::AddExtraCurves() {
    const Color colors[] = {GetProperty<Properties::PhaseResponseCurveLineColor>(*this),
                            GetProperty<Properties::PhaseDelayCurveLineColor>(*this),
                            GetProperty<Properties::GroupDelayCurveLineColor>(*this)};
    for (std::size_t extra = 0; extra < ExtraCount; ++extra) {
        // The curve has to be in extraCurves before ShowExtra runs, which looks it up there and
        // skips an empty entry.
        const auto curve = extraCurves[extra] = MakeCurve();
        SetProperty<Curve::AntiAlias>(*curve, GetProperty<Properties::AntiAlias>(*this));
        SetProperty<Curve::LineColor>(*curve, colors[extra]);
        // The extras take their width from the composite curve's property; the dashes tell them
        // apart from it.
        SetProperty<Curve::StrokeWidth>(*curve, GetProperty<Properties::CompositeCurveStrokeWidth>(*this));
        SetProperty<Curve::DashIntervals>(*curve, Values{2, 2});
        ShowExtra(extra);
        AddChild(curve);
    }
}

void EQCurveView::AddCompositeCurve() {
    const auto curve = MakeCurve();
    SetProperty<Curve::AntiAlias>(*curve, GetProperty<Properties::AntiAlias>(*this));
    SetProperty<Curve::DrawCurve>(*curve, GetProperty<Properties::DrawCompositeCurve>(*this));
    SetProperty<Curve::FillCurve>(*curve, GetProperty<Properties::FillCompositeCurve>(*this));
    SetProperty<Curve::LineColor>(*curve, GetProperty<Properties::CompositeCurveLineColor>(*this));
    SetProperty<Curve::FillColor>(*curve, GetProperty<Properties::CompositeCurveFillColor>(*this));
    SetProperty<Curve::GradientColor>(*curve, GetProperty<Properties::CompositeCurveGradientColor>(*this));
    SetProperty<Curve::GradientMode>(*curve, GetProperty<Properties::CompositeCurveGradientMode>(*this));
    SetProperty<Curve::StrokeWidth>(*curve, GetProperty<Properties::CompositeCurveStrokeWidth>(*this));
    // Set only when the curve has all its properties. RefreshAll takes it as the sign that all the
    // curves exist.
    compositeCurve = curve;
    AddChild(curve);
}

// Drops the fraction: a width of 300.7 gives 300 columns, and a negative one gives none.
std::size_t EQCurveView::GetColumnCount() const {
    return static_cast<std::size_t>(std::max(0.f, GetFrame().width));
}

std::array<bool, EQCurveView::ExtraCount> EQCurveView::GetDisplayed() const {
    return {GetProperty<Properties::DisplayPhaseResponse>(*this),
            GetProperty<Properties::DisplayPhaseDelay>(*this),
            GetProperty<Properties::DisplayGroupDelay>(*this)};
}

void EQCurveView::ShowExtra(std::size_t extra) {
    if (extraCurves[extra])
        extraCurves[extra]->GetBackingWindow().SetVisible(GetDisplayed()[extra]);
}

float EQCurveView::GetZeroLine() const {
    // Before Initialize there is no scale, yet Draw may already ask for the line, so it then lies
    // at 0.
    return services ? static_cast<float>(services->GetMagScale().ValueToPosition(0)) : 0;
}

void EQCurveView::ShowMagnitudes(CurveView& curve, const Values& magnitudes) const {
    curve.SetPoints(
        MakePoints(magnitudes, [&](float value) { return services->GetMagScale().ValueToPosition(value); }),
        curveTolerance);
}

// Phase goes from radians to degrees, so 1.5708 is shown at about 90. Both delays share the other
// scale and are multiplied by a million, so 0.002 is shown at 2000. Without a scale all the points
// lie at 0.
void EQCurveView::ShowExtraValues(std::size_t extra, const Values& values) const {
    const bool isPhase = extra == PhaseResponse;
    const UI::MagScale* const scale = isPhase ? services->GetPhaseScale() : services->GetDelayScale();
    extraCurves[extra]->SetPoints(MakePoints(values,
                                             [&](float value) {
                                                 const float shown =
                                                     isPhase ? value * degreesPerRadian : value * 1000 * 1000;
                                                 return scale ? scale->ValueToPosition(shown, true) : 0;
                                             }),
                                  curveTolerance);
}

// Computes the band's values at the current width, keeps them for the composite and shows the
// magnitudes. The extras are only stored, since they are drawn just as sums over the bands.
void EQCurveView::UpdateBandCurve(int index) {
    if (!(GetFrame().width > 0))
        return;
    Band& band = bands.at(static_cast<std::size_t>(index));
    const std::size_t columns = GetColumnCount();
    if (reporter->IsBandFlat(index)) {
        // Two points are enough to draw a flat band, but the stored magnitudes still need a zero
        // for each column.
        band.magnitudes.assign(columns, 0);
        band.curve->SetPoints({{0, GetZeroLine()}, {GetFrame().width, GetZeroLine()}});
        return;
    }
    const auto displayed = GetDisplayed();
    // An empty list marks an extra that isn't displayed; the composite skips it by its size.
    for (std::size_t extra = 0; extra < ExtraCount; ++extra)
        band.extras[extra].resize(displayed[extra] ? columns : 0);
    services->ComputeFilterResponse(reporter->GetBandCoefficients(index, services->GetFilterDesigner()),
                                    band.magnitudes, MakeOutputs(band.extras),
                                    reporter->GetBandFrequency(index));
    ShowMagnitudes(*band.curve, band.magnitudes);
}

// Bands take the palettes in turn: with three palettes, band 4 gets palette 1. Call it whenever
// the band's active or selected state has changed.
void EQCurveView::UpdateBandColors(int index) {
    const Band& band = bands.at(static_cast<std::size_t>(index));
    const auto palettes = GetProperty<Properties::FilterCurvesColorPalette>(*this);
    const auto& palette =
        palettes.empty() ? builtInPalette : palettes[static_cast<std::size_t>(index) % palettes.size()];
    const std::size_t state = EQCurveColorPalette::GetState(band.isActive, band.isSelected);
    const float width = palette.strokeWidth[state];
    // A width of 0 turns off the line even if the property asks for it; the fill is left alone.
    SetProperty<Curve::DrawCurve>(*band.curve, width > 0 && GetProperty<Properties::DrawFilterCurves>(*this));
    SetProperty<Curve::LineColor>(*band.curve, palette.lineColor[state]);
    SetProperty<Curve::FillColor>(*band.curve, palette.fillColor[state]);
    SetProperty<Curve::GradientColor>(*band.curve, palette.gradientColor[state]);
    SetProperty<Curve::GradientMode>(*band.curve, palette.gradientMode[state]);
    SetProperty<Curve::StrokeWidth>(*band.curve, width);
}

// In decibels the bands' responses add up.
void EQCurveView::UpdateCompositeCurve() {
    // The negated test also turns away a width that is not a number.
    if (!(GetFrame().width > 0))
        return;
    const std::size_t columns = GetColumnCount();
    const auto displayed = GetDisplayed();
    // The sum starts at 0 dB in each column, so if all the bands are flat, the curve lies on the
    // zero line. Bands of 3 and -1 dB give 2 dB in that column.
    Values magnitudes(columns), ownMagnitudes;
    ExtraValues extras, ownExtras;
    for (std::size_t extra = 0; extra < ExtraCount; ++extra)
        extras[extra].resize(displayed[extra] ? columns : 0);
    for (std::size_t index = 0; index < bands.size(); ++index) {
        const int band = static_cast<int>(index);
        if (reporter->IsCompositeBandFlat(band))
            continue;
        // Where the composite uses the same filter as the band's own curve, the stored values
        // spare a second computation. Otherwise the band is evaluated again with the composite's
        // coefficients, and its own curve stays untouched.
        const bool isShown = reporter->CompositeMatchesBand(band);
        if (!isShown) {
            ownExtras = extras; // for their sizes
            services->ComputeFilterResponse(
                reporter->GetCompositeBandCoefficients(band, services->GetFilterDesigner()), ownMagnitudes,
                MakeOutputs(ownExtras), reporter->GetCompositeBandFrequency(band));
        }
        AddTo(magnitudes, isShown ? bands[index].magnitudes : ownMagnitudes);
        const ExtraValues& added = isShown ? bands[index].extras : ownExtras;
        // Sums only lists that have a value for each column, which leaves out extras that aren't
        // displayed.
        for (std::size_t extra = 0; extra < ExtraCount; ++extra)
            if (added[extra].size() == columns)
                AddTo(extras[extra], added[extra]);
    }
    ShowMagnitudes(*compositeCurve, magnitudes);
    // A hidden extra keeps its old points; DisplayExtra::Changed refreshes them when it is shown
    // again.
    for (std::size_t extra = 0; extra < ExtraCount; ++extra)
        if (displayed[extra])
            ShowExtraValues(extra, extras[extra]);
}

void EQCurveView::UpdateGroupDelayOffset() { services->SetGroupDelayOffset(reporter->GetGroupDelayOffset()); }

// Runs when a scale, the frame or the displayed extras may have changed, as each moves points or
// alters what is computed.
void EQCurveView::RefreshAll() {
    if (!compositeCurve)
        return;
    // The fills end at 0 dB, and that position moves with the scale.
    const float zeroLine = GetZeroLine();
    for (const Band& band : bands)
        Update<Curve::FillLineHeight>(*band.curve, zeroLine);
    Update<Curve::FillLineHeight>(*compositeCurve, zeroLine);
    for (std::size_t band = 0; band < bands.size(); ++band)
        UpdateBandCurve(static_cast<int>(band));
    // Comes last because it adds up the magnitudes and extras that the loop has just stored.
    UpdateCompositeCurve();
}

// Recomputes only for a new frame, since the number of columns depends on the width. The points
// are derived from this view's frame, so they needn't wait for the children's layout.
void EQCurveView::layoutChildren() {
    if (std::exchange(lastFrame, GetFrame()) != GetFrame())
        RefreshAll();
    View::layoutChildren();
}

void EQCurveView::Draw(DrawContext& context, const Rect&) {
    if (!GetProperty<Properties::DrawCenterline>(*this))
        return;
    context.strokeWidth = GetProperty<Properties::CenterlineStrokeWidth>(*this);
    context.strokeColor = GetProperty<Properties::CenterlineColor>(*this);
    // Runs at 0 dB across the full width, at the same height as the curve of a flat band.
    context.DrawLine({0, GetZeroLine()}, {GetFrame().width, GetZeroLine()});
}

} // namespace Kelvane
