// A picture that never changes, shared by all who draw it.
#pragma once

#include "Platform/Graphics/Geometry.h"
#include "Platform/Graphics/Pixels.h"

#include <cstdint>
#include <memory>
#include <span>
#include <utility>
#include <vector>

namespace Platform::Graphics {

class Image;
using ImagePointer = std::shared_ptr<const Image>;

class Image {
public:
    enum class Decoding { Now, WhenDrawn };
    enum class Quality { Medium, High };

    // Reads PNG data. Null if it is anything else, or damaged: in its header or, when decoded now, anywhere.
    // Data decoded later must outlive the image and its subsets; if damaged, the image is transparent.
    static ImagePointer Decode(std::span<const std::uint8_t> data, Decoding decoding = Decoding::Now);
    static ImagePointer Copy(const ConstPixels& pixels);

    int GetWidth() const { return part.GetWidth(); }

    int GetHeight() const { return part.GetHeight(); }

    // [any thread]
    ConstPixels GetPixels() const;

    // Copies no pixels. Null when nothing of the image is in the rectangle.
    ImagePointer MakeSubset(const PixelRect& part) const;
    // Null for an empty size.
    ImagePointer Rescale(int newWidth, int newHeight, Quality quality) const;

private:
    class Source;

public:
    Image(std::shared_ptr<const Source> imageSource, const PixelRect& imagePart)
        : source(std::move(imageSource)), part(imagePart) {}

private:
    static ImagePointer Own(const PixelRect& size, std::vector<std::uint32_t> words);

    const std::shared_ptr<const Source> source;
    const PixelRect part;
};

} // namespace Platform::Graphics
