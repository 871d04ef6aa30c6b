// Takes pictures of what a frame shows, for files and for other programs.
#pragma once

#include "Canvas/UI/Geometry.h"

#include <memory>

namespace UI {

struct DIBits;
class Frame;

// The part of the frame that the rectangle covers, opaque and in device pixels. Null for an empty rectangle
// and for a frame without pixels.
std::shared_ptr<DIBits> CopyRectToBitmap(const Frame& frame, const Rect& rect);

// Both functions below take the part that the design tools have chosen, else all. They fail silently.

// Asks for a file and writes it as PNG. [main thread, in an item of the run loop]
void SaveScreenshot(Frame& frame);
// Leaves out what the design mode draws.
void CopyScreenshotToPasteboard(Frame& frame);

} // namespace UI
