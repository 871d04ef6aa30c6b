// The mouse cursor of a window: a shape, for some shapes with a small mark beside it.
#pragma once

#include "Canvas/UI/Geometry.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace UI {

enum class CursorShape : std::uint32_t;

// A picture of our own, for shapes that the system lacks.
struct CustomCursorResource {
    int width = 0;
    int height = 0;
    Point hotSpot;
    std::vector<std::uint32_t> pixels; // 0xAARRGGBB, not premultiplied
};

// [main thread]
class Cursor {
public:
    enum class Badge : std::uint32_t { None, Plus, Minus };

    // The cursors that the desktop draws in its own theme.
    enum class SystemCursor : std::uint8_t {
        None,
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

    Cursor(); // the arrow
    // Not explicit: wherever a cursor is asked for, a shape will do.
    Cursor(CursorShape shape, Badge badge = Badge::None);

    CursorShape GetShape() const { return shape; }

    Badge GetBadge() const { return badge; }

    SystemCursor GetSystemCursor() const { return systemCursor; }

    // Null for the cursors of the system; shared by all cursors of the same look.
    const std::shared_ptr<const CustomCursorResource>& GetResource() const { return resource; }

    // Shows the cursor, unless it is shown already.
    void Apply() const;
    static void ApplyArrow();

    // In points from the top left corner of the screen.
    static Point GetMouseScreenPosition();

private:
    CursorShape shape;
    std::shared_ptr<const CustomCursorResource> resource;
    Badge badge;
    SystemCursor systemCursor = SystemCursor::None;
};

} // namespace UI
