#include "Kelvane/DrawContext.h"

#include <algorithm>

namespace Kelvane {

namespace {

// No corner is larger than half of the smaller side.
CornerRadius FitRadius(CornerRadius radius, const Rect& rect, float inset) {
    const float most = std::min(rect.width, rect.height) / 2;
    const auto fit = [most, inset](float value) { return std::min(most, value - inset); };
    if (float* const all = std::get_if<float>(&radius))
        return fit(*all);
    auto& four = std::get<1>(radius);
    std::ranges::transform(four, four.begin(), fit);
    return radius;
}

} // namespace

void DrawContext::DrawImageInside(const Image& image, const Rect& area) {
    const Size size = image.GetSize();
    if (image.GetStretchInsets())
        DrawImage(image, Rect::At({}, size), area);
    else
        DrawImage(image,
                  {area.x + (area.width - size.width) * 0.5f, area.y + (area.height - size.height) * 0.5f});
}

void DrawContext::DrawBox(const Rect& area, const CornerRadius& radius, const std::optional<Color>& fill,
                          const std::optional<Color>& border, float borderWidth) {
    antiAlias = true;
    if (fill) {
        fillColor = *fill;
        FillRoundedRect(area, FitRadius(radius, area, 0));
    }
    if (border) {
        const float inset = borderWidth / 2;
        const Rect line{area.x + inset, area.y + inset, area.width - borderWidth, area.height - borderWidth};
        strokeColor = *border;
        strokeWidth = borderWidth;
        StrokeRoundedRect(line, FitRadius(radius, line, inset));
    }
}

Platform::Graphics::Paint DrawContext::MakeFillPaint() const {
    return {.color = MakeSkiaColor(fillColor, opacity), .antiAlias = antiAlias};
}

Platform::Graphics::Paint DrawContext::MakeStrokePaint() const {
    return {.color = MakeSkiaColor(strokeColor, opacity),
            .style = Platform::Graphics::Paint::Style::Stroke,
            .antiAlias = antiAlias,
            .strokeWidth = strokeWidth};
}

} // namespace Kelvane
