// Shows whether a chain has come to its end.
#pragma once

#include <atomic>
#include <memory>
#include <utility>

namespace OperationChain {

enum class Progress { Underway, Finished, Dropped }; // dropped: a queue was full, or has gone with its owner

// [any thread]
class Future {
public:
    Progress GetProgress() const { return *progress; }

private:
    friend class Completion;

    explicit Future(std::shared_ptr<const std::atomic<Progress>> shared) : progress(std::move(shared)) {}

    std::shared_ptr<const std::atomic<Progress>> progress;
};

// The chain's side of a Future, which travels with the chain. If it is destroyed before Finish, the chain was
// dropped.
class Completion {
public:
    Completion() = default;
    Completion(Completion&&) noexcept = default;
    Completion& operator=(Completion&&) = delete;

    ~Completion() {
        auto underway = Progress::Underway;
        if (progress)
            progress->compare_exchange_strong(underway, Progress::Dropped);
    }

    void Finish() { *progress = Progress::Finished; }

    Future GetFuture() const { return Future(progress); }

private:
    std::shared_ptr<std::atomic<Progress>> progress =
        std::make_shared<std::atomic<Progress>>(Progress::Underway);
};

} // namespace OperationChain
