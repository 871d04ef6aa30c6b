#include "Canvas/UI/CanvasTimers.h"

#include "Canvas/UI/Window.h"
#include "Platform/Base/Clock.h"

namespace UI {

unsigned CanvasTimers::Set(Window* window, std::uint32_t milliseconds, bool oneShot) {
    unsigned id = 1;
    for (const Entry& entry : entries) {
        if (entry.id != id)
            break;
        ++id;
    }
    if (window && watched.insert(window).second)
        window->GetDestroyingSignal().Connect(lifetime, [this, window] { RemoveWindow(window); });

    const std::size_t position = id - 1;
    entries.insert(entries.begin() + static_cast<std::ptrdiff_t>(position),
                   {.id = id,
                    .interval = milliseconds,
                    .last = Platform::Clock::GetMilliseconds(),
                    .window = window,
                    .armed = !next,
                    .oneShot = oneShot});
    for (auto* each : {&current, &next})
        if (*each && **each >= position)
            ++**each;
    return id;
}

void CanvasTimers::Kill(unsigned id) {
    for (std::size_t position = 0; position < entries.size(); ++position)
        if (entries[position].id == id)
            return Remove(position);
}

void CanvasTimers::Remove(std::size_t position) {
    entries.erase(entries.begin() + static_cast<std::ptrdiff_t>(position));
    if (current == position)
        current.reset();
    for (auto* each : {&current, &next})
        if (*each && **each > position)
            --**each;
}

void CanvasTimers::RemoveWindow(Window* window) {
    watched.erase(window);
    for (std::size_t position = entries.size(); position-- > 0;)
        if (entries[position].window == window)
            Remove(position);
}

void CanvasTimers::Fire() {
    if (next)
        return; // called from a timer
    const Util::ScopeGuard armAll([this] {
        for (Entry& entry : entries)
            entry.armed = true;
    });
    const auto now = Platform::Clock::GetMilliseconds();
    for (std::size_t position = 0; position < entries.size();) {
        const Entry& entry = entries[position];
        position = entry.armed && entry.last + entry.interval <= now ? Dispatch(position, now) : position + 1;
    }
}

std::size_t CanvasTimers::Dispatch(std::size_t position, std::int64_t now) {
    current = position;
    next = position + 1;
    std::size_t following = 0;
    {
        // A timer that threw has fired too, else it would throw at every tick.
        const Util::ScopeGuard fired([&] {
            if (current) {
                entries[*current].last = now;
                if (entries[*current].oneShot)
                    Remove(*current);
            }
            following = *next;
            current.reset();
            next.reset();
        });
        if (Window* window = entries[position].window)
            window->OnTimer(entries[position].id);
    }
    return following;
}

} // namespace UI
