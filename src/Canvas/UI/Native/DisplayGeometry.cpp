#include "Canvas/UI/Native/DisplayGeometry.h"

#include "Canvas/UI/Native/PlatformSupport.h"

#include <algorithm>

namespace UI::Native {

namespace {

// In 64 bits: saved geometry may hold anything.
std::int64_t GetOverlap(const Rect& a, const Rect& b) {
    const Rect shared = a.Intersected(b);
    return shared.IsEmpty() ? 0 : static_cast<std::int64_t>(shared.GetWidth()) * shared.GetHeight();
}

// Moves the start of an extent so that it lies between lowest and highest.
int Align(int start, int extent, int lowest, int highest) {
    if (start < lowest)
        return lowest;
    return static_cast<std::int64_t>(start) + extent - 1 > highest ? highest - extent + 1 : start;
}

} // namespace

Rect GetDisplayBoundsForRect(const Rect& rect) {
    const std::vector<Rect> displays = GetPlatformSupportFactory().GetDisplays();
    if (displays.empty())
        return rect;
    return *std::max_element(displays.begin(), displays.end(), [&](const Rect& a, const Rect& b) {
        return GetOverlap(rect, a) < GetOverlap(rect, b);
    });
}

Rect FitRectToScreens(const Rect& rect) {
    const Rect display = GetDisplayBoundsForRect(rect);
    if (display.IsEmpty() || rect.IsEmpty())
        return rect;
    // Extents beyond the range of int count as too large.
    const auto fit = [](int first, int last, int most) {
        return static_cast<int>(std::min<std::int64_t>(static_cast<std::int64_t>(last) - first + 1, most));
    };
    const int width = fit(rect.left, rect.right, display.GetWidth());
    const int height = fit(rect.top, rect.bottom, display.GetHeight());
    return Rect::At(Align(rect.left, width, display.left, display.right),
                    Align(rect.top, height, display.top, display.bottom), width, height);
}

} // namespace UI::Native
