// The executors between the threads of one owner, who numbers the threads as its channels.
#pragma once

#include "OperationChain/Executor.h"

#include <map>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

namespace OperationChain {

class ThreadWorkWaiter;
class WorkConsumerExecutor;

enum class ChannelKind {
    PolledNoWorkerAccess, // nothing goes from here to a worker thread
    Polled,               // its thread calls RunChannel
    WorkerThread,         // its thread sleeps in a ThreadWorkWaiter
};

struct ChannelDescriptor {
    int channel;
    ChannelKind kind;
};

// For a step that stays on its channel: run it inside the call that has finished the one before, or at the
// channel's next turn. For a step to another channel it makes no difference.
enum class TraversalStrategy { Immediate, Deferred };

// Complete before it is used; look-ups take no lock and allocate nothing. Only the thread of its "from"
// channel may post to an executor, unless it leads to another channel's worker thread.
class ExecutorMap {
public:
    using Channels = std::pair<int, int>; // from, to

    // Both directions between all channels, each with a queue of this capacity.
    ExecutorMap(std::vector<ChannelDescriptor> channelList, std::size_t capacity);
    ~ExecutorMap(); // destroys what is still queued without running it
    ExecutorMap(const ExecutorMap&) = delete;
    ExecutorMap& operator=(const ExecutorMap&) = delete;

    // Null when there is none.
    Executor* GetExecutor(int from, int to, TraversalStrategy strategy) const;
    std::shared_ptr<Executor> GetSharedExecutor(int from, int to, TraversalStrategy strategy) const;
    // For a thread that isn't one of the channels: it can only reach worker threads.
    std::shared_ptr<Executor> GetExecutorForForeignThread(int target) const;
    std::optional<Channels> FindChannelsOfExecutor(const std::weak_ptr<Executor>& executor) const;
    std::shared_ptr<ThreadWorkWaiter> GetWorkerWaiter(int channel) const;

    // Runs everything that has been posted to the channel. [its thread]
    void RunChannel(int channel);

private:
    void CreateChannelExecutors(const ChannelDescriptor& descriptor, std::size_t capacity);

    const std::vector<ChannelDescriptor> channels;
    std::map<int, std::shared_ptr<ThreadWorkWaiter>> workerWaiters;
    std::map<Channels, std::shared_ptr<Executor>> immediateExecutors;
    std::map<Channels, std::shared_ptr<WorkConsumerExecutor>> queues; // within a channel: the deferred ones
};

} // namespace OperationChain
