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
    const Size size = image->GetSize();
    if (image->GetStretchInsets())
        context.DrawImage(*image, Rect::At({}, size), viewBounds);
    else
        context.DrawImage(*image,
                          {(viewBounds.width - size.width) * 0.5f, (viewBounds.height - size.height) * 0.5f});
}

} // namespace Kelvane::Primitive
