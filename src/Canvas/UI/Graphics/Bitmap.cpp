#include "Canvas/UI/Graphics/Bitmap.h"

#include "Canvas/UI/Graphics/DIBits.h"

namespace UI::Bmp {

void Bitmap::Resize(std::uint32_t newWidth, std::uint32_t newHeight, bool withAlpha) {
    width = newWidth;
    height = newHeight;
    const auto count = std::size_t(width) * height;
    for (Plane* plane : {&red, &green, &blue})
        plane->resize(count);
    alpha.resize(withAlpha ? count : 0);
}

void Bitmap::CopyColors(const DIBits& pixels) {
    Resize(static_cast<std::uint32_t>(pixels.width), static_cast<std::uint32_t>(pixels.height), false);
    std::size_t next = 0;
    for (int y = 0; y < pixels.height; ++y) {
        const std::uint32_t* row = pixels.GetRow(y);
        for (int x = 0; x < pixels.width; ++x, ++next) {
            red[next] = static_cast<float>(row[x] >> 16 & 0xFF);
            green[next] = static_cast<float>(row[x] >> 8 & 0xFF);
            blue[next] = static_cast<float>(row[x] & 0xFF);
        }
    }
}

} // namespace UI::Bmp
