#include "OperationChain/NotifyExecutor.h"

namespace OperationChain {

NotifyExecutor::NotifyExecutor(std::size_t capacity, std::shared_ptr<std::condition_variable> wakeSignal,
                               std::shared_ptr<std::mutex> workMutex)
    : queue(capacity), wake(std::move(wakeSignal)), mutex(std::move(workMutex)) {}

void NotifyExecutor::Post(TypeErasedFixedSizeContainer& operation) {
    {
        const std::lock_guard lock(*mutex);
        queue.Push(operation);
    }
    wake->notify_one();
}

void NotifyExecutor::ProcessWork() {
    for (;;) {
        TypeErasedFixedSizeContainer operation;
        {
            const std::lock_guard lock(*mutex);
            if (!queue.TryPop(operation))
                return;
        }
        operation();
    }
}

} // namespace OperationChain
