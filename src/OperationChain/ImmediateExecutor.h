// Runs each operation at once, on the posting thread.
#pragma once

#include "OperationChain/Executor.h"

#include <memory>

namespace OperationChain {

class ImmediateExecutor final : public Executor {
public:
    // For steps that have no thread to go to.
    static const std::shared_ptr<ImmediateExecutor>& GetDefault();

    void Post(TypeErasedFixedSizeContainer& operation) override;
};

} // namespace OperationChain
