// Where an operation is posted to be run.
#pragma once

namespace OperationChain {

class TypeErasedFixedSizeContainer;

class Executor {
public:
    virtual ~Executor() = default;

    // Takes the operation from the caller if there is room; otherwise the caller destroys it. Allocates
    // nothing, except for a worker thread.
    virtual void Post(TypeErasedFixedSizeContainer& operation) = 0;
};

} // namespace OperationChain
