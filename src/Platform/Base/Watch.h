// A call on the run loop whenever a file descriptor can be read, for as long as the object lives.
#pragma once

#include "Platform/Base/RunLoop.h"

namespace Platform {

// Also called when the other side has closed it, again and again until the watch is destroyed. Destroy it
// like a Timer, and close the descriptor afterwards.
class Watch {
public:
    Watch(int descriptor, std::function<void()> callback, std::shared_ptr<RunLoopGuard> guard = {},
          RunLoop& loop = RunLoop::Get());
    ~Watch();
    Watch(const Watch&) = delete;
    Watch& operator=(const Watch&) = delete;

private:
    RunLoop& runLoop;
    const std::shared_ptr<RunLoop::Item> item;
};

} // namespace Platform
