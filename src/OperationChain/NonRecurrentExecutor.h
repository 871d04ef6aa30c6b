// Keeps operations that a thread posts to itself until its next turn.
#pragma once

#include "OperationChain/LockFreeQueueExecutor.h"

#include <atomic>

namespace OperationChain {

// What is posted during a turn runs in the next one, so that work which posts itself again doesn't go on for
// ever.
class NonRecurrentExecutor final : public WorkConsumerExecutor {
public:
    explicit NonRecurrentExecutor(std::size_t capacity) : first(capacity), second(capacity) {}

    void Post(TypeErasedFixedSizeContainer& operation) override { GetReceiving().Post(operation); }

    void ProcessWork() override;

    bool HasWork() const override {
        return const_cast<NonRecurrentExecutor*>(this)->GetReceiving().HasWork();
    }

private:
    LockFreeQueueExecutor& GetReceiving() { return firstReceives ? first : second; }

    std::atomic<bool> firstReceives = false;
    LockFreeQueueExecutor first;
    LockFreeQueueExecutor second;
};

} // namespace OperationChain
