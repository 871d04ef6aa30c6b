// Draws the response of an equaliser: a curve for each band, one for all together, and phase and delays.
#pragma once

#include "Kelvane/Audio/EQCurveColorPalette.h"
#include "Kelvane/CurveView.h"

#include <array>
#include <cstddef>
#include <memory>
#include <vector>

namespace Kelvane {

class EQCurveView;
class EQCurveViewReporter;
class SpectrumViewServices;

namespace EQCurveViewProperties {

// Default of the centerline, of the three extra curves, and of the composite's fill and gradient
// colours.
inline constexpr Color white{1, 1, 1, 1};

// Hands its value on to the composite curve.
template <typename P, PropertyText name, typename CurveProperty>
struct ForComposite : PropertyDefinition<P, typename CurveProperty::Type, name> {
    // Takes over the curve's own default, so the composite looks like a plain CurveView until a
    // value is set. A derived property can hide this with its own Default, as the fill colour
    // does.
    static Parsed<typename CurveProperty::Value> Default() { return CurveProperty::Default(); }

    // A body needs the complete EQCurveView, which is only declared so far, so it has to follow
    // the class.
    static void Changed(EQCurveView& view);
};

// Hands its value on to the curves of all bands.
template <typename P, PropertyText name, typename CurveProperty>
struct ForBands : PropertyDefinition<P, BoolPropertyType, name> {
    // True whatever the default of CurveProperty is: bands are drawn and filled until the user
    // turns that off.
    static Parsed<bool> Default() { return {true, {}}; }

    static void Changed(EQCurveView& view);
};

// Shows one of the curves besides the magnitude, numbered as in EQCurveView::Extra.
template <typename P, PropertyText name, std::size_t extra>
struct DisplayExtra : PropertyDefinition<P, BoolPropertyType, name> {
    static void Changed(EQCurveView& view);
};

// The number means the same curve as in DisplayExtra: 0 the phase response, 1 the phase delay, 2
// the group delay.
template <typename P, PropertyText name, std::size_t extra>
struct ExtraLineColor : PropertyDefinition<P, ColorPropertyType, name> {
    static Parsed<Color> Default() { return {white, {}}; }

