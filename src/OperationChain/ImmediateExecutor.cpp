#include "OperationChain/ImmediateExecutor.h"

#include "OperationChain/TypeErasedFixedSizeContainer.h"

namespace OperationChain {

namespace {

// Made while the program loads: the first use may be on the audio thread.
const auto defaultExecutor = std::make_shared<ImmediateExecutor>();

} // namespace

const std::shared_ptr<ImmediateExecutor>& ImmediateExecutor::GetDefault() { return defaultExecutor; }

void ImmediateExecutor::Post(TypeErasedFixedSizeContainer& operation) { operation(); }

} // namespace OperationChain
