// A picture as planes of float samples from 0 to 255, which the PNG encoder takes.
#pragma once

#include <cstdint>
#include <vector>

namespace UI {

struct DIBits;

namespace Bmp {

class Bitmap {
public:
    using Plane = std::vector<float>; // row after row

    virtual ~Bitmap() = default;

    // New samples are 0; the others keep their place in the planes.
    void Resize(std::uint32_t newWidth, std::uint32_t newHeight, bool withAlpha);
    // Takes size and colours, without alpha.
    void CopyColors(const DIBits& pixels);

    std::uint32_t GetWidth() const { return width; }

    std::uint32_t GetHeight() const { return height; }

    bool HasAlpha() const { return !alpha.empty(); }

    Plane red;
    Plane green;
    Plane blue;
    Plane alpha; // empty unless asked for

private:
    std::uint32_t width = 0;
    std::uint32_t height = 0;
};

} // namespace Bmp
} // namespace UI
