// The queue of operations between one posting and one running thread.
#pragma once

#include "OperationChain/TypeErasedFixedSizeContainer.h"
#include "VyxBase/Util/ReaderWriterQueue.h"

namespace OperationChain {

// Allocated in full when it is made. An empty queue made for 1024 operations takes 2044, one for 100 takes
// 127.
class WorkQueue {
public:
    explicit WorkQueue(std::size_t capacity);

    // False leaves the operation with the caller. [posting thread]
    bool TryPush(TypeErasedFixedSizeContainer& operation) { return queue.try_enqueue(std::move(operation)); }

    // Allocates when there is no more room.
    void Push(TypeErasedFixedSizeContainer& operation) { queue.enqueue(std::move(operation)); }

    // [running thread]
    bool TryPop(TypeErasedFixedSizeContainer& operation) { return queue.try_dequeue(operation); }

    bool IsEmpty() const { return !queue.peek(); }

private:
    moodycamel::ReaderWriterQueue<TypeErasedFixedSizeContainer, 512> queue;
};

} // namespace OperationChain
