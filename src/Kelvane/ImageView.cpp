/*
 * Hands each new value of the Image property to the view and then asks for it to be redrawn.
 */
#include "Kelvane/ImageView.h"

namespace Kelvane {

void ImageViewProperties::Image::Changed(ImageView& view, const std::optional<Kelvane::Image>& image) {
    view.SetImage(image);
    view.SetNeedsDisplay();
}

ImageView::ImageView(const Rect& viewFrame)
    : Primitive::ImageView(viewFrame),
      HasFlexItemProperties<ImageView>(*this),
      HasProperties<ImageView, PropertyList<ImageViewProperties::Image>>(*this) {}

} // namespace Kelvane
