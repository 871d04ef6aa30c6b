/*
 * Picks the largest scale that the DPI allows and at least one monitor has room for, then caps it
 * while an editor stays open.
 */
#include "Platform/Window/ScaleChoice.h"

#include <algorithm>
#include <utility>

namespace Platform {

namespace {

constexpr double dpiPerQuarter = 24;

bool HasRoom(const Monitor& monitor, QuarterScale scale) {
    const Size needed =
        scale.ToPixels(Size{ScaleChoice::editor.width, ScaleChoice::editor.height + ScaleChoice::hostBars});
    return monitor.usable.width >= needed.width && monitor.usable.height >= needed.height;
}

// At 144 dpi the search passes over 12 to 7 and tries 6 quarters, which need 1182 by 975 usable
// pixels. The smallest scale is returned even if no monitor has room for it.
QuarterScale FindLargest(double dpi, std::span<const Monitor> monitors) {
    for (int quarters = QuarterScale::largest; quarters > QuarterScale::smallest; --quarters) {
        const QuarterScale scale(quarters);
        if (quarters * dpiPerQuarter <= dpi &&
            std::ranges::any_of(monitors, [&](const Monitor& monitor) { return HasRoom(monitor, scale); }))
            return scale;
    }
    return QuarterScale(QuarterScale::smallest);
}

} // namespace

QuarterScale ScaleChoice::Update(double dpi, std::span<const Monitor> monitors, bool isEditorOpen) {
    const QuarterScale found = FindLargest(dpi, monitors);
    const bool isNewDPI = std::exchange(lastDPI, dpi) != dpi;
    // Otherwise the limit stays, so a scale that fell with a lost monitor can climb back to it.
    if (isNewDPI || !isEditorOpen)
        limit = found;
    return QuarterScale(std::min(found.GetQuarters(), limit.GetQuarters()));
}

} // namespace Platform