    static void Changed(EQCurveView& view);
};

// For all curves.
struct AntiAlias : PropertyDefinition<AntiAlias, BoolPropertyType, "Antialias"> {
    static void Changed(EQCurveView& view);
};

// A line at 0 dB.
struct DrawCenterline : PropertyDefinition<DrawCenterline, BoolPropertyType, "Draw Centerline">,
                        DisplayProperty {};

// None of the three centerline properties declares a Changed of its own, as there is no child
// curve to hand the value to.
struct CenterlineColor : PropertyDefinition<CenterlineColor, ColorPropertyType, "Centerline Color">,
                         DisplayProperty {
    static Parsed<Color> Default() { return {white, {}}; }
};

struct CenterlineStrokeWidth
    : PropertyDefinition<CenterlineStrokeWidth, FloatPropertyType, "Centerline Stroke Width">,
      DisplayProperty {
    static Parsed<float> Default() { return {1.5f, {}}; }
};

// Each property passes itself as P and so is a type of its own with its own name, while the
// handler is written once in the base.
struct DrawCompositeCurve
    : ForComposite<DrawCompositeCurve, "Draw Composite Curve", CurveViewProperties::DrawCurve> {};

struct FillCompositeCurve
    : ForComposite<FillCompositeCurve, "Fill Composite Curve", CurveViewProperties::FillCurve> {};

struct CompositeCurveLineColor
    : ForComposite<CompositeCurveLineColor, "Composite Curve Line Color", CurveViewProperties::LineColor> {};

struct CompositeCurveFillColor
    : ForComposite<CompositeCurveFillColor, "Composite Curve Fill Color", CurveViewProperties::FillColor> {
    static Parsed<Color> Default() { return {white, {}}; }
};

struct CompositeCurveGradientColor
    : ForComposite<CompositeCurveGradientColor, "Composite Curve Gradient Color",
                   CurveViewProperties::GradientColor> {
    static Parsed<Color> Default() { return {white, {}}; }
};

struct CompositeCurveGradientMode : ForComposite<CompositeCurveGradientMode, "Composite Curve Gradient Mode",
                                                 CurveViewProperties::GradientMode> {};

struct CompositeCurveStrokeWidth : ForComposite<CompositeCurveStrokeWidth, "Composite Curve Stroke Width",
                                                CurveViewProperties::StrokeWidth> {};

struct DrawFilterCurves : ForBands<DrawFilterCurves, "Draw Filter Curves", CurveViewProperties::DrawCurve> {};

struct FillFilterCurves : ForBands<FillFilterCurves, "Fill Filter Curves", CurveViewProperties::FillCurve> {};

// The bands take the palettes in turn; without any, they are drawn in the built-in greys.
struct FilterCurvesColorPalette
    : PropertyDefinition<FilterCurvesColorPalette, EQCurveColorPalettesPropertyType,
                         "Filter Curves Color Palette"> {
    static void Changed(EQCurveView& view);
};

struct CompositeCurveDashIntervals
    : ForComposite<CompositeCurveDashIntervals, "Composite Curve Line Dash Intervals",
                   CurveViewProperties::DashIntervals> {};

// EQCurveView::Extra comes later and is private, so its values appear here as plain numbers.
// Whoever reorders that enum must change these three and the three line colours below with it.
struct DisplayPhaseResponse : DisplayExtra<DisplayPhaseResponse, "Display Phase Response", 0> {};

struct DisplayPhaseDelay : DisplayExtra<DisplayPhaseDelay, "Display Phase Delay", 1> {};

struct DisplayGroupDelay : DisplayExtra<DisplayGroupDelay, "Display Group Delay", 2> {};

struct PhaseResponseCurveLineColor
    : ExtraLineColor<PhaseResponseCurveLineColor, "Phase Response Curve Line Color", 0> {};

struct PhaseDelayCurveLineColor
    : ExtraLineColor<PhaseDelayCurveLineColor, "Phase Delay Curve Line Color", 1> {};

struct GroupDelayCurveLineColor
    : ExtraLineColor<GroupDelayCurveLineColor, "Group Delay Curve Line Color", 2> {};

using All =
    PropertyList<AntiAlias, DrawCenterline, CenterlineColor, CenterlineStrokeWidth, DrawCompositeCurve,
                 FillCompositeCurve, CompositeCurveLineColor, CompositeCurveFillColor,
                 CompositeCurveGradientColor, CompositeCurveGradientMode, CompositeCurveStrokeWidth,
                 DrawFilterCurves, FillFilterCurves, FilterCurvesColorPalette, CompositeCurveDashIntervals,
                 DisplayPhaseResponse, DisplayPhaseDelay, DisplayGroupDelay, PhaseResponseCurveLineColor,
                 PhaseDelayCurveLineColor, GroupDelayCurveLineColor>;

} // namespace EQCurveViewProperties

// The children, back to front: the bands, the extra curves, the composite. The services' frequency scale must
// have as many columns as the view is wide before the view is laid out.
class EQCurveView : public View,
                    public HasPropertiesBase,
                    public HasProperties<EQCurveView, EQCurveViewProperties::All>,
                    public Trackable {
public:
    explicit EQCurveView(const Rect& viewFrame = {});
    ~EQCurveView() override;

    // Call it once, before the first layout.
    void Initialize(std::shared_ptr<SpectrumViewServices> newServices,
                    std::shared_ptr<EQCurveViewReporter> newReporter);

    void UpdateBandColors(int band);
    // Recomputes all curves.
    void RefreshAll();

    void Draw(DrawContext& context, const Rect& viewBounds) override;

protected:
    // Values hold one number for each column, so after a change of width the old ones no longer
    // fit and must be computed anew.
    void layoutChildren() override;

private:
    // Befriends every specialization, so a further composite property needs no friend line of its
    // own.
    template <typename P, PropertyText name, typename CurveProperty>
    friend struct EQCurveViewProperties::ForComposite;
    template <typename P, PropertyText name, typename CurveProperty>
    friend struct EQCurveViewProperties::ForBands;
    template <typename P, PropertyText name, std::size_t extra>
    friend struct EQCurveViewProperties::DisplayExtra;
    template <typename P, PropertyText name, std::size_t extra>
    friend struct EQCurveViewProperties::ExtraLineColor;
    friend struct EQCurveViewProperties::AntiAlias;
    friend struct EQCurveViewProperties::FilterCurvesColorPalette;

    // Unscoped, so that the names index arrays without a cast. ExtraCount must stay last: it comes
    // out as 3, the size of each array with one place per extra curve.
    enum Extra : std::size_t { PhaseResponse, PhaseDelay, GroupDelay, ExtraCount };

    using Values = std::vector<float>; // one for each column
    using ExtraValues = std::array<Values, ExtraCount>;

    // The reporter's number of bands never changes, so a band's index stays good for as long as
    // the view has the reporter.
    struct Band {
        std::shared_ptr<CurveView> curve;
        Values magnitudes;
        // Indexed by Extra. Check that a curve is on display before reading a column of its
        // values.
        ExtraValues extras; // only those on display
        bool isSelected = false;
        bool isActive = false;
    };

    // The reporter is shared and may outlive the view, so the connections to its signals must end
    // with the view.
    void ConnectReporter();
    // The order of adding is the order of drawing: first the bands, then the extra curves, then
    // the composite, which thus lies on top.
    void AddBandCurve(int band);
    void AddExtraCurves();
    void AddCompositeCurve();

    void UpdateBandCurve(int band);
    // Gains in dB add up column by column: where one band gives +6 and another -2, the composite
    // shows +4.
    void UpdateCompositeCurve();
    // One offset holds for all columns, so it shifts the curve without changing its shape: a delay
    // of 0.005 s with an offset of 0.002 s is shown as 0.003 s.
    void UpdateGroupDelayOffset();
    void ShowExtra(std::size_t extra);

    // The length that the Values must have to match the frequency scale.
    std::size_t GetColumnCount() const;
    // In the order of Extra: true, false, true means that the phase response and the group delay
    // are on display.
    std::array<bool, ExtraCount> GetDisplayed() const;
    float GetZeroLine() const;
    void ShowMagnitudes(CurveView& curve, const Values& magnitudes) const;
    // Can be const although it changes a child: the constness of the view doesn't reach through
    // the shared pointers.
    void ShowExtraValues(std::size_t extra, const Values& values) const;

    // This and the reporter are null until Initialize, so code that can run earlier, such as a
    // property's handler, must allow for that.
    std::shared_ptr<SpectrumViewServices> services;
    std::shared_ptr<EQCurveViewReporter> reporter;
    std::vector<Band> bands;
    std::array<std::shared_ptr<CurveView>, ExtraCount> extraCurves;
    // Once this is set, the curves of the bands and the extras exist, too.
    std::shared_ptr<CurveView> compositeCurve; // the last to be made
    Rect lastFrame;
};

} // namespace Kelvane
