// What the classic windows draw with: shapes, text and pictures within a clip rectangle.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "Canvas/UI/Graphics/ScaleFilter.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <memory>
#include <span>

namespace UI {

class BaseMemoryDrawContext;
class Font;
class Image;
struct DIBits;

namespace Native {
class DIBSection;
}

enum class ShapeStyle : std::uint8_t { Outline, Filled };

// Coordinates are points; the origin is added to what drawing operations get, the clip rectangle already
// contains it. Colours are 0xAARRGGBB with their alpha ignored: only the opacity counts, from 0, unseen, to
// 255. [main thread]
class DrawContext : public noncopyable {
public:
    explicit DrawContext(String contextName) : name(std::move(contextName)) {}

    virtual ~DrawContext() = default;

    const String& GetName() const { return name; }

    // The drawing surface. A new size or scale gives new pixels, opaque black; else they stay.
    virtual void SetSize(Size size, float scale) = 0;
    virtual void Clear() = 0; // to transparent
    virtual float GetScaleFactor() const = 0;
    virtual std::shared_ptr<Native::DIBSection> GetPixelBuffer() const = 0; // null before the first SetSize
    // A snapshot of the pixels.
    virtual std::shared_ptr<DIBits> CreateCompatibleBitmap() const = 0;

    // Hands finished rectangles to the screen. FlushRects ends the drawing until SetSize, except offscreen.
    virtual void FlushRects(std::span<const Rect> rects) = 0;
    virtual void FlushRect(const Rect& rect) = 0;
    virtual Point GetTargetOffset() const = 0;
    virtual void SetTargetOffset(Point offset) = 0;
    virtual Rect GetTargetRect() const = 0;
    virtual void SetTargetRect(const Rect& rect) = 0;

    // Where to draw. The clip rectangle is cut to the size of the context.
    virtual Rect GetClipRect() const = 0;
    virtual void SetClipRect(const Rect& rect) = 0;
    virtual Point GetOrigin() const = 0;
    virtual void SetOrigin(Point origin) = 0;
    // The area that the owner is repainting, if any.
    virtual void SetUpdateRegion(checked_value<Rect> region) = 0;

    // Shapes. An outline lies inside its rectangle and is a point thick. At scale 1, a rounded one is as
    // thick as its radius if that is less than 0.4 of the shorter side.
    virtual void DrawRect(const Rect& rect, ShapeStyle style, std::uint32_t colour, std::uint8_t opacity) = 0;
    virtual void DrawRoundRect(const Rect& rect, unsigned radius, ShapeStyle style, std::uint32_t colour,
                               std::uint8_t opacity) = 0;
    // Radius and thickness are device pixels.
    virtual void DrawRoundRectFrame(const Rect& rect, unsigned radius, unsigned thickness,
                                    std::uint32_t colour, std::uint8_t opacity) = 0;
    virtual void DrawLine(Point from, Point to, std::uint32_t colour, bool antialiased, std::uint8_t opacity,
                          float width) = 0;
    // Draws every second position from one coordinate to the other, at a fixed position across.
    virtual void DrawDottedLine(bool vertical, int position, int from, int to, std::uint32_t colour,
                                std::uint8_t opacity) = 0;
    virtual void SetPixel(Point point, std::uint32_t colour, std::uint8_t opacity) = 0;

    // Text. Alignment 0 begins it at the point, 2 ends it there. 1 centres it in the rectangle and then moves
    // it by the point, or centres it on the point if the rectangle is empty.
    virtual void DrawString(const Font& font, Point point, const String& text, std::uint32_t colour,
                            std::uint8_t opacity) = 0;
    virtual void DrawStringAligned(const Font& font, const Rect& rect, Point point, const String& text,
                                   std::uint32_t colour, std::uint8_t opacity, int horizontal,
                                   int vertical) = 0;

    // Pictures. Source rectangles are in points, or in the source's own pixels if its scale isn't that of the
    // context; for DrawPixelBuffer always in points.
    virtual void DrawImage(Image& image, Point point, std::uint8_t opacity) = 0;
    virtual void DrawImagePart(Image& image, const Rect& source, Point point, std::uint8_t opacity) = 0;
    virtual void DrawBitmap(const DIBits& bitmap, const Rect& source, Point point, std::uint8_t opacity) = 0;
    virtual void DrawPixelBuffer(const Native::DIBSection& buffer, const Rect& source, Point point,
                                 bool hasAlpha, std::uint8_t opacity) = 0;
    virtual void DrawContextContent(const BaseMemoryDrawContext& context, const Rect& source, Point point,
                                    bool hasAlpha, std::uint8_t opacity) = 0;
    // Keeps the resulting alpha if hasAlpha is set and the opacity 255; all coordinates are device pixels.
    virtual void ComposeContextContent(const BaseMemoryDrawContext& context, const Rect& source, Point point,
                                       bool hasAlpha, std::uint8_t opacity) = 0;
    // All coordinates are device pixels; opacity 0 is full strength.
    virtual void DrawBitmapDithered(const DIBits& bitmap, const Rect& source, Point point,
                                    std::uint8_t opacity) = 0;
    // The source is in the bitmap's own pixels, the destination in points.
    virtual void DrawBitmapScaled(const DIBits& bitmap, const Rect& source, const Rect& destination,
                                  std::uint8_t opacity) = 0;
    virtual void DrawBitmapScaledFiltered(const DIBits& bitmap, const Rect& source, const Rect& destination,
                                          std::uint8_t opacity, Blit::ScaleFilter filter) = 0;

private:
    const String name; // only tells contexts apart
};

} // namespace UI
