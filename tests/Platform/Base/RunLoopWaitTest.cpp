/*
 * Checks Watch and RunLoop::Wait(), which lets an item wait in the middle of its work while the
 * loop goes on serving others. A wait gives up the item's locks, runs queued items above it on the
 * same stack, and returns true if its condition comes to hold, or false if it is ended by
 * EndWaits() or by the loop's destruction. Pipe feeds the watch, and Lock counts its levels so
 * that they can be given up and taken back as a whole.
 */
#include "Platform/Base/MainLock.h"
#include "Platform/Base/RunLoopLock.h"
#include "Platform/Base/Timer.h"
#include "Platform/Base/Watch.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include <array>
#include <atomic>
#include <future>
#include <string>

namespace {

using namespace std::chrono_literals;
using Platform::MainLock;
using Platform::RunLoop;

struct Pipe {
    Pipe() { EXPECT_EQ(pipe(ends.data()), 0); }

    ~Pipe() {
        close(ends[0]);
        CloseWriter();
    }

    void Write(char byte) const { EXPECT_EQ(write(ends[1], &byte, 1), 1); }

    // Returns 0 once the writer is closed and the pipe is empty, as read() then leaves byte
    // untouched; a zero byte therefore can't be sent as data.
    char Read() const {
        char byte = 0;
        EXPECT_LE(read(ends[0], &byte, 1), 1);
        return byte;
    }

    void CloseWriter() {
        // The -1 keeps the destructor from closing the same descriptor a second time.
        if (ends[1] >= 0)
            close(std::exchange(ends[1], -1));
    }

    std::array<int, 2> ends{};
};

// Like an editor's lock, which UI code holds in stretches.
class Lock : public Platform::RunLoopLock, public Platform::RunLoopGuard {
public:
    bool TryEnter() override {
        if (!mutex.try_lock())
            return false;
        if (stretches++ == 0)
            NoteTaken();
        return true;
    }

    void Leave() override {
        if (--stretches == 0)
            NoteReleased();
        mutex.unlock();
    }

    // The mutex is recursive, so other threads get in only after as many unlocks as locks: with
    // stretches at 2 it unlocks twice and returns 2, from which TakeBack() later locks twice.
    Levels GiveUp() override {
        const unsigned held = std::exchange(stretches, 0);
        if (held > 0)
            NoteReleased();
        for (unsigned i = 0; i < held; ++i)
            mutex.unlock();
        return {.stretches = held};
    }

    void TakeBack(Levels levels) override {
        for (unsigned i = 0; i < levels.stretches; ++i)
            mutex.lock();
        if (levels.stretches > 0)
            NoteTaken();
        stretches = levels.stretches;
    }

