// An executor that keeps operations until the thread that runs them asks.
#pragma once

#include "OperationChain/Executor.h"
#include "OperationChain/WorkConsumer.h"

namespace OperationChain {

class WorkConsumerExecutor : public WorkConsumer, public Executor {};

} // namespace OperationChain
