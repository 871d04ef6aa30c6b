// Work in steps, each on a thread of its choice and with the result of the one before.
#pragma once

#include "OperationChain/Executor.h"
#include "OperationChain/TypeErasedFixedSizeContainer.h"

#include <memory>
#include <tuple>
#include <type_traits>
#include <utility>

namespace OperationChain {

// Nothing is allocated: the steps that are left travel inside the posted operation, which has to have room
// for them. An operation that finds its queue full is destroyed without running, by the thread that posts it.
// Only queues from other threads to a worker thread grow instead.
//   Execute(uiExecutor, Chain()
//       .Then(ContinueOn(map, audio), [...]() mutable { return swap(...); })
//       .ThenDeallocate(ContinueOn(map, ui)));
template <typename... Steps>
class Chain {
public:
    explicit Chain(Steps... list) : steps(std::move(list)...) {}

    // The mapper names the executor of the step, given the one that has run the step before.
    template <typename Mapper, typename Function>
    auto Then(Mapper mapper, Function function) && {
        return std::apply(
            [&](auto&... present) {
                return Chain<Steps..., std::pair<Mapper, Function>>(
                    std::move(present)..., std::pair(std::move(mapper), std::move(function)));
            },
            steps);
    }

    // Takes the last result to the thread that is to destroy it.
    template <typename Mapper>
    auto ThenDeallocate(Mapper mapper) && {
        return std::move(*this).Then(std::move(mapper), [](auto&&) {});
    }

    // Hands over the steps, to run them in another way.
    std::tuple<Steps...> TakeSteps() && { return std::move(steps); }

private:
    template <typename... Any>
    friend void Execute(const std::weak_ptr<Executor>& current, Chain<Any...> chain);

    std::tuple<Steps...> steps;
};

Chain() -> Chain<>;

namespace Detail {

template <typename Step, typename... Rest, typename... Input>
void PostSteps(const std::weak_ptr<Executor>& previous, std::tuple<Step, Rest...> steps, Input... input) {
    std::weak_ptr<Executor> executor = std::get<0>(steps).first(previous);
    const auto target = executor.lock();
    if (!target)
        return;
    TypeErasedFixedSizeContainer operation(
        [executor, steps = std::move(steps), ... carried = std::move(input)]() mutable {
            std::apply(
                [&](Step& step, Rest&... rest) {
                    if constexpr (sizeof...(Rest) == 0) {
                        step.second(std::move(carried)...);
                    } else if constexpr (std::is_void_v<decltype(step.second(std::move(carried)...))>) {
                        step.second(std::move(carried)...);
                        PostSteps(executor, std::tuple<Rest...>(std::move(rest)...));
                    } else {
                        auto result = step.second(std::move(carried)...);
                        PostSteps(executor, std::tuple<Rest...>(std::move(rest)...), std::move(result));
                    }
                },
                steps);
        });
    target->Post(operation);
}

} // namespace Detail

// The current executor is the immediate one of the calling thread's channel.
template <typename... Steps>
void Execute(const std::weak_ptr<Executor>& current, Chain<Steps...> chain) {
    Detail::PostSteps(current, std::move(chain.steps));
}

} // namespace OperationChain
