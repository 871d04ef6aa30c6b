/*
 * Keeps numbered timers in a map and calls OnTimer on the windows whose interval has run out. Fire
 * walks the map by number and hands each due timer to Dispatch, which restarts or erases it after
 * the call. Timers set during a pass stay unarmed until it ends.
 */
#include "Canvas/UI/CanvasTimers.h"

#include "Canvas/UI/Window.h"
#include "Platform/Base/Clock.h"

namespace UI {

unsigned CanvasTimers::Set(Window* window, std::uint32_t milliseconds, bool oneShot) {
    unsigned id = 1;
    while (timers.contains(id))
        ++id;
    // Connects a window once, however many timers it sets. Kill leaves it in the set, because the
    // connection stays too.
    if (window && watched.insert(window).second)
        window->GetDestroyingSignal().Connect(lifetime, [this, window] { RemoveWindow(window); });

    timers[id] = {.interval = milliseconds,
                  .last = Platform::Clock::GetMilliseconds(),
                  .window = window,
                  .armed = !isFiring,
                  .oneShot = oneShot};
    return id;
}

void CanvasTimers::Kill(unsigned id) { timers.erase(id); }

void CanvasTimers::RemoveWindow(Window* window) {
    watched.erase(window);
    std::erase_if(timers, [window](const auto& each) { return each.second.window == window; });
}

void CanvasTimers::Fire() {
    if (isFiring)
        return; // called from a timer
    isFiring = true;
    const Util::ScopeGuard armAll([this] {
        isFiring = false;
        for (auto& [id, timer] : timers)
            timer.armed = true;
    });
    const auto now = Platform::Clock::GetMilliseconds();
    for (auto next = timers.begin(); next != timers.end();) {
        const unsigned id = next->first;
        if (const Timer& timer = next->second; timer.armed && timer.last + timer.interval <= now)
            Dispatch(id, now);
        // Looked up anew by number, since the call may have erased this entry or its neighbours:
        // if timer 1 kills timer 2, the walk goes on at 3.
        next = timers.upper_bound(id);
    }
}

void CanvasTimers::Dispatch(unsigned id, std::int64_t now) {
    // A timer that threw has fired too, else it would throw at every tick.
    const Util::ScopeGuard fired([&] {
        const auto found = timers.find(id);
        if (found == timers.end() || !found->second.armed)
            return; // killed, and another may have its number
        // Counts from this pass and not from the due time: with an interval of 100, a timer due at
        // 200 but fired at 250 is next due at 350.
        found->second.last = now;
        if (found->second.oneShot)
            timers.erase(found);
    });
    if (Window* window = timers.at(id).window)
        window->OnTimer(id);
}

} // namespace UI
