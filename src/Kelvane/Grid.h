// Draws lines at values along two scaled axes.
#pragma once

#include "Kelvane/Property/ColorType.h"
#include "Kelvane/Property/FloatScaleType.h"
#include "Kelvane/Property/HasProperties.h"
#include "Kelvane/Property/IntervalTypes.h"
#include "Kelvane/Property/NumberTypes.h"
#include "Kelvane/Property/PropertyMarkers.h"
#include "Kelvane/Property/VectorType.h"
#include "Kelvane/View.h"

namespace Kelvane {

namespace GridProperties {

// One for all sides, or top, bottom, left and right.
struct Margins : PropertyDefinition<Margins, Float4DimPropertyType, "Margins">, LayoutProperty {};

struct BackgroundColor : PropertyDefinition<BackgroundColor, ColorPropertyType, "Background (color)">,
                         DisplayProperty {};

// P is the derived property itself, so that properties with this common default remain separate
// types with names of their own.
template <typename P, PropertyText name>
struct LineWidth : PropertyDefinition<P, FloatPropertyType, name>, DisplayProperty {
    // The second part is the source, left empty because a default isn't read from a text.
    static Parsed<float> Default() { return {1, {}}; }
};

template <typename P, PropertyText name>
struct LineColor : PropertyDefinition<P, ColorPropertyType, name>, DisplayProperty {
    // White at half opacity, so the background still shows through the lines.
    static Parsed<Color> Default() { return {{1, 1, 1, 0.5f}, {}}; }
};

// The range of values that spans the view.
template <typename P, PropertyText name>
struct ScaleRange : PropertyDefinition<P, DirectionalFloatIntervalPropertyType, name>, LayoutProperty {
    // With this range, 0 lies at the left or bottom and 1000 at the right or top, inside the
    // margins.
    static Parsed<DirectionalFloatInterval> Default() {
        return {{DirectionalFloatInterval::Direction::Ascending, 0, 1000}, {}};
    }
};

// Applies to the lines drawn at YAxisValues.
struct HorizontalLineWidth : LineWidth<HorizontalLineWidth, "Horizontal Line Width (float)"> {};

struct HorizontalLineColor : LineColor<HorizontalLineColor, "Horizontal Line (color)"> {};

// Applies to the lines drawn at XAxisValues.
struct VerticalLineWidth : LineWidth<VerticalLineWidth, "Vertical Line Width (float)"> {};

struct VerticalLineColor : LineColor<VerticalLineColor, "Vertical Line (color)"> {};

// Turns a value into its position between the ends of XAxisScaleRange; direction and margins are
// applied after it.
struct XAxisScale : PropertyDefinition<XAxisScale, FloatScalePropertyType, "X-Axis Scale (scaling function)">,
                    LayoutProperty {};

// Each value gives one vertical line as long as the Y-axis bounds. Draw doesn't check the values
// against the scale range or XAxisBounds, and a value listed twice gives two segments.
struct XAxisValues
    : PropertyDefinition<XAxisValues, VectorProperty<FloatPropertyType>, "X-Axis Values (list of floats)">,
      LayoutProperty {};

// Ascending puts the lower end at the left, Descending at the right.
struct XAxisScaleRange : ScaleRange<XAxisScaleRange, "X-Axis Scale Range (directional float range)"> {};

// How far the horizontal lines go; empty: over the whole scale range.
struct XAxisBounds : PropertyDefinition<XAxisBounds, OptionalProperty<DirectionalFloatIntervalPropertyType>,
                                        "X-Axis Range (directional float range)">,
                     LayoutProperty {};

struct YAxisScale : PropertyDefinition<YAxisScale, FloatScalePropertyType, "Y-Axis Scale (scaling function)">,
                    LayoutProperty {};

// Each value gives one horizontal line, which is as long as the X-axis bounds.
struct YAxisValues
    : PropertyDefinition<YAxisValues, VectorProperty<FloatPropertyType>, "Y-Axis Values (list of floats)">,
      LayoutProperty {};

// Ascending puts the lower end at the bottom, although view coordinates count from the top.
struct YAxisScaleRange : ScaleRange<YAxisScaleRange, "Y-Axis Scaled Range (directional float range)"> {};

// How far the vertical lines go; empty: over YAxisScaleRange. It doesn't limit which horizontal
// lines are drawn.
struct YAxisBounds : PropertyDefinition<YAxisBounds, OptionalProperty<DirectionalFloatIntervalPropertyType>,
                                        "Y-Axis Range (directional float range)">,
                     LayoutProperty {};

using All = PropertyList<Margins, BackgroundColor, HorizontalLineWidth, HorizontalLineColor,
                         VerticalLineWidth, VerticalLineColor, XAxisScale, XAxisValues, XAxisScaleRange,
                         XAxisBounds, YAxisScale, YAxisValues, YAxisScaleRange, YAxisBounds>;

} // namespace GridProperties

// View is the first base, so it is constructed before the properties receive the grid.
class Grid : public View, public HasPropertiesBase, public HasProperties<Grid, GridProperties::All> {
public:
    explicit Grid(const Rect& viewFrame = {});

    // Where a point of axis values lies in the view; outside the ranges it may lie outside.
    Point MapToView(Point values) const;

    // Ignores viewBounds: the places come from GetBounds() and the margins, and the whole grid is
    // painted on each call.
    void Draw(DrawContext& context, const Rect& viewBounds) override;
};

} // namespace Kelvane
