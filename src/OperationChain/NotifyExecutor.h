// Hands operations to a worker thread and wakes it.
#pragma once

#include "OperationChain/WorkConsumerExecutor.h"
#include "OperationChain/WorkQueue.h"

#include <condition_variable>
#include <memory>
#include <mutex>

namespace OperationChain {

// Drops nothing: its queue grows. Any thread but the audio thread may post.
class NotifyExecutor final : public WorkConsumerExecutor {
public:
    // The mutex and the condition variable are those of the worker thread's ThreadWorkWaiter.
    NotifyExecutor(std::size_t capacity, std::shared_ptr<std::condition_variable> wakeSignal,
                   std::shared_ptr<std::mutex> workMutex);

    void Post(TypeErasedFixedSizeContainer& operation) override;
    // Runs the operations with the mutex released.
    void ProcessWork() override;

    // Call it with the mutex held, or while nobody posts.
    bool HasWork() const override { return !queue.IsEmpty(); }

private:
    WorkQueue queue;
    const std::shared_ptr<std::condition_variable> wake;
    const std::shared_ptr<std::mutex> mutex;
};

} // namespace OperationChain
