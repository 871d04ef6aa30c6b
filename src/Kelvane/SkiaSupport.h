// What the toolkit's drawing and the views that draw on the canvas themselves share.
#pragma once

#include "Canvas/UI/Graphics/BufferCanvas.h"
#include "Kelvane/Color.h"
#include "Kelvane/Geometry.h"
#include "Kelvane/Typeface.h"
#include "Platform/Graphics/Font.h"
#include "Platform/Graphics/Paint.h"

#include <string>

namespace Kelvane {

class DrawsWithSkia {
public:
    // The text as the font can write it, which is the given one or a copy kept here. A font that lacks some
    // of its characters gets the typeface of a fallback.
    const std::string& PrepareText(const std::string& text, Platform::Graphics::Font& font,
                                   const Typeface& typeface);

private:
    std::string displayText;
};

constexpr Platform::Graphics::Point ToCanvas(Point point) { return {point.x, point.y}; }

// Components beyond 0 to 1 wrap around.
Platform::Graphics::Color MakeSkiaColor(const Color& color, float opacity = 1);

// A canvas for the pixels of a classic draw context, in points.
inline UI::BufferCanvas MakeSkiaSurface(const UI::BufferCanvas::Options& options,
                                        std::shared_ptr<UI::Native::DIBSection> buffer) {
    return {options, std::move(buffer)};
}

} // namespace Kelvane
