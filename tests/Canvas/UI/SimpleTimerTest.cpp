/*
 * Checks that a timer runs its function between Enter and Leave of its token, and what it does
 * when the UI lock is taken. The loop is stepped by hand, and token and function write into one
 * string, which shows the order of their calls.
 */
#include "Canvas/UI/SimpleTimer.h"

#include "Canvas/UI/CanvasUICodeToken.h"
#include "VyxBase/Util/CriticalSection.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

class Token final : public UI::CanvasUICodeToken {
public:
    Atomic::CriticalSection& GetLock() override { return lock; }

    bool IsUIGone() const override { return false; }

    Atomic::CriticalSection lock{"UI"};
    std::string calls;

private:
    void Enter() override { calls += '('; }

    void Leave() override { calls += ')'; }
};

TEST(SimpleTimerTest, TicksAsUICodeWhenTheLockIsFree) {
    Platform::RunLoop loop;
    const auto token = std::make_shared<Token>();
    const auto tick = [&] { token->calls += 'x'; };
    {
        const UI::SimpleTimer once(tick, 0, false, token, loop);
        // With an interval of 0 the timer ticks once, however often the loop is stepped.
        for (int i = 0; i < 3; ++i)
            loop.Step();
        EXPECT_EQ(token->calls, "(x)");

        const UI::SimpleTimer impatient(tick, 60000, true, token, loop);
        // One thread holds the lock while another steps the loop, so the tick meets a lock that a
        // different thread owns.
        std::thread([&] {
            token->lock.Lock();
            std::thread([&] { loop.Step(); }).join();
            token->lock.Unlock();
        }).join();
        loop.Step();
        EXPECT_EQ(token->calls, "(x)"); // that tick was left out
        const UI::SimpleTimer patient(tick, 60000, false, token, loop);
        loop.Step();
        EXPECT_EQ(token->calls, "(x)(x)");
        // Gone at the end of the block, before the loop is stepped again, so its tick must never
        // come.
        const UI::SimpleTimer ended(tick, 60000, false, token, loop);
    }
    loop.Step();
    EXPECT_EQ(token->calls, "(x)(x)");
}

} // namespace
