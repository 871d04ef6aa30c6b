#include "Canvas/UI/CanvasTimers.h"

#include "Canvas/UI/Window.h"
#include "Platform/Base/Clock.h"

#include <gmock/gmock.h>

namespace {

using namespace UI;
using testing::ElementsAre;

class TimedWindow : public Window {
public:
    TimedWindow() : Window(nullptr, nullptr, "Timed") {}

    void OnTimer(unsigned id) override { onTimer(id); }

    std::function<void(unsigned)> onTimer = [](unsigned) {};
};

class CanvasTimersTest : public testing::Test {
protected:
    CanvasTimersTest() {
        window.onTimer = [this](unsigned id) {
            fired.push_back(id);
            if (react)
                react(id);
        };
    }

    // The ids that fire after this many more milliseconds.
    std::vector<unsigned> Fire(int after) {
        clock.Advance(after);
        fired.clear();
        timers.Fire();
        return fired;
    }

    Platform::Clock::Manual clock;
    CanvasTimers timers;
    TimedWindow window;
    std::vector<unsigned> fired;
    std::function<void(unsigned)> react;
};

TEST_F(CanvasTimersTest, FiresOnceOrAgainAtItsInterval) {
    EXPECT_EQ(timers.Set(&window, 500, true), 1u);
    EXPECT_EQ(timers.Set(&window, 100, false), 2u);
    EXPECT_THAT(Fire(99), ElementsAre());
    EXPECT_THAT(Fire(1), ElementsAre(2));
    EXPECT_THAT(Fire(350), ElementsAre(2)); // late, so the next comes later too
    EXPECT_THAT(Fire(50), ElementsAre(1));
    EXPECT_THAT(Fire(50), ElementsAre(2));
    EXPECT_THAT(Fire(5000), ElementsAre(2));
    EXPECT_EQ(timers.Set(&window, 0, true), 1u);
    timers.Kill(2);
    timers.Kill(7);
    EXPECT_THAT(Fire(0), ElementsAre(1));
    EXPECT_THAT(Fire(5000), ElementsAre());
}

TEST_F(CanvasTimersTest, StaysInOrderWhileTimersChangeTheTable) {
    struct Case {
        std::function<void(unsigned)> react;
        std::vector<unsigned> first;
        std::vector<unsigned> second;
    };

    const Case cases[] = {
        // Kills itself, and sets another that takes its number but waits for the next pass.
        {[this](unsigned id) { id == 2 ? timers.Kill(2), timers.Set(&window, 0, true) : 0; },
         {1, 2, 3, 4},
         {1, 2, 3, 4}},
        {[this](unsigned id) { id == 3 ? timers.Kill(1) : void(); }, {1, 2, 3, 4}, {2, 3, 4}},
        {[this](unsigned id) { id == 1 ? timers.Kill(2) : void(); }, {1, 3, 4}, {1, 3, 4}},
        {[this](unsigned id) { id == 4 ? timers.Kill(1), timers.Set(&window, 0, false) : 0; },
         {1, 2, 3, 4},
         {1, 2, 3, 4}},
        {[this](unsigned) { timers.Fire(); }, {1, 2, 3, 4}, {1, 2, 3, 4}},
    };
    for (const auto& [reaction, first, second] : cases) {
        for (unsigned id = 1; id <= 4; ++id) {
            timers.Kill(id);
            timers.Set(&window, 10, false);
        }
        react = reaction;
        EXPECT_EQ(Fire(10), first);
        react = nullptr;
        EXPECT_EQ(Fire(10), second);
    }
}

TEST_F(CanvasTimersTest, ForgetsDestroyedWindows) {
    auto doomed = std::make_unique<TimedWindow>();
    timers.Set(doomed.get(), 10, false);
    timers.Set(&window, 10, false);
    timers.Set(doomed.get(), 10, false);
    timers.Set(&window, 10, true);
    timers.Set(nullptr, 10, true);
    react = [&](unsigned id) { id == 2 ? doomed.reset() : void(); };
    EXPECT_THAT(Fire(10), ElementsAre(2, 4));
    EXPECT_THAT(Fire(10), ElementsAre(2));
    for (int i = 0; i < 2; ++i) { // the second one has the address of the first
        TimedWindow brief;
        timers.Set(&brief, 10, true);
    }
    EXPECT_EQ(timers.Set(&window, 10, true), 1u);
}

TEST_F(CanvasTimersTest, CountsATimerThatThrewAsFired) {
    timers.Set(&window, 10, true);
    timers.Set(&window, 10, false);
    timers.Set(&window, 10, false);
    react = [](unsigned id) { id < 3 ? throw std::runtime_error("failed") : void(); };
    EXPECT_THROW(Fire(10), std::runtime_error);
    EXPECT_THROW(Fire(0), std::runtime_error);
    EXPECT_THAT(Fire(0), ElementsAre(3));
}

} // namespace
