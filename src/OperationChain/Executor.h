// Where an operation is posted to be run.
#pragma once

namespace OperationChain {

class TypeErasedFixedSizeContainer;

class Executor {
public:
    virtual ~Executor() = default;

    // Takes the operation out of the caller's hands when there is room; what stays there is the caller's to
    // destroy. Allocates nothing.
    virtual void Post(TypeErasedFixedSizeContainer& operation) = 0;
};

} // namespace OperationChain
