// Work that others have left for a thread to run.
#pragma once

namespace OperationChain {

// [the thread that runs the work]
class WorkConsumer {
public:
    virtual ~WorkConsumer() = default;
    virtual void ProcessWork() = 0;
    virtual bool HasWork() const = 0;
};

} // namespace OperationChain
