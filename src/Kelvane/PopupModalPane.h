// The framed pane of a pop-up, which may have a picture as its background.
#pragma once

#include "Kelvane/Pane.h"
#include "Kelvane/Property/ImageTypes.h"

namespace Kelvane {

namespace PopupModalPaneProperties {

struct BackgroundImage
    : PropertyDefinition<BackgroundImage, OptionalProperty<ImagePropertyType>, "BackgroundImage">,
      DisplayProperty {};

// Clicks this near to the pane's edge count as beside it, for pictures with a shadow.
struct UnclickableInset : PropertyDefinition<UnclickableInset, FloatPropertyType, "UnclickableInset"> {};

} // namespace PopupModalPaneProperties

class PopupModalPane
    : public Pane,
      public HasProperties<PopupModalPane, PropertyList<PopupModalPaneProperties::BackgroundImage,
                                                        PopupModalPaneProperties::UnclickableInset>> {
public:
    explicit PopupModalPane(const Rect& viewFrame = {});

    void Draw(DrawContext& context, const Rect& viewBounds) override;
    bool HitTest(const Point& point) override;
};

} // namespace Kelvane
