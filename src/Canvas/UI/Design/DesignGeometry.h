// What design mode computes with: items in the frame, and both directions alike.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "Fennick/DesignInterface.h"

#include <array>
#include <cstdint>
#include <map>
#include <vector>

namespace UI {

// Windows and toolkit views.
using DesignItem = Fennick::DesignInterface;
using DesignItems = std::vector<DesignItem*>;
using DesignRects = std::map<DesignItem*, Rect>;

enum class Axis { X, Y };
inline constexpr std::array bothAxes{Axis::X, Axis::Y};

constexpr Axis GetOther(Axis axis) { return axis == Axis::X ? Axis::Y : Axis::X; }

// The part of a rectangle along one axis, both ends included.
struct Span {
    int first = 0;
    int last = -1;

    constexpr int GetLength() const { return WrapAdd(WrapSubtract(last, first), 1); }

    constexpr int GetCentre() const { return WrapAdd(first, GetLength() / 2); }

    constexpr bool Contains(int position) const { return position >= first && position <= last; }
};

constexpr int Get(Point point, Axis axis) { return axis == Axis::X ? point.m_x : point.m_y; }

constexpr Span GetSpan(const Rect& rect, Axis axis) {
    return axis == Axis::X ? Span{rect.left, rect.right} : Span{rect.top, rect.bottom};
}

constexpr Rect MakeRect(Axis axis, Span along, Span across) {
    return axis == Axis::X ? Rect{along.first, along.last, across.first, across.last}
                           : Rect{across.first, across.last, along.first, along.last};
}

// The item's rectangle in the frame.
inline Rect GetFrameRect(DesignItem& item) {
    return Rect::At(item.GetAbsolutePosition(), item.GetRect().GetSize());
}

// Many toolkit views have no name.
inline String GetLabel(DesignItem& item) {
    const String name = item.GetName();
    return name.IsEmpty() ? item.GetDisplayName() : name;
}

// Where a press takes hold of an item: -1 moves the first edge along that axis, 1 the last, and 0 for both
// the whole item.
struct DesignHandle {
    int x = 0;
    int y = 0;
    bool movable = true;

    constexpr int Get(Axis axis) const { return axis == Axis::X ? x : y; }

    constexpr bool IsBody() const { return x == 0 && y == 0; }

    static DesignHandle Find(DesignItem& item, Point point);
};

} // namespace UI
