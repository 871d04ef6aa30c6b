// The shape of the mouse pointer over a view.
#pragma once

#include "Platform/Window/Geometry.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Platform {

enum class CursorShape : std::uint8_t {
    Arrow,
    PointingHand,
    OpenHand,
    ClosedHand,
    ResizeUpDown,
    ResizeLeftRight,
    IBeam,
    VerticalIBeam,
    Crosshair,
};

// A pointer that is drawn by the program. Back ends tell images apart by address, so keep and share them.
struct CursorImage {
    int width = 0;
    int height = 0;
    std::vector<std::uint32_t> pixels; // 0xAARRGGBB, not premultiplied
    Point hotSpot;
};

struct Cursor {
    CursorShape shape = CursorShape::Arrow;
    std::shared_ptr<const CursorImage> image{}; // in place of the shape

    bool operator==(const Cursor&) const = default;
};

} // namespace Platform
