// The timers that windows set, all driven by the tick of their canvas.
#pragma once

#include "VyxBase/Util/Trackable.h"
#include "VyxBase/Util/Types.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <unordered_set>
#include <vector>

namespace UI {

class Window;

// [main thread]
class CanvasTimers : noncopyable {
public:
    // The smallest number from 1 on that is free. The timer ends with its window.
    unsigned Set(Window* window, std::uint32_t milliseconds, bool oneShot);
    void Kill(unsigned id);

    // Calls the windows whose time has come, each once however late it is. They may set and kill timers and
    // destroy windows meanwhile; new timers wait for the next pass.
    void Fire();

private:
    struct Entry {
        unsigned id;
        std::uint32_t interval;
        std::int64_t last; // when it was set or last fired
        Window* window;
        bool armed;
        bool oneShot;
    };

    // Returns where the pass goes on.
    std::size_t Dispatch(std::size_t position, std::int64_t now);
    void Remove(std::size_t position);
    void RemoveWindow(Window* window);

    std::vector<Entry> entries; // by id
    // Where the running pass is and goes on. No current one: its timer has been killed.
    std::optional<std::size_t> current;
    std::optional<std::size_t> next;
    std::unordered_set<Window*> watched;
    Tracker lifetime;
};

} // namespace UI
