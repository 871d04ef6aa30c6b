// Draws into a pixel buffer in memory, for the screen or for later use.
#pragma once

#include "Canvas/UI/Graphics/Blit.h"
#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/Graphics/DrawContext.h"

#include <any>

namespace UI {

class BaseMemoryDrawContext : public DrawContext {
public:
    using DrawContext::DrawContext;
    ~BaseMemoryDrawContext() override;

    void SetSize(Size newSize, float scale) override;
    void Clear() override;
    float GetScaleFactor() const override;

    std::shared_ptr<Native::DIBSection> GetPixelBuffer() const override { return buffer; }

    std::shared_ptr<DIBits> CreateCompatibleBitmap() const override;
    // Makes new opaque black pixels, whatever there was; size in points. The context's own size stays.
    virtual void ResizePixelBuffer(Size newSize, float scale);
    // For the contents of a layer: see DIBSection.
    void SetPremultiplied(bool newPremultiplied);

    Point GetTargetOffset() const override { return targetOffset; }

    void SetTargetOffset(Point offset) override { targetOffset = offset; }

    Rect GetTargetRect() const override { return targetRect; }

    void SetTargetRect(const Rect& rect) override { targetRect = rect; }

    Rect GetClipRect() const override { return clip; }

    void SetClipRect(const Rect& rect) override;

    // In device pixels, within the buffer.
    Rect GetDeviceClipRect() const;

    Point GetOrigin() const override { return origin; }

    void SetOrigin(Point newOrigin) override { origin = newOrigin; }

    void SetUpdateRegion(checked_value<Rect> region) override { updateRegion = region; }

    void DrawRect(const Rect& rect, ShapeStyle style, std::uint32_t colour, std::uint8_t opacity) override;
    void DrawRoundRect(const Rect& rect, unsigned radius, ShapeStyle style, std::uint32_t colour,
                       std::uint8_t opacity) override;
    void DrawRoundRectFrame(const Rect& rect, unsigned radius, unsigned thickness, std::uint32_t colour,
                            std::uint8_t opacity) override;
    void DrawLine(Point from, Point to, std::uint32_t colour, bool antialiased, std::uint8_t opacity,
                  float width) override;
    void DrawDottedLine(bool vertical, int position, int from, int to, std::uint32_t colour,
                        std::uint8_t opacity) override;
    void SetPixel(Point point, std::uint32_t colour, std::uint8_t opacity) override;

    void DrawString(const Font& font, Point point, const String& text, std::uint32_t colour,
                    std::uint8_t opacity) override;
    void DrawStringAligned(const Font& font, const Rect& rect, Point point, const String& text,
                           std::uint32_t colour, std::uint8_t opacity, int horizontal, int vertical) override;

    void DrawImage(Image& image, Point point, std::uint8_t opacity) override;
    void DrawImagePart(Image& image, const Rect& source, Point point, std::uint8_t opacity) override;
    void DrawBitmap(const DIBits& bitmap, const Rect& source, Point point, std::uint8_t opacity) override;
    void DrawPixelBuffer(const Native::DIBSection& source, const Rect& rect, Point point, bool hasAlpha,
                         std::uint8_t opacity) override;
    void DrawContextContent(const BaseMemoryDrawContext& context, const Rect& source, Point point,
                            bool hasAlpha, std::uint8_t opacity) override;
    void ComposeContextContent(const BaseMemoryDrawContext& context, const Rect& source, Point point,
                               bool hasAlpha, std::uint8_t opacity) override;
    void DrawBitmapDithered(const DIBits& bitmap, const Rect& source, Point point,
                            std::uint8_t opacity) override;
    void DrawBitmapScaled(const DIBits& bitmap, const Rect& source, const Rect& destination,
                          std::uint8_t opacity) override;
    void DrawBitmapScaledFiltered(const DIBits& bitmap, const Rect& source, const Rect& destination,
                                  std::uint8_t opacity, Blit::ScaleFilter filter) override;

    // Belongs to the AGG renderer, which keeps its helper for this buffer here; emptied with every new
    // buffer.
    std::any& GetRenderHelperSlot() { return renderHelper; }

protected:
    // Until the next SetSize, every new clip rectangle is empty.
    void EndDrawing() { size = {}; }

    // Called after drawing a text that covers this rectangle, in points.
    virtual void NotifyTextDrawn(const String&, const Rect&) {}

private:
    Blit::PixelTarget GetTarget() const;
    Rect ToDevice(const Rect& rect) const;
    Point ToDevice(Point point) const;
    void Stretch(Blit::PixelSource source, Size sourceSize, const Rect& sourceRect, const Rect& destination,
                 std::uint8_t opacity, Blit::ScaleFilter filter);

    std::shared_ptr<Native::DIBSection> buffer;
    Size size;
    Point targetOffset;
    Rect targetRect;
    Rect clip;
    checked_value<Rect> updateRegion;
    Point origin;
    bool premultiplied = false;
    std::any renderHelper;
};

// The context of a frame, whose pixels a frame view shows.
class MemoryDrawContext : public BaseMemoryDrawContext {
public:
    using BaseMemoryDrawContext::BaseMemoryDrawContext;

    void FlushRects(std::span<const Rect> rects) override;

    // The frame view takes the pixels from the buffer.
    void FlushRect(const Rect&) override {}

protected:
    void NotifyTextDrawn(const String& text, const Rect& rect) override;
};

// Pixels that stay in memory: the contents of layers, pictures in the making, and frames that OpenGL draws.
class OffscreenMemoryDrawContext : public BaseMemoryDrawContext {
public:
    using BaseMemoryDrawContext::BaseMemoryDrawContext;

    void FlushRects(std::span<const Rect>) override {}

    void FlushRect(const Rect&) override {}
};

} // namespace UI
