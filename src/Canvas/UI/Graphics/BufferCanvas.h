// Draws with the 2D layer into the pixel buffer of a window, in points.
#pragma once

#include "Platform/Graphics/Canvas.h"

#include <memory>
#include <optional>

namespace UI {

namespace Native {
class DIBSection;
}

// Made for one paint. Keeps the buffer, which must have its size already.
class BufferCanvas {
public:
    struct Options {
        std::optional<Platform::Graphics::Rect> clip{};
        std::optional<Platform::Graphics::Point> translation{}; // after the clip
    };

    BufferCanvas(const Options& options, std::shared_ptr<Native::DIBSection> targetBuffer);

    Platform::Graphics::Canvas& operator*() { return canvas; }

    Platform::Graphics::Canvas* operator->() { return &canvas; }

    const std::shared_ptr<Native::DIBSection>& GetBuffer() const { return buffer; }

private:
    const std::shared_ptr<Native::DIBSection> buffer;
    Platform::Graphics::Canvas canvas;
};

} // namespace UI
