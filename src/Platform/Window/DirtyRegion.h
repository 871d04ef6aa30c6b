// The rectangles of a view that wait to be shown: few, and without what another one covers.
#pragma once

#include "Platform/Window/Geometry.h"

#include <vector>

namespace Platform {

class DirtyRegion {
public:
    void Add(Rect rect);

    bool IsEmpty() const { return rects.empty(); }

    // The rectangles inside the bounds; the region is empty afterwards.
    std::vector<Rect> Take(Rect bounds);

private:
    std::vector<Rect> rects;
};

} // namespace Platform
