/*
 * Draws images and boxes through the virtual calls of a concrete context, and works out where
 * edges go when a point isn't a whole number of pixels. DrawBox rounds the area with PutOnPixels,
 * sets colours and line width as members, then fills and strokes. MakeFillPaint and
 * MakeStrokePaint turn those members into paints, so they have to be set first.
 */
#include "Kelvane/DrawContext.h"

#include <algorithm>
#include <cmath>

namespace Kelvane {

namespace {

// No corner is larger than half of the smaller side.
CornerRadius FitRadius(CornerRadius radius, const Rect& rect, float inset) {
    const float most = std::min(rect.width, rect.height) / 2;
    // For a border the inset is half the line's width, as the stroke's path runs that far inside
    // the edge: a radius of 6 with a line of 2 gives 5, or 4 if the rectangle is only 8 high.
    const auto fit = [most, inset](float value) { return std::min(most, value - inset); };
    if (float* const all = std::get_if<float>(&radius))
        return fit(*all);
    auto& four = std::get<1>(radius);
    std::ranges::transform(four, four.begin(), fit);
    return radius;
}

Rect Inset(const Rect& rect, float distance) {
    return {rect.x + distance, rect.y + distance, rect.width - 2 * distance, rect.height - 2 * distance};
}

constexpr float thickestLine = 1;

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
    // This and the colours and width set below stay changed after the call.
    antiAlias = true;
    const Rect box = PutOnPixels(area);
    if (fill) {
        fillColor = *fill;
        FillRoundedRect(box, FitRadius(radius, box, 0));
    }
    if (border) {
        strokeColor = *border;
        // A stroke lies half on either side of its path, so the path runs half a width inside the
        // edge.
        strokeWidth = PutOnPixels(borderWidth);
        // A thick border is laid around what is inside it; any excess lies outside the view.
        const Rect line = borderWidth > thickestLine
                              ? Inset(PutOnPixels(Inset(area, borderWidth)), -strokeWidth / 2)
                              : Inset(box, strokeWidth / 2);
        StrokeRoundedRect(line, FitRadius(radius, line, strokeWidth / 2));
    }
}

Rect DrawContext::PutOnPixels(const Rect& rect) {
    const auto& matrix = GetCanvas().GetMatrix();
    // Each axis is rounded by its own scale and offset, which needs an upright matrix.
    if (HasWholePoints() || !matrix.IsUpright())
        return rect;
    const auto put = [this](float& start, float& length, double scale, double offset) {
        const auto snap = [=](float edge) {
            return static_cast<float>((std::floor(edge * scale + offset + 0.5) - offset) / scale);
        };
        // Rounding both edges, not the length, gives boxes that touch the same edge. A thin line
        // takes its length from the line rule instead: at scale 1.5 with no offset, a point from 0
        // would cover 2 pixels, but from 1 only 1.
        const float first = snap(start), last = snap(start + length);
        length = length > 0 && length <= thickestLine ? PutOnPixels(length) : last - first;
        start = first;
    };
    Rect result = rect;
    put(result.x, result.width, matrix.xx, matrix.x0);
    put(result.y, result.height, matrix.yy, matrix.y0);
    return result;
}

float DrawContext::PutOnPixels(float lineWidth) const {
    if (HasWholePoints())
        return lineWidth;
    // At scale 1.5, a width of 1 is 1.5 pixels and becomes 1, while 3 is 4.5 and becomes 5.
    const float pixels = lineWidth * GetScale();
    return (lineWidth > thickestLine ? std::ceil(pixels) : std::max(std::floor(pixels), 1.0F)) / GetScale();
}

bool DrawContext::HasWholePoints() const { return GetScale() == std::floor(GetScale()); }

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
