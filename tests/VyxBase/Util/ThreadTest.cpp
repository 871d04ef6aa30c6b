/*
 * Checks how threads start, finish, restart and take on a name, priority and signal mask, and also
 * a scoped global override and a recursive lock. The thread functions report through captured
 * local variables, so a test joins the thread before it reads them.
 */
#include "VyxBase/Util/FunctionThread.h"
#include "VyxBase/Util/ScopedGlobalOverride.h"

#include <gmock/gmock.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <future>

namespace {

using Util::FunctionThread;
using State = Util::Thread::State;

TEST(Thread, RunsAgainAfterEachRun) {
    std::atomic<int> runs = 0;
    FunctionThread thread(String(), [&] { ++runs; });
    // Joining a thread that was never started succeeds.
    EXPECT_TRUE(thread.Join());
    for (int i = 0; i < 3; ++i)
        thread.Start(); // waits for the run before
    EXPECT_TRUE(thread.Join());
    EXPECT_EQ(runs, 3);
    EXPECT_EQ(thread.GetState(), State::Idle);
}

TEST(Thread, JoinsWithATimeOut) {
    std::promise<void> release;
    FunctionThread thread("Waiting", [released = release.get_future().share()] { released.wait(); });
    thread.Start();
    // The function waits for the promise, so neither a time-out of 0 nor one of 15 ms can see it
    // end. Only set_value() lets the last Join() succeed.
    EXPECT_FALSE(thread.Join(0));
    EXPECT_FALSE(thread.Join(15));
    release.set_value();
    EXPECT_TRUE(thread.Join(60'000));
    EXPECT_EQ(thread.GetState(), State::Idle);
}

TEST(Thread, CanBeWaitedForBySeveral) {
    // Two threads wait for the same run, and many rounds vary which comes first. Even rounds wait
    // without a limit, odd ones with a time-out.
    for (int round = 0; round < 100; ++round) {
        FunctionThread thread("Shared", [] {});
        thread.Start();
        const auto wait = [&] {
            return thread.Join(round % 2 ? std::optional<std::uint32_t>(60'000) : std::nullopt);
        };
        auto other = std::async(std::launch::async, wait);
        EXPECT_TRUE(wait());
        EXPECT_TRUE(other.get());
    }
}

TEST(Thread, SurvivesAnExceptionAndHidesFromTheHostsSignals) {
    bool blocked = false;
    FunctionThread thread("Throwing", [&] {
        sigset_t signals;
        // With a null set the call changes nothing and only reads the current mask. SIGINT must be
        // blocked so that it goes to another thread of the host, but SIGSEGV must not be, since a
        // handler could not run for a fault in this thread.
        pthread_sigmask(SIG_SETMASK, nullptr, &signals);
        blocked = sigismember(&signals, SIGINT) && !sigismember(&signals, SIGSEGV);
        throw std::runtime_error("expected in this test");
    });
    thread.Start();
    EXPECT_TRUE(thread.Join());
    EXPECT_TRUE(blocked);
}

TEST(Thread, HasANameAndAPriority) {
    using Priority = Util::Thread::Priority;
    for (const auto& [priority, nice] :
         {std::pair(Priority::Lowest, 3), {Priority::BelowNormal, 1}, {Priority::Normal, 0}}) {
        // Linux keeps 15 bytes of a thread's name and a closing zero. The name below has 17 bytes,
        // as é takes two, and its first 15 end just before the é.
        char name[16] = {};
        int found = -1;
        FunctionThread thread(
            "Fourteen letteré",
            [&] {
                pthread_getname_np(pthread_self(), name, sizeof(name));
                // On Linux the nice value belongs to the thread, so its own ID is asked for.
                found = getpriority(PRIO_PROCESS, static_cast<id_t>(gettid()));
            },
            priority);
        const int own = getpriority(PRIO_PROCESS, 0);
        thread.Start();
        thread.Join();
        EXPECT_STREQ(name, "Fourteen letter"); // no half character
        // The value is relative to that of the test, which may itself run under nice. It ends at
        // 19: 18 + 3 gives 19, not 21.
        EXPECT_EQ(found, std::min(own + nice, 19));
    }
}

TEST(ScopedGlobalOverride, PutsBackWhatWasThere) {
    using Util::ScopedGlobalOverride;
    EXPECT_EQ(ScopedGlobalOverride::Marker().Restore(), 0u);
    // The copy is taken after Marker was restored and is itself restored between the two uses of
    // Empty, so these lines depend on their order.
    const auto saved = ScopedGlobalOverride::Save();
    EXPECT_EQ(ScopedGlobalOverride::Empty().Restore(), 0xFFFFFFFFu);
    EXPECT_EQ(saved.Restore(), 0u);
    EXPECT_EQ(ScopedGlobalOverride::Empty().Restore(), 0xFFFFFFFFu);
}

TEST(CriticalSection, IsRecursive) {
    Atomic::CriticalSection section("Test");
    // Tries the lock from another thread, because the owner's own TryLock() would succeed. get()
    // waits for the answer, and a lock that was taken is released on the thread that took it.
    const auto isFree = [&] {
        return std::async(std::launch::async,
                          [&] {
                              const bool taken = section.TryLock();
                              if (taken)
                                  section.Unlock();
                              return taken;
                          })
            .get();
    };
    section.Lock();
    EXPECT_TRUE(section.TryLock());
    // Lock() and TryLock() entered twice, so after one Unlock() the section is still held, and
    // only the second frees it.
    section.Unlock();
    EXPECT_FALSE(isFree());
    section.Unlock();
    EXPECT_TRUE(isFree());
}

} // namespace
