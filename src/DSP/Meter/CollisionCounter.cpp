// Window and count of the collision counter.
#include "DSP/Meter/CollisionCounter.h"

namespace DSP::Meter {

CollisionCounter::CollisionCounter(std::uint16_t maxWindow) {
    // Reserving here lets SetWindow fill the history without allocating, for windows up to
    // maxWindow.
    history.reserve(maxWindow);
    highest.Reserve(maxWindow);
}

void CollisionCounter::SetWindow(std::optional<std::uint16_t> newWindow) {
    window = newWindow;
    history.assign(window.value_or(0), false);
    position = 0;
    count = 0;
    highest.Reset(history.size());
}

std::uint32_t CollisionCounter::Push(bool happens) {
    // Without a window the count covers everything since the last SetWindow.
    if (!window)
        return count += happens;
    if (history.empty())
        return happens;
    count += happens;
    // The slot about to be overwritten holds the oldest entry. With a window of 3, pushing true,
    // true, false, true makes count 1, 2, 2, 2.
    count -= history[position];
    history[position] = happens;
    if (++position == history.size())
        position = 0;
    return highest.Push(static_cast<std::uint16_t>(count));
}

} // namespace DSP::Meter
