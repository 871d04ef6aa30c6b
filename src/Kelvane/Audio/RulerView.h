// Writes the values of an axis beside a graph. The wheel zooms into it, and drags move the visible part.
#pragma once

#include "Controller/Param.h"
#include "Kelvane/Listeners.h"
#include "Kelvane/Property/ColorType.h"
#include "Kelvane/Property/EnumTypes.h"
#include "Kelvane/Property/FloatScaleType.h"
#include "Kelvane/Property/FontType.h"
#include "Kelvane/Property/GeometryTypes.h"
#include "Kelvane/Property/HasProperties.h"
#include "Kelvane/Property/IntervalTypes.h"
#include "Kelvane/Property/NumberTypes.h"
#include "Kelvane/Property/PropertyMarkers.h"
#include "Kelvane/Property/TextTypes.h"
#include "Kelvane/View.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Kelvane {

namespace RulerViewProperties {

struct TextColor : PropertyDefinition<TextColor, ColorPropertyType, "Text Color">, DisplayProperty {
    static Parsed<Color> Default() { return {Color::FromRGB(0xA5ACB2), {}}; }
};

// Room at the ends of the axis.
struct StartMargin : PropertyDefinition<StartMargin, FloatPropertyType, "Start Margin">, DisplayProperty {};

struct EndMargin : PropertyDefinition<EndMargin, FloatPropertyType, "End Margin">, DisplayProperty {};

struct FloatScale : PropertyDefinition<FloatScale, FloatScalePropertyType, "Float Scale">, DisplayProperty {};

// Ascending values go right, or up.
struct DirectionalFloatInterval
    : PropertyDefinition<DirectionalFloatInterval, DirectionalFloatIntervalPropertyType,
                         "Directional Float Interval">,
      DisplayProperty {
    static Parsed<Kelvane::DirectionalFloatInterval> Default() {
        return {{Kelvane::DirectionalFloatInterval::Direction::Ascending, 0, 1}, {}};
    }
};

struct Background : PropertyDefinition<Background, EnumPropertyType<RulerViewBackgroundMode>, "Background">,
                    DisplayProperty {};

struct BackgroundColor : PropertyDefinition<BackgroundColor, ColorPropertyType, "Background Color">,
                         DisplayProperty {
    static Parsed<Color> Default() { return {Color::FromRGB(0x13161A).WithAlpha(0.6f), {}}; }
};

// The colour towards the graph.
struct BackgroundGradientColor
    : PropertyDefinition<BackgroundGradientColor, ColorPropertyType, "Background Gradient Color">,
      DisplayProperty {
    static Parsed<Color> Default() { return {Color::FromRGB(0x13161A).WithAlpha(0), {}}; }
};

struct LabelOffset : PropertyDefinition<LabelOffset, PointPropertyType, "Label Offset">, DisplayProperty {};

struct UnitOffset : PropertyDefinition<UnitOffset, PointPropertyType, "Unit Offset">, DisplayProperty {};

// The side of the graph that the ruler stands at.
struct Orientation : PropertyDefinition<Orientation, EnumPropertyType<RulerViewOrientation>, "Orientation">,
                     DisplayProperty {
    static Parsed<RulerViewOrientation> Default() { return {RulerViewOrientation::Left, {}}; }
};

struct Font : PropertyDefinition<Font, FontPropertyType, "Font">, DisplayProperty {};

struct UnitMode : PropertyDefinition<UnitMode, EnumPropertyType<RulerViewUnitMode>, "Unit Mode">,
                  DisplayProperty {};

struct Units : PropertyDefinition<Units, OptionalProperty<StringPropertyType>, "Units">, DisplayProperty {};

struct UnitBackdropColor
    : PropertyDefinition<UnitBackdropColor, OptionalProperty<ColorPropertyType>, "UnitBackdropColor">,
      DisplayProperty {};

struct MaxZoom : PropertyDefinition<MaxZoom, FloatPropertyType, "Max Zoom">, DisplayProperty {
    static Parsed<float> Default() { return {10, {}}; }
};

// Decimals; below 0: six.
struct Precision : PropertyDefinition<Precision, IntPropertyType, "Precision">, DisplayProperty {};

// The same for thousands, which are written with a "k"; if empty, they are written out.
struct KPrecision : PropertyDefinition<KPrecision, OptionalProperty<IntPropertyType>, "KPrecision">,
                    DisplayProperty {
    static Parsed<std::optional<int>> Default() { return {0, {}}; }
};

struct AxisUnitPlacement
    : PropertyDefinition<AxisUnitPlacement, OptionalProperty<EnumPropertyType<RulerViewAxisUnitPlacement>>,
                         "Axis Unit Orientation">,
      DisplayProperty {};

using All =
    PropertyList<TextColor, StartMargin, EndMargin, FloatScale, DirectionalFloatInterval, Background,
                 BackgroundColor, BackgroundGradientColor, LabelOffset, UnitOffset, Orientation, Font,
                 UnitMode, Units, UnitBackdropColor, MaxZoom, Precision, KPrecision, AxisUnitPlacement>;

} // namespace RulerViewProperties

class RulerView : public View,
                  public HasPropertiesBase,
                  public HasProperties<RulerView, RulerViewProperties::All>,
                  public ScrollListener,
                  public MouseListener {
public:
    // Values to write, by the length in points that the whole axis, as zoomed, must have to show them.
    using LabelSets = std::map<float, std::vector<float>>;
    // The part of the axis that is seen, within 0 to 1.
    using ZoomController = Controller::Param<value_range<float>>;

    explicit RulerView(const Rect& viewFrame = {});

    void SetLabelSets(LabelSets newSets);
    // With null, the whole axis shows, and the mouse goes to the views behind. Whoever sets a controller has
    // to redraw the ruler when its value changes.
    void SetZoomController(std::shared_ptr<ZoomController> controller);

    void Draw(DrawContext& context, const Rect& viewBounds) override;
    void ScrollWheel(const Event& event) override;
    void MouseDown(const Event& event) override;
    void MouseMoved(const Event& event) override;
    void MouseUp(const Event& event) override;

private:
    struct Axis {
        bool isVertical = false;
        bool isReversed = false; // values grow against the coordinates
        float start = 0;
        float length = 0;

        float Along(Point point) const { return isVertical ? point.y : point.x; }
    };

    Axis GetAxis() const;
    value_range<float> GetVisible() const;
    void DrawBackground(DrawContext& context) const;
    void DrawLabels(DrawContext& context) const;
    void DrawUnit(DrawContext& context) const;
    std::string MakeLabel(float value) const;
    void ZoomAt(Point position, float factor);

    LabelSets labelSets{{0.f, {0, 0.5f, 1}}};
    std::shared_ptr<ZoomController> zoomController;
    std::optional<Point> lastPosition; // while it is dragged
};

} // namespace Kelvane
