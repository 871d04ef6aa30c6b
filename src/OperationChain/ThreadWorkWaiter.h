// Lets a worker thread sleep until one of its consumers has work.
#pragma once

#include "OperationChain/WorkConsumer.h"

#include <condition_variable>
#include <memory>
#include <mutex>
#include <vector>

namespace OperationChain {

class ThreadWorkWaiter final : public WorkConsumer {
public:
    using Consumers = std::vector<std::shared_ptr<WorkConsumer>>;

    // Serves the consumers in the order of the list.
    ThreadWorkWaiter(std::shared_ptr<std::mutex> workMutex,
                     std::shared_ptr<std::condition_variable> wakeSignal, Consumers consumerList);

    // Returns after one turn of work, or after a call of Wake. [worker thread]
    void WaitForWork();
    // Ends a wait without work, for example to stop the thread. [any thread]
    void Wake();

    void ProcessWork() override;
    bool HasWork() const override;

private:
    const std::shared_ptr<std::mutex> mutex;
    const std::shared_ptr<std::condition_variable> wake;
    const Consumers consumers;
    bool wakeRequested = false; // guarded by the mutex
};

} // namespace OperationChain
