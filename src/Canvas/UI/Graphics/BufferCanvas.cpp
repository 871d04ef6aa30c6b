#include "Canvas/UI/Graphics/BufferCanvas.h"

#include "Canvas/UI/Graphics/DIBSection.h"

namespace UI {

namespace {

Platform::Graphics::Pixels GetPixels(Native::DIBSection& buffer) {
    if (!buffer.HasPixels())
        return {};
    return {buffer.GetPixels(), buffer.GetWidth(), buffer.GetHeight(), buffer.GetStride()};
}

} // namespace

BufferCanvas::BufferCanvas(const Options& options, std::shared_ptr<Native::DIBSection> targetBuffer)
    : buffer(std::move(targetBuffer)), canvas(buffer ? GetPixels(*buffer) : Platform::Graphics::Pixels{}) {
    const float scale = buffer ? buffer->GetScale() : 1;
    canvas.Scale(scale, scale);
    if (options.clip)
        canvas.ClipRect(*options.clip);
    if (options.translation)
        canvas.Translate(options.translation->x, options.translation->y);
}

} // namespace UI
