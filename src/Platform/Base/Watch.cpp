/*
 * Does for a descriptor what a timer does for an interval: adds an item when built, cancels it
 * when destroyed.
 */
#include "Platform/Base/Watch.h"

namespace Platform {

Watch::Watch(int descriptor, std::function<void()> callback, std::shared_ptr<RunLoopGuard> guard,
             RunLoop& loop)
    : runLoop(loop),
      item(std::make_shared<RunLoop::Item>(RunLoop::Item{
          .callback = std::move(callback), .guard = std::move(guard), .descriptor = descriptor})) {
    runLoop.Add(item);
}

Watch::~Watch() { runLoop.Cancel(item); }

} // namespace Platform
