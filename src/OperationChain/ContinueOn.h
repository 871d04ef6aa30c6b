// Chooses the executor that takes a chain's next step to a given channel.
#pragma once

#include "OperationChain/ExecutorMap.h"

namespace OperationChain {

class ContinueOn {
public:
    ContinueOn(std::weak_ptr<ExecutorMap> executorMap, int channel,
               TraversalStrategy traversal = TraversalStrategy::Immediate)
        : map(std::move(executorMap)), target(channel), strategy(traversal) {}

    // Takes the executor that has run the step before. When the map is gone or has no way to the channel, the
    // next step runs at once on the same thread.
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
