// The thread that stores messages and decides which are sent.
#pragma once

#include "OperationChain/NotifyExecutor.h"
#include "OperationChain/ThreadWorkWaiter.h"
#include "VyxBase/Util/FunctionThread.h"

#include <atomic>

namespace Analytics {

// Runs jobs in the order in which they were posted. What a job throws ends that job alone.
class WorkThread final : public OperationChain::Executor {
public:
    WorkThread();
    ~WorkThread() override;

    void Post(OperationChain::TypeErasedFixedSizeContainer& job) override; // [any thread]

    template <std::invocable Function>
    void Post(Function function) {
        OperationChain::TypeErasedFixedSizeContainer job(std::move(function));
        Post(job);
    }

    // Ends the thread and runs what is left on the caller's. Jobs that come later are never run.
    void Close();

private:
    void Run();

    const std::shared_ptr<std::mutex> mutex = std::make_shared<std::mutex>();
    const std::shared_ptr<std::condition_variable> wake = std::make_shared<std::condition_variable>();
    const std::shared_ptr<OperationChain::NotifyExecutor> executor;
    OperationChain::ThreadWorkWaiter waiter;
    std::atomic<bool> closed = false;
    Util::FunctionThread thread;
};

} // namespace Analytics
