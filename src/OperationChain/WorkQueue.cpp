#include "OperationChain/WorkQueue.h"

namespace OperationChain {

WorkQueue::WorkQueue(std::size_t capacity) : queue(capacity) {
    // Touches all pages, so that the first operations don't fault on the audio thread.
    TypeErasedFixedSizeContainer operation;
    while (TryPush(operation)) {
    }
    while (TryPop(operation)) {
    }
}

} // namespace OperationChain
