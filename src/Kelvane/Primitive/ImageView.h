// One picture, in the middle or, with borders that stretch, over the whole view.
#pragma once

#include "Kelvane/DrawContext.h"
#include "Kelvane/IntrinsicSize.h"
#include "Kelvane/View.h"

#include <optional>

namespace Kelvane::Primitive {

class ImageView : public View, public HasIntrinsicSize<ImageView> {
public:
    explicit ImageView(const Rect& viewFrame = {}) : View(viewFrame) {}

    void Draw(DrawContext& context, const Rect& viewBounds) override;

    // Redrawing is up to the caller.
    void SetImage(const std::optional<Image>& newImage);

private:
    std::optional<Image> image;
};

} // namespace Kelvane::Primitive
