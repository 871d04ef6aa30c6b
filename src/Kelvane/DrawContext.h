// What a toolkit view draws with, for the length of one paint.
#pragma once

#include "Kelvane/Color.h"
#include "Kelvane/Geometry.h"
#include "Kelvane/Image.h"
#include "Kelvane/SkiaSupport.h"
#include "Kelvane/Typeface.h"
#include "Platform/Graphics/Canvas.h"
#include "VyxBase/Util/String.h"

#include <array>
#include <optional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

namespace Kelvane {

// One radius for all corners, or clockwise from the upper left.
using CornerRadius = std::variant<float, std::array<float, 4>>;

// Coordinates are in the view's own points. [main thread]
class DrawContext {
public:
    using TextAlign = Platform::Graphics::Canvas::Align;
    using Segment = std::pair<Point, Point>;

    virtual ~DrawContext() = default;

    // Clears the whole buffer, whatever the clip.
    virtual void Clear() = 0;

    virtual void FillRect(const Rect& rect) = 0;
    virtual void FillRoundedRect(const Rect& rect, const CornerRadius& radius) = 0;
    // The colours are spread evenly; their alpha is multiplied by the fill colour's.
    virtual void FillRectWithGradient(const std::vector<Color>& colors, const Rect& rect, Point start,
                                      Point end) = 0;
    virtual void FillOval(const Rect& rect) = 0;
    virtual void StrokeRect(const Rect& rect) = 0;
    virtual void StrokeRoundedRect(const Rect& rect, const CornerRadius& radius) = 0;
    virtual void StrokeOval(const Rect& rect) = 0;
    virtual void DrawPoint(Point point) = 0;
    virtual void DrawLine(Point start, Point end) = 0;
    virtual void DrawLines(const std::vector<Segment>& segments) = 0;

    // Sources are in the image's points. A target without a size has that of the whole image.
    virtual void DrawImage(const Image& image, Point point) = 0;
    virtual void DrawImage(const Image& image, const Rect& source, Point point) = 0;
    virtual void DrawImage(const Image& image, const Rect& source, const Rect& target) = 0;

    // Draws the image in the middle of the area or, if it has stretch insets, all over it.
    void DrawImageInside(const Image& image, const Rect& area);

    // The point is on the baseline. Only the first form finds another font for characters that this one
    // lacks.
    virtual void DrawText(const Typeface& typeface, const std::string& text, Point point,
                          TextAlign align = TextAlign::Left) = 0;
    virtual void DrawText(const SingleFamilyFont& font, const String& text, Point point,
                          TextAlign align = TextAlign::Left) = 0;
    // The size of what is inked.
    virtual Size MeasureText(const Typeface& typeface, const std::string& text) = 0;

    // The border lies inside the area's edge, and the corners are as round as there is room for.
    void DrawBox(const Rect& area, const CornerRadius& radius, const std::optional<Color>& fill,
                 const std::optional<Color>& border, float borderWidth);

    // For drawing that this class doesn't offer. Changes to the canvas last until the paint ends.
    virtual Platform::Graphics::Canvas& GetCanvas() = 0;
    // Device pixels per point.
    virtual float GetScale() const = 0;

    Platform::Graphics::Paint MakeFillPaint() const;
    Platform::Graphics::Paint MakeStrokePaint() const;

    // Set by views as they need them.
    Color fillColor{1, 1, 1, 0};
    Color strokeColor{1, 1, 1, 1}; // of points, lines and text too
    float opacity = 1;             // of everything
    float strokeWidth = 1;
    bool antiAlias = false; // text always is

private:
    // For scales where a point isn't a whole number of pixels: puts edges between pixels, so that boxes that
    // touch have no seam, and makes lines a whole number of pixels wide.
    Rect PutOnPixels(const Rect& rect);
    float PutOnPixels(float lineWidth) const;
    bool HasWholePoints() const;
};

} // namespace Kelvane
