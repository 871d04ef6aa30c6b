#include "OperationChain/LockFreeQueueExecutor.h"

namespace OperationChain {

void LockFreeQueueExecutor::ProcessWork() {
    TypeErasedFixedSizeContainer operation;
    while (queue.TryPop(operation))
        operation();
}

} // namespace OperationChain
