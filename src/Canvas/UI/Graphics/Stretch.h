// Draws rectangles of pixels at another size.
#pragma once

#include "Canvas/UI/Graphics/Blit.h"
#include "Canvas/UI/Graphics/ScaleFilter.h"

namespace UI::Blit {

// Source colours aren't premultiplied. The source rectangle has to fit its buffer's height, the clip
// rectangle all of the target. Equal sizes give a plain blend.
void StretchBlit(PixelSource source, const Rect& sourceRect, PixelTarget target, const Rect& targetRect,
                 const Rect& clip, bool hasAlpha, std::uint8_t opacity, ScaleFilter filter);

// Copies alpha and all; both rectangles are cut to their bitmaps first.
void StretchBitmap(const DIBits& source, const Rect& sourceRect, DIBits& destination,
                   const Rect& destinationRect, ScaleFilter filter);

} // namespace UI::Blit
