// The pixels of a view that the window layer paints itself.
#pragma once

#include "Platform/Graphics/Canvas.h"
#include "Platform/Window/Geometry.h"
#include "Platform/Window/Pixels.h"

#include <cmath>
#include <cstdint>
#include <vector>

namespace Platform {

class Picture {
public:
    // Draws in points.
    template <typename Draw>
    Pixels Paint(Size size, float scale, const Draw& draw) {
        const int width = int(std::lround(float(size.width) * scale));
        const int height = int(std::lround(float(size.height) * scale));
        words.resize(std::size_t(width) * height);
        Graphics::Canvas canvas({words.data(), width, height, width});
        canvas.Scale(scale, scale);
        draw(canvas);
        return {words.data(), width, height, width, scale};
    }

private:
    std::vector<std::uint32_t> words;
};

} // namespace Platform
