// Draws one curve of points, and the areas between it and a horizontal line.
#pragma once

#include "Kelvane/Property/ColorType.h"
#include "Kelvane/Property/EnumTypes.h"
#include "Kelvane/Property/HasProperties.h"
#include "Kelvane/Property/NumberTypes.h"
#include "Kelvane/Property/PropertyMarkers.h"
#include "Kelvane/Property/TextTypes.h"
#include "Kelvane/Property/VectorType.h"
#include "Kelvane/View.h"
#include "Platform/Graphics/Path.h"

#include <optional>
#include <vector>

namespace Kelvane {

class CurveView;

namespace CurveViewProperties {

// Has the areas between curve and line rebuilt.
struct FillProperty {
    static void Changed(CurveView& view);
};

struct AntiAlias : PropertyDefinition<AntiAlias, BoolPropertyType, "Antialias">, DisplayProperty {};

struct LineColor : PropertyDefinition<LineColor, ColorPropertyType, "Line Color">, DisplayProperty {
    static Parsed<Color> Default() { return {{1, 1, 1, 1}, {}}; }
};

struct FillColor : PropertyDefinition<FillColor, ColorPropertyType, "Fill Color">, DisplayProperty {
    static Parsed<Color> Default() { return {{1, 1, 1, 0.5f}, {}}; }
};

struct GradientColor : PropertyDefinition<GradientColor, ColorPropertyType, "Gradient Color">,
                       DisplayProperty {
    static Parsed<Color> Default() { return {{1, 1, 1, 0.25f}, {}}; }
};

// Mask: one gradient over the view, from the line to both edges. Proportional: one for each area, from the
// line to its far end.
struct GradientMode
    : PropertyDefinition<GradientMode, EnumPropertyType<CurveViewGradientMode>, "Gradient Mode">,
      DisplayProperty {};

struct DrawCurve : PropertyDefinition<DrawCurve, BoolPropertyType, "Draw Curve">, DisplayProperty {
    static Parsed<bool> Default() { return {true, {}}; }
};

struct FillCurve : PropertyDefinition<FillCurve, BoolPropertyType, "Fill Curve">, DisplayProperty {};

// From the view's top edge.
struct FillLineHeight : PropertyDefinition<FillLineHeight, FloatPropertyType, "Fill Line Height">,
                        FillProperty {};

struct FillDirection
    : PropertyDefinition<FillDirection, EnumPropertyType<CurveViewFillDirection>, "Fill Direction">,
      FillProperty {
    static Parsed<CurveViewFillDirection> Default() { return {CurveViewFillDirection::Both, {}}; }
};

struct StrokeWidth : PropertyDefinition<StrokeWidth, FloatPropertyType, "Stroke Width">, DisplayProperty {
    static Parsed<float> Default() { return {1.5f, {}}; }
};

struct DashIntervals : PropertyDefinition<DashIntervals, OptionalProperty<VectorProperty<FloatPropertyType>>,
                                          "Line Dash Intervals">,
                       DisplayProperty {};

using All = PropertyList<AntiAlias, LineColor, FillColor, GradientColor, GradientMode, DrawCurve, FillCurve,
                         FillLineHeight, FillDirection, StrokeWidth, DashIntervals>;

} // namespace CurveViewProperties

class CurveView : public View,
                  public HasPropertiesBase,
                  public HasProperties<CurveView, CurveViewProperties::All> {
public:
    explicit CurveView(const Rect& viewFrame = {});

    // Points are in the view, from left to right: one that isn't to the right of the one before takes its
    // place. Those that stray from a straight line by less than the tolerance (half the present stroke width,
    // if not given) are left out; a single point isn't a curve.
    void SetPoints(std::vector<Point> newPoints, std::optional<float> tolerance = {});

    const std::vector<Point>& GetPoints() const { return points; }

    void Draw(DrawContext& context, const Rect& viewBounds) override;

private:
    friend struct CurveViewProperties::FillProperty;

    void SimplifyPoints(float tolerance);
    void BuildCurve();
    void BuildAreas();
    void DrawAreas(DrawContext& context) const;
    void DrawLine(DrawContext& context) const;

    std::vector<Point> points;
    Platform::Graphics::Path curve;
    std::vector<Platform::Graphics::Path> areas; // between curve and line, each closed along the line
    // To be rebuilt before they are drawn.
    bool isCurveStale = true;
    bool areAreasStale = true;
};

} // namespace Kelvane
