// The timers that windows set, all driven by the tick of their canvas.
#pragma once

#include "VyxBase/Util/Trackable.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <map>
#include <unordered_set>

namespace UI {

class Window;

// [main thread]
class CanvasTimers : noncopyable {
public:
    // Returns the smallest free number from 1 on. The timer ends with its window.
    unsigned Set(Window* window, std::uint32_t milliseconds, bool oneShot);
    void Kill(unsigned id);

    // Calls the windows whose time has come, each once however late it is. They may set and kill timers and
    // destroy windows meanwhile; new timers wait for the next pass.
    void Fire();

private:
    struct Timer {
        std::uint32_t interval;
        std::int64_t last; // when it was set or last fired
        Window* window;
        bool armed; // false until the pass ends in which it was set
        bool oneShot;
    };

    void Dispatch(unsigned id, std::int64_t now);
    void RemoveWindow(Window* window);

    std::map<unsigned, Timer> timers; // by id
    bool isFiring = false;
    std::unordered_set<Window*> watched;
    Tracker lifetime;
};

} // namespace UI
