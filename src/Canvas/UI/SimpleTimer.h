// A repeating call on the run loop, made as UI code of one plug-in instance.
#pragma once

#include "Platform/Base/Timer.h"

#include <cstdint>
#include <functional>
#include <memory>

namespace UI {

class CanvasUICodeToken;

// The first tick comes at once. With an interval of zero it is the only one.
class SimpleTimer {
public:
    // With tryLock a tick is left out while the UI lock is busy, otherwise it comes as soon as the lock is
    // free. A null token means ticks without a lock.
    SimpleTimer(std::function<void()> callback, std::uint32_t milliseconds, bool tryLock,
                std::shared_ptr<CanvasUICodeToken> token, Platform::RunLoop& loop = Platform::RunLoop::Get());
    SimpleTimer(void (*function)(void*), void* context, std::uint32_t milliseconds, bool tryLock,
                std::shared_ptr<CanvasUICodeToken> token);
    virtual ~SimpleTimer() = default;

private:
    Platform::Timer timer;
};

} // namespace UI
