#include "OperationChain/NonRecurrentExecutor.h"

namespace OperationChain {

void NonRecurrentExecutor::ProcessWork() {
    const bool drainsFirst = firstReceives;
    firstReceives = !drainsFirst;
    (drainsFirst ? first : second).ProcessWork();
}

} // namespace OperationChain
