#include "VyxBase/Network/Transport/PPLxTaskContext.h"

namespace Network {

PPLxTaskContext::~PPLxTaskContext() {
    cancellation.cancel();
    for (const auto& task : tasks) {
        try {
            task.wait();
        } catch (...) {
            // The task has ended, and that is all that counts here.
        }
    }
}

void PPLxTaskContext::AddTask(const std::function<pplx::task<void>(pplx::cancellation_token)>& makeTask) {
    tasks.remove_if([](const auto& task) { return task.is_done(); });
    tasks.push_back(makeTask(cancellation.get_token()));
}

} // namespace Network
