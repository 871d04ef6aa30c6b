/*
 * Checks the order, locking and lifetime of RunLoop events and Timer ticks. An item runs under the
 * main lock and, if it has one, its guard, either on the loop's own thread or inside Step() on the
 * caller's. Tests that need an exact order call Step() once right away, after which posted items
 * wait for the next Step(); the others meet the loop's thread through promises, atomics and the
 * main lock.
 */
#include "Platform/Base/MainLock.h"
#include "Platform/Base/Timer.h"

#include <gmock/gmock.h>

#include <atomic>
#include <future>
#include <string>

namespace {

using namespace std::chrono_literals;
using Platform::RunLoop;
using Platform::Timer;

// A lock that a test can hold on another thread.
class Guard : public Platform::RunLoopGuard {
public:
    bool TryEnter() override {
        const bool entered = mutex.try_lock();
        entries += entered ? 1 : 0;
        refusals += entered ? 0 : 1;
        return entered;
    }

    void Leave() override {
        ++exits;
        mutex.unlock();
    }

    std::recursive_mutex mutex;
    std::atomic<int> entries = 0, exits = 0, refusals = 0;
};

// Needed where an item is put off and tried again later, since one Step() may come too early. It
// has no time limit: a condition that never holds keeps the test here.
void StepUntil(RunLoop& loop, const std::function<bool()>& condition) {
    while (!condition()) {
        std::this_thread::sleep_for(1ms);
        loop.Step();
    }
}

TEST(RunLoop, RunsEventsOnItsOwnThreadUnderTheMainLockAndTheGuard) {
    RunLoop loop;
    const auto guard = std::make_shared<Guard>();
    std::promise<std::thread::id> runner;
    std::unique_lock main(Platform::MainLock::Get());
    loop.Post(
        [&] {
            EXPECT_TRUE(RunLoop::IsRunningItem());
            EXPECT_EQ(guard->entries - guard->exits, 1);
            runner.set_value(std::this_thread::get_id());
        },
        guard);
    auto id = runner.get_future();
    // The test still holds the main lock, so the event can't have run yet.
    EXPECT_EQ(id.wait_for(20ms), std::future_status::timeout);
    main.unlock();
    EXPECT_NE(id.get(), std::this_thread::get_id());
    EXPECT_FALSE(RunLoop::IsRunningItem());
}

TEST(RunLoop, StepsOnTheCallersThreadAndInOrder) {
    RunLoop loop;
    loop.Step();
    std::string order;
    const auto add = [&](char mark) { return [&order, mark] { order += mark; }; };
    loop.Post([&] {
        order += 'a';
        loop.Post(add('d'));
        // Runs what is queued so far: b, the event that throws, c and d. The exception mustn't
        // stop the loop, and e is added after the nested Step() returns, which gives "abcde".
        loop.Step(); // such as from a modal dialog: the running event isn't run again
        order += 'e';
    });
    loop.Post(add('b'));
    loop.Post([] { throw std::runtime_error("expected in this test"); });
    loop.Post(add('c'));
    EXPECT_EQ(order, "");
    loop.Step();
    EXPECT_EQ(order, "abcde");
}

TEST(RunLoop, DropsEventsWhoseOwnerHasGone) {
    RunLoop loop;
    loop.Step();
    auto owner = std::make_shared<int>(1);
    int calls = 0;
    // The loop must not keep the owner alive. This event runs while it exists, the second one
    // destroys it, and the third is then dropped, so calls stays at 1.
    loop.Post([&] { ++calls; }, nullptr, owner);
    loop.Post([&] { owner.reset(); });
    loop.Post([&] { ++calls; }, nullptr, owner);
    loop.Step();
    EXPECT_EQ(calls, 1);
}

TEST(RunLoop, HoldsBackEventsOfABusyGuardOnly) {
    RunLoop loop;
    loop.Step();
    const auto guard = std::make_shared<Guard>();
    std::string order;
    std::promise<void> locked, release;
    // The lock has to be held on another thread, as the recursive mutex would let the test's own
    // thread in again.
    std::thread holder([&, released = release.get_future()] {
        const std::lock_guard lock(guard->mutex);
        locked.set_value();
        released.wait();
    });
    locked.get_future().wait();
    loop.Post([&] { order += 'a'; }, guard);
    loop.Post([&] { order += 'b'; }, guard);
    loop.Post([&] { order += 'c'; });
    loop.Step();
    EXPECT_EQ(order, "c");
    release.set_value();
    holder.join();
    StepUntil(loop, [&] { return order.size() == 3; });
    EXPECT_EQ(order, "cab");
}

TEST(Timer, TicksAtOnceAndThenAtItsInterval) {
    RunLoop loop;
    loop.Step();
    int often = 0, rarely = 0, once = 0;
    const Timer oftenTimer([&] { ++often; }, 5ms, nullptr, Timer::WhenBusy::Retry, loop);
    const Timer rareTimer([&] { ++rarely; }, 1h, nullptr, Timer::WhenBusy::Retry, loop);
    const Timer onceTimer([&] { ++once; }, 0ms, nullptr, Timer::WhenBusy::Retry, loop);
    // All three tick at once. After that, the one with 5 ms goes on, the one with an hour stays at
    // 1, and an interval of 0 means a single tick.
    loop.Step();
    EXPECT_EQ(often, 1);
    StepUntil(loop, [&] { return often == 3; });
    EXPECT_EQ(rarely, 1);
    EXPECT_EQ(once, 1);
}

TEST(Timer, SkipsOrRetriesWhenItsGuardIsBusy) {
    for (const auto whenBusy : {Timer::WhenBusy::Skip, Timer::WhenBusy::Retry}) {
        RunLoop loop;
        loop.Step();
        const auto guard = std::make_shared<Guard>();
        int ticks = 0;
        // With an interval of an hour, a tick after the release can come from a retry alone.
        const Timer timer([&] { ++ticks; }, 1h, guard, whenBusy, loop);
        std::promise<void> locked, release;
        std::thread holder([&, released = release.get_future()] {
            const std::lock_guard lock(guard->mutex);
            locked.set_value();
            released.wait();
        });
        locked.get_future().wait();
        loop.Step();
        EXPECT_EQ(ticks, 0);
        release.set_value();
        holder.join();
        if (whenBusy == Timer::WhenBusy::Retry)
            StepUntil(loop, [&] { return ticks > 0; });
        std::this_thread::sleep_for(5ms);
        loop.Step();
        EXPECT_EQ(ticks, whenBusy == Timer::WhenBusy::Retry ? 1 : 0);
    }
}

TEST(Timer, CanBeDestroyedByItsOwnTick) {
    RunLoop loop;
    const auto token = std::make_shared<int>();
    std::unique_ptr<Timer> timer;
    std::promise<void> destroyed;
    {
        // Keeps the first tick, which needs the main lock, from running before timer is assigned.
        const std::lock_guard main(Platform::MainLock::Get());
        timer = std::make_unique<Timer>(
            [&, held = token] {
                // Destroys the timer, and yet the running callable has to stay intact until it
                // returns, because its captures are used on the next line.
                timer.reset();
                destroyed.set_value();
            },
            1ms, nullptr, Timer::WhenBusy::Retry, loop);
    }
    destroyed.get_future().wait();
    const std::lock_guard main(Platform::MainLock::Get());
    EXPECT_EQ(token.use_count(), 1);
}

TEST(Timer, IsOverWhenDestroyedFromAnotherThread) {
    RunLoop loop;
    const auto guard = std::make_shared<Guard>();
    for (int round = 0; round < 200; ++round) {
        std::atomic<int> ticks = 0;
        {
            const Timer timer(
                [&] {
                    ++ticks;
                    std::this_thread::sleep_for(100us); // the timer is destroyed meanwhile
                },
                1ms, guard, Timer::WhenBusy::Skip, loop);
            // Odd rounds wait for a tick to begin, so the destructor can meet it halfway; even
            // rounds destroy the timer at once. In both, the destructor must not return while a
            // tick runs, since ticks goes out of scope next.
            while (round % 2 && ticks == 0)
                std::this_thread::yield();
        }
        EXPECT_EQ(guard->entries, guard->exits);
    }
}

} // namespace
