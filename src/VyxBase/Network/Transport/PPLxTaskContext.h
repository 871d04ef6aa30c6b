// Keeps asynchronous tasks from outliving what they work with.
#pragma once

#include <pplx/pplxtasks.h>

#include <functional>
#include <list>

namespace Network {

// The destructor cancels the tasks and waits for them. [one thread at a time]
class PPLxTaskContext {
public:
    PPLxTaskContext() = default;
    ~PPLxTaskContext();
    PPLxTaskContext(const PPLxTaskContext&) = delete;
    PPLxTaskContext& operator=(const PPLxTaskContext&) = delete;

    // The factory is called at once, with the token that will cancel its task.
    void AddTask(const std::function<pplx::task<void>(pplx::cancellation_token)>& makeTask);

private:
    pplx::cancellation_token_source cancellation;
    std::list<pplx::task<void>> tasks;
};

} // namespace Network
