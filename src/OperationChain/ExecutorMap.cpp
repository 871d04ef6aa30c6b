#include "OperationChain/ExecutorMap.h"

#include "OperationChain/ImmediateExecutor.h"
#include "OperationChain/LockFreeQueueExecutor.h"
#include "OperationChain/NonRecurrentExecutor.h"
#include "OperationChain/NotifyExecutor.h"
#include "OperationChain/ThreadWorkWaiter.h"

#include <algorithm>
#include <chrono>

namespace OperationChain {

ExecutorMap::ExecutorMap(std::vector<ChannelDescriptor> channelList, std::size_t capacity)
    : channels(std::move(channelList)) {
    for (const auto& descriptor : channels)
        CreateChannelExecutors(descriptor, capacity);
}

ExecutorMap::~ExecutorMap() = default;

void ExecutorMap::CreateChannelExecutors(const ChannelDescriptor& descriptor, std::size_t capacity) {
    const int target = descriptor.channel;
    const auto deferred = std::make_shared<NonRecurrentExecutor>(capacity);
    queues[{target, target}] = deferred;
    immediateExecutors[{target, target}] = std::make_shared<ImmediateExecutor>();
    if (descriptor.kind != ChannelKind::WorkerThread) {
        for (const auto& source : channels)
            if (source.channel != target)
                queues[{source.channel, target}] = std::make_shared<LockFreeQueueExecutor>(capacity);
        return;
    }
    const auto wake = std::make_shared<std::condition_variable>();
    const auto mutex = std::make_shared<std::mutex>();
    ThreadWorkWaiter::Consumers consumers{deferred};
    for (const auto& source : channels) {
        if (source.channel == target || source.kind == ChannelKind::PolledNoWorkerAccess)
            continue;
        const auto executor = std::make_shared<NotifyExecutor>(capacity, wake, mutex);
        queues[{source.channel, target}] = executor;
        consumers.push_back(executor);
    }
    workerWaiters[target] = std::make_shared<ThreadWorkWaiter>(mutex, wake, std::move(consumers));
}

Executor* ExecutorMap::GetExecutor(int from, int to, TraversalStrategy strategy) const {
    if (from == to && strategy == TraversalStrategy::Immediate) {
        const auto found = immediateExecutors.find({from, to});
        return found != immediateExecutors.end() ? found->second.get() : nullptr;
    }
    const auto found = queues.find({from, to});
    return found != queues.end() ? found->second.get() : nullptr;
}

std::shared_ptr<Executor> ExecutorMap::GetSharedExecutor(int from, int to, TraversalStrategy strategy) const {
    if (from == to && strategy == TraversalStrategy::Immediate) {
        const auto found = immediateExecutors.find({from, to});
        return found != immediateExecutors.end() ? found->second : nullptr;
    }
    const auto found = queues.find({from, to});
    return found != queues.end() ? found->second : nullptr;
}

std::shared_ptr<Executor> ExecutorMap::GetExecutorForForeignThread(int target) const {
    const auto reachesTarget = [target](const ChannelDescriptor& source) {
        return source.channel != target && source.kind != ChannelKind::PolledNoWorkerAccess;
    };
    const auto count = std::count_if(channels.begin(), channels.end(), reachesTarget);
    if (!workerWaiters.contains(target) || count == 0)
        return nullptr;
    // Any source will do, since their queues are locked; the clock spreads the callers over them.
    auto skipped = std::chrono::steady_clock::now().time_since_epoch().count() % count;
    for (const auto& source : channels)
        if (reachesTarget(source) && skipped-- == 0)
            return GetSharedExecutor(source.channel, target, TraversalStrategy::Immediate);
    return nullptr;
}

std::optional<ExecutorMap::Channels>
ExecutorMap::FindChannelsOfExecutor(const std::weak_ptr<Executor>& executor) const {
    const auto isSame = [&executor](const auto& entry) {
        return !entry.second.owner_before(executor) && !executor.owner_before(entry.second);
    };
    if (const auto found = std::find_if(immediateExecutors.begin(), immediateExecutors.end(), isSame);
        found != immediateExecutors.end())
        return found->first;
    if (const auto found = std::find_if(queues.begin(), queues.end(), isSame); found != queues.end())
        return found->first;
    return {};
}

std::shared_ptr<ThreadWorkWaiter> ExecutorMap::GetWorkerWaiter(int channel) const {
    const auto found = workerWaiters.find(channel);
    return found != workerWaiters.end() ? found->second : nullptr;
}

void ExecutorMap::RunChannel(int channel) {
    for (const auto& [ends, queue] : queues) {
        if (ends.second != channel)
            continue;
        queue->ProcessWork();
        // Once more, for what the work of the first pass has led to on the other side.
        if (ends.first != channel)
            queue->ProcessWork();
    }
}

} // namespace OperationChain
