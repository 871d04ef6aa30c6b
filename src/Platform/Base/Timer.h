// A repeating call on the run loop, for as long as the object lives.
#pragma once

#include "Platform/Base/RunLoop.h"

namespace Platform {

// Ticks at once, then at every interval; once only when that is zero. Missed ticks are not made up for.
// Destroying it waits for a tick that runs on another thread, so whoever does so must hold no lock that the
// tick may want, unless it holds the main lock too and the tick isn't waiting for the user. A tick may
// destroy its own timer.
class Timer {
public:
    enum class WhenBusy { Retry, Skip };

    Timer(std::function<void()> callback, std::chrono::milliseconds interval,
          std::shared_ptr<RunLoopGuard> guard = {}, WhenBusy whenBusy = WhenBusy::Retry,
          RunLoop& loop = RunLoop::Get());
    ~Timer();
    Timer(const Timer&) = delete;
    Timer& operator=(const Timer&) = delete;

private:
    RunLoop& runLoop;
    const std::shared_ptr<RunLoop::Item> item;
};

} // namespace Platform
