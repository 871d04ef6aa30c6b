// Steady milliseconds for whatever measures time in the editor; tests move them by hand.
#pragma once

#include <cstdint>

namespace Platform {

class Clock {
public:
    // Never goes back, whatever happens to the system's time. [any thread]
    static std::int64_t GetMilliseconds();

    // For tests: while it lives, time stands still until it is moved. One at a time.
    class Manual {
    public:
        Manual();
        ~Manual();
        Manual(const Manual&) = delete;
        Manual& operator=(const Manual&) = delete;

        void Advance(std::int64_t milliseconds);
    };
};

} // namespace Platform
