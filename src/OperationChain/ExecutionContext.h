// Where a chain starts, and memory that its steps may use until it ends.
#pragma once

#include "OperationChain/ExecutorMap.h"

#include <memory>
#include <memory_resource>

namespace OperationChain {

// Travels with the chain, so that only the step that runs uses it.
class ExecutionContext {
public:
    // The channel is that of the calling thread.
    ExecutionContext(const ExecutorMap& map, int channel)
        : executor(map.GetSharedExecutor(channel, channel, TraversalStrategy::Immediate)) {}

    const std::weak_ptr<Executor>& GetExecutor() const { return executor; }

    // What is allocated here is freed with the context, not before.
    std::pmr::memory_resource& GetMemory() const { return *memory; }

private:
    static constexpr std::size_t firstBlock = 1024;

    std::weak_ptr<Executor> executor;
    std::unique_ptr<std::pmr::monotonic_buffer_resource> memory =
        std::make_unique<std::pmr::monotonic_buffer_resource>(firstBlock);
};

} // namespace OperationChain
