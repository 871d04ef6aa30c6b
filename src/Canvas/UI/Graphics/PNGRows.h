// A picture in the form in which a PNG file holds it, before compression.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace UI {

namespace Bmp {
class Bitmap;
}

struct PNGRows {
    enum class Kind { RGB, RGBA, Palette };

    std::uint32_t width = 0;
    std::uint32_t height = 0;
    Kind kind = Kind::RGB;
    int bitDepth = 8;
    std::size_t stride = 0; // bytes; indices of a palette take one each
    std::vector<std::uint8_t> bytes{};
    std::vector<std::uint32_t> palette{}; // 0xRRGGBB
    bool isFirstTransparent = false;      // of the palette
};

// With 16 bits always RGB. A palette is used where the colours fit into one and no pixel is translucent. If
// none is, trying a palette changes the colours of transparent ones in the bitmap, even if it turns out too
// small.
PNGRows MakePNGRows(Bmp::Bitmap& bitmap, bool sixteenBit, bool tryPalette, bool sortPalette);

} // namespace UI
