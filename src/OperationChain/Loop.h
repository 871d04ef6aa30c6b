// A chain that goes back to an earlier step when it has come to its end.
#pragma once

#include "OperationChain/Chain.h"
#include "OperationChain/ExecutionContext.h"
#include "OperationChain/Future.h"
#include "OperationChain/ImmediateExecutor.h"

#include <concepts>

namespace OperationChain {

namespace Detail {

// The steps stay in here, and the posted operations refer to them.
template <std::size_t First, typename Condition, typename... Steps>
struct Loop : std::enable_shared_from_this<Loop<First, Condition, Steps...>> {
    Loop(ExecutionContext start, std::tuple<Steps...> list, Condition again)
        : context(std::move(start)), steps(std::move(list)), condition(std::move(again)) {}

    template <std::size_t Index>
    void Post(const std::weak_ptr<Executor>& previous) {
        std::weak_ptr<Executor> executor = std::get<Index>(steps).first(previous);
        const auto target = executor.lock();
        if (!target)
            return;
        TypeErasedFixedSizeContainer operation([self = this->shared_from_this(), executor] {
            std::get<Index>(self->steps).second();
            if constexpr (Index + 1 < sizeof...(Steps))
                self->template Post<Index + 1>(executor);
            else if (self->condition())
                self->template Post<First>(executor);
            else
                self->completion.Finish();
        });
        target->Post(operation);
    }

    ExecutionContext context;
    std::tuple<Steps...> steps;
    Condition condition;
    Completion completion;
};

} // namespace Detail

// After the last step, and on its thread, the condition decides whether the chain goes on with step First.
// One of the repeated steps must leave its channel or be deferred, or the loop would never let its thread go.
// Steps hand on no results.
template <std::size_t First, std::predicate Condition, typename... Steps>
Future ExecuteLoop(ExecutionContext context, Chain<Steps...> chain, Condition condition) {
    static_assert(First < sizeof...(Steps));
    const auto loop = std::make_shared<Detail::Loop<First, Condition, Steps...>>(
        std::move(context), std::move(chain).TakeSteps(), std::move(condition));
    loop->template Post<0>(loop->context.GetExecutor());
    return loop->completion.GetFuture();
}

// Runs the chain once.
template <typename... Steps>
Future Execute(ExecutionContext context, Chain<Steps...> chain) {
    Completion completion;
    const auto future = completion.GetFuture();
    const auto start = context.GetExecutor();
    const auto stay = [](const std::weak_ptr<Executor>&) -> std::weak_ptr<Executor> {
        return ImmediateExecutor::GetDefault();
    };
    Execute(start, std::move(chain).Then(stay, [end = std::move(completion), kept = std::move(context)](
                                                   auto&&...) mutable { end.Finish(); }));
    return future;
}

} // namespace OperationChain
