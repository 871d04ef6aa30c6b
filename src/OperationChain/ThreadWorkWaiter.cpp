#include "OperationChain/ThreadWorkWaiter.h"

#include <algorithm>

namespace OperationChain {

ThreadWorkWaiter::ThreadWorkWaiter(std::shared_ptr<std::mutex> workMutex,
                                   std::shared_ptr<std::condition_variable> wakeSignal,
                                   Consumers consumerList)
    : mutex(std::move(workMutex)), wake(std::move(wakeSignal)), consumers(std::move(consumerList)) {}

void ThreadWorkWaiter::WaitForWork() {
    {
        std::unique_lock lock(*mutex);
        wake->wait(lock, [this] { return wakeRequested || HasWork(); });
        wakeRequested = false;
    }
    ProcessWork();
}

void ThreadWorkWaiter::Wake() {
    {
        const std::lock_guard lock(*mutex);
        wakeRequested = true;
    }
    wake->notify_all();
}

void ThreadWorkWaiter::ProcessWork() {
    for (const auto& consumer : consumers)
        consumer->ProcessWork();
}

bool ThreadWorkWaiter::HasWork() const {
    return std::any_of(consumers.begin(), consumers.end(), [](const auto& each) { return each->HasWork(); });
}

} // namespace OperationChain
