// Carries operations from one thread to another without a lock.
#pragma once

#include "OperationChain/WorkConsumerExecutor.h"
#include "OperationChain/WorkQueue.h"

namespace OperationChain {

class LockFreeQueueExecutor final : public WorkConsumerExecutor {
public:
    explicit LockFreeQueueExecutor(std::size_t capacity) : queue(capacity) {}

    void Post(TypeErasedFixedSizeContainer& operation) override { queue.TryPush(operation); }

    // Ends once the queue is found empty, so it also runs what is posted meanwhile.
    void ProcessWork() override;

    bool HasWork() const override { return !queue.IsEmpty(); }

private:
    WorkQueue queue;
};

} // namespace OperationChain
