// Chooses the executor that takes a chain's next step to a given channel.
#pragma once

#include "OperationChain/ExecutorMap.h"

namespace OperationChain {

class ContinueOn {
public:
    ContinueOn(std::weak_ptr<ExecutorMap> executorMap, int channel,
               TraversalStrategy traversal = TraversalStrategy::Immediate)
        : map(std::move(executorMap)), target(channel), strategy(traversal) {}

    // From the executor that has run the step before. None when the map is gone or has no way there.
    std::weak_ptr<Executor> operator()(const std::weak_ptr<Executor>& previous) const;

private:
    std::weak_ptr<ExecutorMap> map;
    int target;
    TraversalStrategy strategy;
};

inline ContinueOn ContinueOnDeferred(std::weak_ptr<ExecutorMap> executorMap, int channel) {
    return {std::move(executorMap), channel, TraversalStrategy::Deferred};
}

} // namespace OperationChain
