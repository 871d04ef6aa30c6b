/*
 * Passes jobs to one thread through a queue, whose executor and waiter share a mutex and a
 * condition variable. Close ends the thread before it runs the remaining jobs itself.
 */
#include "Analytics/WorkThread.h"

#include <cstdio>

namespace Analytics {

namespace {

constexpr std::size_t QueueCapacity = 100;

// An exception mustn't keep the jobs behind it from running.
template <typename Function>
void Guard(Function function) {
    try {
        function();
    } catch (const std::exception& exception) {
        std::fprintf(stderr, "Usage can't be reported: %s\n", exception.what());
    }
}

} // namespace

WorkThread::WorkThread()
    : executor(std::make_shared<OperationChain::NotifyExecutor>(QueueCapacity, wake, mutex)),
      waiter(mutex, wake, {executor}),
      thread("Analytics::WorkThread", [this] { Run(); }) {
    thread.Start();
}

WorkThread::~WorkThread() { Close(); }

void WorkThread::Post(OperationChain::TypeErasedFixedSizeContainer& job) { executor->Post(job); }

void WorkThread::Close() {
    // Only the first call gets past this, so the destructor does nothing after an explicit Close.
    if (closed.exchange(true))
        return;
    // By now closed is true, so the woken thread leaves the loop in Run.
    waiter.Wake();
    thread.Stop();
    while (executor->HasWork())
        Guard([this] { executor->ProcessWork(); });
}

void WorkThread::Run() {
    while (!closed)
        Guard([this] { waiter.WaitForWork(); });
}

} // namespace Analytics
