// Copies and blends rectangles of pixels from one buffer to another.
#pragma once

#include "Canvas/UI/Geometry.h"

#include <cstdint>

namespace UI {

struct DIBits;

namespace Native {
class DIBSection;
}

} // namespace UI

// Rectangles are in the pixels of their own buffer, clip rectangles in those of the destination. Opacity 255
// is full.
namespace UI::Blit {

// Source colours aren't premultiplied, and what is blended becomes opaque. Everything is cut to both buffers.
void BlendBitmap(const Native::DIBSection& source, const Rect& sourceRect, Native::DIBSection& destination,
                 Point point, bool hasAlpha, std::uint8_t opacity, const Rect* clip = nullptr);
void BlendBitmapToPixelBuffer(const DIBits& source, const Rect& sourceRect, Native::DIBSection& destination,
                              Point point, std::uint8_t opacity, const Rect* clip = nullptr);
void CopyPixelBufferToBitmap(const Native::DIBSection& source, const Rect& sourceRect, DIBits& destination,
                             Point point, bool hasAlpha, std::uint8_t opacity, const Rect* clip = nullptr);
// At opacity 255, a source with alpha leaves the destination an alpha of its own, which only grows; coverage
// below one half counts double.
void BlendPixelBufferKeepAlpha(const Native::DIBSection& source, const Rect& sourceRect,
                               Native::DIBSection& destination, Point point, bool hasAlpha,
                               std::uint8_t opacity, const Rect* clip = nullptr);
// With noise against banding at opacity 0, which is full strength here, and without noise at any other.
void BlendBitmapDithered(const DIBits& source, const Rect& sourceRect, Native::DIBSection& destination,
                         Point point, std::uint8_t opacity, const Rect* clip = nullptr);

// The same for pixels wherever they are, with rectangles that fit their buffers already.
struct PixelSource {
    const std::uint32_t* pixels = nullptr;
    int stride = 0; // pixels from one row to the next

    const std::uint32_t* At(int x, int y) const {
        return pixels + static_cast<std::ptrdiff_t>(y) * stride + x;
    }
};

struct PixelTarget {
    std::uint32_t* pixels = nullptr;
    int stride = 0;
    bool premultiplied = false; // then blends onto pixels that aren't opaque keep them premultiplied

    std::uint32_t* At(int x, int y) const { return pixels + static_cast<std::ptrdiff_t>(y) * stride + x; }
};

PixelSource GetSource(const Native::DIBSection& buffer);
PixelSource GetSource(const DIBits& bitmap);
PixelTarget GetTarget(Native::DIBSection& buffer);
PixelTarget GetTarget(DIBits& bitmap);

void AlphaBlend(bool hasAlpha, PixelSource source, const Rect& sourceRect, PixelTarget target, Point point,
                std::uint8_t opacity);
void BlendKeepAlpha(bool hasAlpha, PixelSource source, const Rect& sourceRect, PixelTarget target,
                    Point point, std::uint8_t opacity);
void BlendDithered(bool hasAlpha, PixelSource source, const Rect& sourceRect, PixelTarget target, Point point,
                   std::uint8_t opacity);
// For a premultiplied source over opaque pixels.
void BlendPremultiplied(PixelSource source, const Rect& sourceRect, PixelTarget target, Point point);
// Source-over with the alpha that really results, neither side premultiplied.
void CopyToNativeBuffer(PixelSource source, const Rect& sourceRect, PixelTarget target, Point point);

// Makes two rectangles of equal size fit their buffers and the clip rectangle; empty ones where nothing is
// left.
void ClipBlitRects(Rect& source, Rect& destination, Size sourceSize, Size destinationSize, const Rect* clip);

} // namespace UI::Blit
