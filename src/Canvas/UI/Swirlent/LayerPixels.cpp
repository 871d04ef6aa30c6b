/*
 * Packs drawn bitmaps, whole or cut out, into buffers that carry their own storage along.
 */
#include "Canvas/UI/Swirlent/LayerPixels.h"

#include "Canvas/UI/Graphics/Blit.h"
#include "Canvas/UI/Graphics/DIBSection.h"

#include <utility>

namespace Swirlent {

using UI::Native::DIBSection;

PixelBuffer MakePixelBuffer(DIBSection buffer) {
    PixelBuffer result;
    // The pointer must come from the bitmap in its final place, as the parameter has been moved
    // from.
    auto& owned = result.keepAlive.emplace<DIBSection>(std::move(buffer));
    result.pixels = owned.GetPixels();
    result.width = owned.GetWidth();
    result.height = owned.GetHeight();
    result.rowLength = owned.GetStride();
    return result;
}

PixelRegion CutOutRegion(const DIBSection& buffer, const UI::Rect& rect,
                         std::optional<UI::Point> destination) {
    DIBSection part;
    part.Create(rect.GetSize(), buffer.GetScale());
    UI::Blit::BlendBitmap(buffer, rect, part, {}, false, 255);
    // Without a destination the part goes back to where it was cut.
    return {MakePixelBuffer(std::move(part)), destination.value_or(rect.GetPosition())};
}

} // namespace Swirlent
