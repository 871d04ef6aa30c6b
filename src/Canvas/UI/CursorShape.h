// The shapes that a window's cursor can have, with the names that layouts and style sheets use.
#pragma once

#include <array>
#include <cstdint>

namespace Util {
class PropertySerializer;
}

namespace UI {

enum class CursorShape : std::uint32_t {
    Arrow,
    Hourglass,
    Hand,
    ArrowAll,
    ArrowNESW,
    ArrowNS,
    ArrowNWSE,
    ArrowWE,
    Blank,
    IBeam,
    HBeam,
    Cross,
    ZoomIn,
    ZoomOut,
    CustomIBeam,
    CustomHBeam,
    CustomCross,
    HandGrabOpen,
    HandGrabClosed,
    Lasso,
    MagicWand,
    Custom, // has no image: the cursor stays as it was
};

extern const std::array<const char*, 22> CursorShapeNames;

// Makes the property type "Cursor" known, unless it is already.
void RegisterCursorShape(Util::PropertySerializer& serializer);

} // namespace UI
