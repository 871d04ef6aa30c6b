// Turns what the editor has drawn into pixels for the compositor.
#pragma once

#include "Canvas/UI/Swirlent/LayerData.h"

namespace UI::Native {
class DIBSection;
}

namespace Swirlent {

// The result owns the buffer; hand over a copy of one that is drawn into again.
PixelBuffer MakePixelBuffer(UI::Native::DIBSection buffer);
// A copy of a part of the buffer, for its own place in the layer or another one.
PixelRegion CutOutRegion(const UI::Native::DIBSection& buffer, const UI::Rect& rect,
                         std::optional<UI::Point> destination = {});

} // namespace Swirlent
