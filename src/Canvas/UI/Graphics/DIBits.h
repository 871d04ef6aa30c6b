// A bitmap that is shared by all who draw it: decoded pictures, rendered texts, snapshots.
#pragma once

#include "Canvas/UI/Geometry.h"

#include <cstdint>
#include <memory>
#include <optional>

namespace UI {

// One word 0xAARRGGBB per pixel, not premultiplied, the top row first.
struct DIBits {
    std::shared_ptr<std::uint32_t[]> pixels;
    int stride = -1; // pixels from one row to the next
    int width = -1;
    int height = -1;
    bool hasAlpha = false; // some pixel isn't opaque
    float scale = 1;       // device pixels per point that it was made for

    // Without a colour the pixels are whatever the memory held. A negative size gives one pixel and extents
    // of -1.
    static std::shared_ptr<DIBits> Create(Size size, std::optional<std::uint32_t> fill = {});
    // The copy has pixels of its own.
    std::shared_ptr<DIBits> Copy() const;

    Size GetSize() const { return {width, height}; }

    std::uint32_t* GetRow(int y) const {
        return pixels.get() + static_cast<std::ptrdiff_t>(y) * static_cast<std::ptrdiff_t>(stride);
    }
};

} // namespace UI
