// A picture as a part of a layout.
#pragma once

#include "Kelvane/FlexItemProperties.h"
#include "Kelvane/Primitive/ImageView.h"
#include "Kelvane/Property/ImageTypes.h"

namespace Kelvane {

// Declared ahead because the property's Changed takes the view, while the view's bases need the
// property.
class ImageView;

namespace ImageViewProperties {

// Inside this namespace the name hides the picture type, which is why the value is written as
// Kelvane::Image.
struct Image : PropertyDefinition<Image, OptionalProperty<ImagePropertyType>, "Image"> {
    static void Changed(ImageView& view, const std::optional<Kelvane::Image>& image);
};

} // namespace ImageViewProperties

class ImageView : public Primitive::ImageView,
                  public HasPropertiesBase,
                  public HasFlexItemProperties<ImageView>,
                  public HasProperties<ImageView, PropertyList<ImageViewProperties::Image>> {
public:
    explicit ImageView(const Rect& viewFrame = {});
};

} // namespace Kelvane
