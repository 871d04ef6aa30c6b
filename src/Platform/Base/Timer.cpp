/*
 * Ties a callback to an object's life: building one adds a filled item to the run loop, and
 * destroying it cancels that same item.
 */
#include "Platform/Base/Timer.h"

namespace Platform {

Timer::Timer(std::function<void()> callback, std::chrono::milliseconds interval,
             std::shared_ptr<RunLoopGuard> guard, WhenBusy whenBusy, RunLoop& loop)
    : runLoop(loop),
      item(std::make_shared<RunLoop::Item>(RunLoop::Item{.callback = std::move(callback),
                                                         .guard = std::move(guard),
                                                         .interval = interval,
                                                         .skipsWhenBusy = whenBusy == WhenBusy::Skip})) {
    runLoop.Add(item);
}

// Cancel finds the item by the pointer that Add was given.
Timer::~Timer() { runLoop.Cancel(item); }

} // namespace Platform
