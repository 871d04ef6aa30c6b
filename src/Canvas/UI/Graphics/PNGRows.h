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

// With 16 bits always RGB. Otherwise, if no pixel is translucent, tryPalette recolours the bitmap's
// transparent ones, and uses a palette if the colours fit into it.
PNGRows MakePNGRows(Bmp::Bitmap& bitmap, bool sixteenBit, bool tryPalette, bool sortPalette);

} // namespace UI