    std::recursive_mutex mutex;
    unsigned stretches = 0;
};

TEST(Watch, CallsWhenTheDescriptorCanBeRead) {
    RunLoop loop;
    Pipe pipe;
    std::promise<std::string> all;
    std::string text;
    std::unique_ptr<Platform::Watch> watch;
    // Keeps the callback, which may reset watch, from running before watch is assigned.
    std::unique_lock main(MainLock::Get());
    watch = std::make_unique<Platform::Watch>(
        pipe.ends[0],
        [&] {
            if (const char byte = pipe.Read())
                text += byte;
            else { // closed
                watch.reset();
                all.set_value(text);
            }
        },
        nullptr, loop);
    // Together, these timers are always late.
    const auto work = [] { std::this_thread::sleep_for(2ms); };
    // Each tick takes at least 2 ms at an interval of 1 ms, so the timers leave the loop no idle
    // time; the watch has to get its turn all the same.
    const Platform::Timer busy(work, 1ms, nullptr, Platform::Timer::WhenBusy::Retry, loop);
    const Platform::Timer alsoBusy(work, 1ms, nullptr, Platform::Timer::WhenBusy::Retry, loop);
    main.unlock();
    pipe.Write('a');
    std::this_thread::sleep_for(5ms);
    // A call reads one byte, so when several are waiting the watch has to call again until the end
    // of the pipe is seen.
    pipe.Write('b');
    pipe.Write('c');
    pipe.CloseWriter();
    EXPECT_EQ(all.get_future().get(), "abc");
}

TEST(RunLoopWait, ServesAllOthersAndHoldsNoLocks) {
    RunLoop loop;
    const auto lock = std::make_shared<Lock>();
    std::promise<void> waiting, over;
    std::atomic<bool> answered = false;
    int ticks = 0, others = 0;
    const Platform::Timer timer(
        [&] {
            if (++ticks > 1)
                return;
            // These two need the lock that this tick holds. They run inside Wait(), so waiting is
            // set only once the wait is under way.
            loop.Post([&] { ++others; }, lock);
            loop.Post([&] { waiting.set_value(); }, lock);
            EXPECT_TRUE(loop.Wait([&] { return answered.load(); }));
            EXPECT_EQ(others, 1);
            EXPECT_EQ(ticks, 1); // it isn't run again while it waits
            EXPECT_EQ(lock->stretches, 1U);
            over.set_value();
        },
        1ms, lock, Platform::Timer::WhenBusy::Retry, loop);
    waiting.get_future().wait();
    {
        const std::lock_guard main(MainLock::Get());
        const std::lock_guard ui(lock->mutex);
        answered = true;
        loop.Post({});
        // The condition holds now, but Wait() can't return before it has its locks back, and this
        // thread has both.
        EXPECT_EQ(over.get_future().wait_for(20ms), std::future_status::timeout);
    }
    const auto ticksAgain = [&] {
        const std::lock_guard main(MainLock::Get());
        return ticks > 1;
    };
    while (!ticksAgain())
        std::this_thread::yield();
    EXPECT_FALSE(loop.Wait([] { return false; })); // outside of items
}

// Two editors' questions lie on the stack, and the lower one's editor is closed.
TEST(RunLoopWait, EndsWithThoseAboveItBeforeTheirOwnerIsDestroyed) {
    RunLoop loop;
    const auto lower = std::make_shared<Lock>(), upper = std::make_shared<Lock>();
    std::promise<void> waiting;
    std::string order;
    const auto never = [] { return false; };
    loop.Post(
        [&] {
            loop.Post(
                [&] {
                    loop.Post([&] {
                        // No wait belongs to this new lock, so there is nothing to end and both
                        // waits go on.
                        EXPECT_TRUE(loop.EndWaits(*std::make_shared<Lock>()));
                        waiting.set_value();
                    });
                    EXPECT_FALSE(loop.Wait(never));
                    order += 'u';
                },
                upper);
            EXPECT_FALSE(loop.Wait(never));
            EXPECT_FALSE(loop.Wait(never)); // nor can it ask again
            order += 'l';
        },
        lower);
    waiting.get_future().wait();

    const std::lock_guard main(MainLock::Get());
    const std::lock_guard again(MainLock::Get());
    ASSERT_TRUE(lower->TryEnter()); // as the host's call holds it
    // The two items can finish only if this thread's levels of both locks are given up meanwhile
    // and then restored. The upper wait lies on top of the lower one's stack and has to return
    // first, hence "ul".
    EXPECT_TRUE(loop.EndWaits(*lower));
    EXPECT_EQ(order, "ul");
    EXPECT_EQ(lower->stretches, 1U);
    lower->Leave();
}

TEST(RunLoopWait, IsOnlyDismissedWhenEndedFromAbove) {
    RunLoop loop;
    loop.Step();
    const auto lock = std::make_shared<Lock>();
    bool refused = false, ended = false;
    loop.Post(
        [&] {
            // Runs inside the wait below, which can't return before this event does. EndWaits()
            // therefore dismisses the wait but answers false; the later call finds none left and
            // answers true.
            loop.Post([&] { refused = !loop.EndWaits(*lock); });
            EXPECT_FALSE(loop.Wait([] { return false; }));
            loop.Post([&] { ended = loop.EndWaits(*lock); });
        },
        lock);
    loop.Step();
    loop.Step();
    EXPECT_TRUE(refused);
    EXPECT_TRUE(ended);
}

TEST(RunLoopWait, EndsWithTheLoop) {
    auto loop = std::make_unique<RunLoop>();
    std::promise<void> waiting;
    std::promise<bool> result;
    loop->Post([&] {
        // Runs only once the outer event is in Wait(), so the loop is destroyed during a wait.
        loop->Post([&] { waiting.set_value(); });
        result.set_value(loop->Wait([] { return false; }));
    });
    waiting.get_future().wait();
    loop.reset();
    EXPECT_FALSE(result.get_future().get());
}

} // namespace
