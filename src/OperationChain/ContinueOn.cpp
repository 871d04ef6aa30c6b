#include "OperationChain/ContinueOn.h"

#include "OperationChain/ImmediateExecutor.h"

namespace OperationChain {

std::weak_ptr<Executor> ContinueOn::operator()(const std::weak_ptr<Executor>& previous) const {
    std::shared_ptr<Executor> next;
    if (const auto executors = map.lock()) {
        if (const auto channels = executors->FindChannelsOfExecutor(previous))
            next = executors->GetSharedExecutor(channels->second, target, strategy);
        else
            next = executors->GetExecutorForForeignThread(target);
    }
    if (next)
        return next;
    return ImmediateExecutor::GetDefault();
}

} // namespace OperationChain
