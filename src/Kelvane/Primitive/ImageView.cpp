#include "Kelvane/Primitive/ImageView.h"

namespace Kelvane::Primitive {

void ImageView::SetImage(const std::optional<Image>& newImage) {
    image = newImage;
    SetIntrinsicSize(image ? image->GetSize() : Size());
}

void ImageView::Draw(DrawContext& context, const Rect& viewBounds) {
    if (!image)
        return;
    context.antiAlias = true;
    context.DrawImageInside(*image, viewBounds);
}

} // namespace Kelvane::Primitive
