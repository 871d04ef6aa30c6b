// A panel with a background and a border. It keeps clicks from what lies behind it.
#pragma once

#include "Kelvane/LayoutContainer.h"
#include "Kelvane/Listeners.h"
#include "Kelvane/Property/ColorType.h"
#include "Kelvane/Property/NumberTypes.h"
#include "Kelvane/Property/PropertyMarkers.h"

namespace Kelvane {

namespace PaneProperties {

struct BackgroundColor
    : PropertyDefinition<BackgroundColor, OptionalProperty<ColorPropertyType>, "BackgroundColor">,
      DisplayProperty {};

struct BorderColor : PropertyDefinition<BorderColor, OptionalProperty<ColorPropertyType>, "BorderColor">,
                     DisplayProperty {};

// Clockwise from the upper left.
struct CornerRadius : PropertyDefinition<CornerRadius, Float4DimPropertyType, "CornerRadius">,
                      DisplayProperty {
    static Parsed<Float4Dim> Default() { return {1.f, {}}; }
};

struct BorderWidth : PropertyDefinition<BorderWidth, FloatPropertyType, "BorderWidth">, DisplayProperty {
    static Parsed<float> Default() { return {1, {}}; }
};

using All = PropertyList<BorderWidth, CornerRadius, BorderColor, BackgroundColor>;

} // namespace PaneProperties

class Pane : public LayoutContainer,
             public MouseListener,
             public ScrollListener,
             public HasProperties<Pane, PaneProperties::All> {
public:
    explicit Pane(const Rect& viewFrame = {});

    // Panels that draw more call this first.
    void Draw(DrawContext& context, const Rect& viewBounds) override;
    // Passes the event to the nearest view around the pane that listens.
    void ScrollWheel(const Event& event) override;

    void SetCornerRadius(const Float4Dim& radius);
};

} // namespace Kelvane
