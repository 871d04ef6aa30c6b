/*
 * Turns the choices of UI code into the arguments of a platform timer: the token becomes a guard
 * around the ticks, and tryLock decides between skipping and retrying a busy one.
 */
#include "Canvas/UI/SimpleTimer.h"

#include "Canvas/UI/UICodeGuard.h"

namespace UI {

namespace {

std::shared_ptr<Platform::RunLoopGuard> MakeGuard(std::shared_ptr<CanvasUICodeToken> token) {
    return token ? std::make_shared<UICodeGuard>(std::move(token)) : nullptr;
}

} // namespace

// An empty callback is replaced by one that does nothing, since calling an empty std::function
// would throw.
SimpleTimer::SimpleTimer(std::function<void()> callback, std::uint32_t milliseconds, bool tryLock,
                         std::shared_ptr<CanvasUICodeToken> token, Platform::RunLoop& loop)
    : timer(
          callback ? std::move(callback) : [] {}, std::chrono::milliseconds(milliseconds),
          MakeGuard(std::move(token)),
          tryLock ? Platform::Timer::WhenBusy::Skip : Platform::Timer::WhenBusy::Retry, loop) {}

// The context is kept as a bare pointer, so it has to outlive the timer.
SimpleTimer::SimpleTimer(void (*function)(void*), void* context, std::uint32_t milliseconds, bool tryLock,
                         std::shared_ptr<CanvasUICodeToken> token)
    : SimpleTimer([function, context] { function(context); }, milliseconds, tryLock, std::move(token)) {}

} // namespace UI
