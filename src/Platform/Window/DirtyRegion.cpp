#include "Platform/Window/DirtyRegion.h"

#include <algorithm>
#include <cstdint>
#include <utility>

namespace Platform {

namespace {

constexpr std::size_t mostRects = 16; // beyond that one large picture costs less than many small ones

std::int64_t GetArea(const Rect& rect) { return std::int64_t(rect.width) * rect.height; }

} // namespace

void DirtyRegion::Add(Rect rect) {
    if (rect.IsEmpty())
        return;
    // Joins two rectangles if that adds no area: neighbours become one, and covered ones disappear.
    for (bool joined = true; joined;) {
        joined = false;
        for (auto other = rects.begin(); other != rects.end(); ++other) {
            const Rect both = rect.Unite(*other);
            if (GetArea(both) > GetArea(rect) + GetArea(*other))
                continue;
            rect = both;
            rects.erase(other);
            joined = true;
            break;
        }
    }
    if (rects.size() == mostRects) {
        for (const Rect& other : std::exchange(rects, {}))
            rect = rect.Unite(other);
    }
    rects.push_back(rect);
}

std::vector<Rect> DirtyRegion::Take(Rect bounds) {
    auto taken = std::exchange(rects, {});
    for (Rect& rect : taken)
        rect = rect.Intersect(bounds);
    std::erase_if(taken, [](const Rect& rect) { return rect.IsEmpty(); });
    return taken;
}

} // namespace Platform
