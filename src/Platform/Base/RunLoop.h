// The process's timers and posted events, on a thread of their own, as hosts make idle calls only to editors.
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

class RunLoopLock;

// Each item runs under the main lock and, inside it, under its guard, which is never waited for: the item is
// tried again soon instead. What an item throws is written to the error stream. [any thread]
class RunLoop {
public:
    using Clock = std::chrono::steady_clock;

    // The process's own loop, which is never destroyed.
    static RunLoop& Get();

    RunLoop();
    ~RunLoop();
    RunLoop(const RunLoop&) = delete;
    RunLoop& operator=(const RunLoop&) = delete;

    // Events of one guard run in the order of their posting.
    void Post(std::function<void()> event, std::shared_ptr<RunLoopGuard> guard = {});
    // Dropped when the owner has gone by then. Whoever destroys an owner must hold the main lock.
    void Post(std::function<void()> event, std::shared_ptr<RunLoopGuard> guard,
              std::weak_ptr<const void> owner);

    // For questions to the user, inside an item: runs all items that aren't on the stack until the condition
    // holds, which is checked under the main lock after each. In between the thread holds neither that lock
    // nor any of the UI code's. False when somebody ended the wait or the loop: then give up at once.
    bool Wait(const std::function<bool()>& isDone);
    // To be called, with the main lock, before destroying what the given lock guards: ends the waits of items
    // that hold that one, and those above them on the stack, and returns when these items have returned. The
    // caller's locks are given up meanwhile. False when the caller runs inside such an item: then try again
    // in a later one.
    bool EndWaits(RunLoopLock& lock);

    // Runs what is due on the calling thread. The first call ends the loop's own thread for good: this is for
    // tests that must run the same each time.
    void Step();

    // For tests too: while it lives, items run in its steps and in waits there, and nowhere else.
    class Manual {
    public:
        explicit Manual(RunLoop& itsLoop = Get());
        ~Manual();
        Manual(const Manual&) = delete;
        Manual& operator=(const Manual&) = delete;

        void Step() { loop.RunDue(); }

    private:
        RunLoop& loop;
    };

    // Whether the calling thread is running an item of some loop.
    static bool IsRunningItem();

private:
    friend class Timer;
    friend class Watch;

    struct Item {
        std::function<void()> callback;
        std::shared_ptr<RunLoopGuard> guard;
        Clock::duration interval{}; // zero: runs once
        bool skipsWhenBusy = false;
        int descriptor = -1;   // runs whenever it can be read
        bool readable = false; // since the last run
        Clock::time_point due{};
        std::thread::id runner{}; // set while it runs
        std::uint64_t run = 0;    // the number of its last run
        bool cancelled = false;
    };

    struct BusyGuard {
        std::shared_ptr<RunLoopGuard> guard;
        Clock::time_point until;
    };

    struct WaitRecord;

    struct Sources;

    void Add(std::shared_ptr<Item> item);
    void Cancel(const std::shared_ptr<Item>& item);

    void Serve();
    bool WaitForDue(const WaitRecord* wait);
    void RunDue();
    bool MayServe();
    void RequestStop();
    void StopWithin(Clock::duration time);

    bool RunNext(Clock::time_point now);
    void Run(Item& item);
    void Postpone(Item& item);
    std::shared_ptr<Item> TakeDue(Clock::time_point now);
    // With the mutex held.
    void Wake();
    void Sleep(std::unique_lock<std::mutex>& queue, Clock::time_point until);
    Clock::time_point GetStart(const Item& item) const;
    static void SkipToNextTick(Item& item);

    std::mutex mutex; // taken after the main lock, never held while an item runs
    std::condition_variable ended;
    std::vector<std::shared_ptr<Item>> items;
    std::vector<BusyGuard> busyGuards;
    std::vector<std::uint64_t> runs;  // those on the stack
    std::vector<WaitRecord*> waits;   // the innermost last
    std::vector<RunLoopLock*> ending; // their items can't wait any more
    std::uint64_t lastRun = 0;
    std::thread service;
    std::unique_ptr<Sources> spareSources; // keeps its memory from one sleep to the next
    const int wakeEvent;
    bool sleeping = false;
    bool polling = false;
    bool paused = false;
    bool serving = false;
    bool stopped = false;
};

} // namespace Platform
