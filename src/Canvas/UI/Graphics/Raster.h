// Draws solid shapes straight into pixels: rectangles, rounded ones and thin lines.
#pragma once

#include "Canvas/UI/Graphics/Blit.h"

// Coordinates are device pixels; nothing outside the clip rectangle is touched. Colours are opaque: only the
// opacity makes them translucent.
namespace UI::Raster {

using Blit::PixelTarget;

void FillRect(PixelTarget target, const Rect& clip, const Rect& rect, std::uint32_t colour,
              std::uint8_t opacity);
// The outline, one pixel thick.
void FrameRect(PixelTarget target, const Rect& clip, const Rect& rect, std::uint32_t colour,
               std::uint8_t opacity);
// Unfilled, it is a band as thick as the radius.
void RoundRect(PixelTarget target, const Rect& clip, const Rect& rect, int radius, bool filled,
               std::uint32_t colour, std::uint8_t opacity);
// The thickness is that of the straight edges; the corners' arcs are one pixel thick.
void RoundRectFrame(PixelTarget target, const Rect& clip, const Rect& rect, int radius, int thickness,
                    std::uint32_t colour, std::uint8_t opacity);
// One pixel thick, both ends included, not anti-aliased.
void DrawLine(PixelTarget target, const Rect& clip, Point from, Point to, std::uint32_t colour,
              std::uint8_t opacity);

} // namespace UI::Raster
