// The process's timers and posted events, run by a thread of their own since hosts offer no idle call.
#pragma once

#include "Platform/Base/RunLoopGuard.h"

#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

namespace Platform {

// Each item runs under the main lock and, inside it, under its guard, which is never waited for: the item is
// tried again soon instead. What an item throws is written to the error stream. [any thread]
class RunLoop {
public:
    using Clock = std::chrono::steady_clock;

    // The process's own, which is never destroyed.
    static RunLoop& Get();

    RunLoop() = default;
    ~RunLoop();
    RunLoop(const RunLoop&) = delete;
    RunLoop& operator=(const RunLoop&) = delete;

    // Events of one guard run in the order of their posting.
    void Post(std::function<void()> event, std::shared_ptr<RunLoopGuard> guard = {});
    // Dropped when the owner has gone by then. Who destroys an owner holds the main lock.
    void Post(std::function<void()> event, std::shared_ptr<RunLoopGuard> guard,
              std::weak_ptr<const void> owner);

    // Runs what is due on the calling thread. The first call ends the loop's own thread for good: this is for
    // tests that must run the same each time.
    void Step();

    // Whether the calling thread is running an item of some loop.
    static bool IsRunningItem();

private:
    friend class Timer;

    struct Item {
        std::function<void()> callback;
        std::shared_ptr<RunLoopGuard> guard;
        Clock::duration interval{}; // zero: runs once
        bool skipsWhenBusy = false;
        Clock::time_point due{};
        std::thread::id runner{}; // set while it runs
        bool cancelled = false;
    };

    struct BusyGuard {
        std::shared_ptr<RunLoopGuard> guard;
        Clock::time_point until;
    };

    void Add(std::shared_ptr<Item> item);
    void Cancel(const std::shared_ptr<Item>& item);

    void Serve();
    bool WaitForDue();
    bool IsStopped();
    void RequestStop();
    void StopWithin(Clock::duration time);

    bool RunNext(Clock::time_point now);
    void Run(Item& item);
    void Postpone(Item& item);
    std::shared_ptr<Item> TakeDue(Clock::time_point now);
    // With the mutex held.
    Clock::time_point GetStart(const Item& item) const;
    static void SkipToNextTick(Item& item);

    std::mutex mutex; // taken after the main lock, never held while an item runs
    std::condition_variable changed;
    std::condition_variable ended;
    std::vector<std::shared_ptr<Item>> items;
    std::vector<BusyGuard> busyGuards;
    std::thread service;
    bool serving = false;
    bool stopped = false;
};

} // namespace Platform
