/*
 * Runs a frame's animations against a clock that moves only when a test advances it, and compares
 * alphas, rectangles and animated values with worked-out numbers. Pass advances the clock before
 * it ticks, so that the tick sees the new time. After builds options whose completion adds a name
 * to ended, which shows both whether and in what order animations finished. The last test replaces
 * the frame and so ticks the frame itself instead of using Pass.
 */
#include "Canvas/UI/WindowAnimator.h"

#include "Canvas/UI/FrameFixture.h"
#include "Canvas/UI/WindowReference.h"
#include "Platform/Base/Clock.h"

#include <stdexcept>

namespace UI {
namespace {

class WindowAnimatorTest : public FrameFixture {
protected:
    Window* Make() const { return new Window(frame.get(), nullptr, "window"); }

    void Pass(int milliseconds) {
        clock.Advance(milliseconds);
        animator.Tick();
    }

    WindowAnimator::Options After(unsigned id, const char* completion) {
        return {.tag{}, .after = id, .completion = [this, completion] { ended.emplace_back(completion); }};
    }

    Platform::Clock::Manual clock;
    // Bound to the frame that the fixture made, so a test that replaces the frame has to ask the
    // new one for its animator.
    WindowAnimator& animator = frame->GetAnimator();
    std::vector<std::string> ended;
};

TEST_F(WindowAnimatorTest, MovesEvenly) {
    Window* window = Make();
    const Rect from = Rect::At(0, 0, 10, 10), to = Rect::At(0, 20, 20, 10);
    EXPECT_EQ(animator.AnimateRectAndAlpha(window, 100, 0, 255, from, to, After(0, "move")), 1u);
    EXPECT_EQ(animator.AnimateValue(window, 200, 1, 2, {}), 2u);
    // The start value is applied by the call itself, before the first tick.
    EXPECT_EQ(window->GetAlpha(), 0);
    Pass(50);
    // Half of the 100 ms gives 127.5, which is rounded up.
    EXPECT_EQ(window->GetAlpha(), 128);
    // A Rect lists left, right, top and bottom, with the last pixel included: right runs from 9 to
    // 19 and is 14 midway, bottom runs from 9 to 29 and is 19.
    EXPECT_EQ(window->GetRect(), (Rect{0, 14, 10, 19}));
    EXPECT_FLOAT_EQ(window->animatedValue, 1.25f);
    Pass(100);
    EXPECT_EQ(window->GetRect(), to);
    EXPECT_EQ(ended, (Names{"move"}));
    // At 150 ms the 200 ms animation still holds id 2, while 1 can be given out anew. The last
    // argument selects the group alpha.
    EXPECT_EQ(animator.AnimateAlpha(window, 10, 0, 100, {}, true), 1u); // the id is free again
    Pass(10);
    EXPECT_EQ(window->GetGroupAlpha(), 100);
    Pass(1000);
    EXPECT_EQ(ended.size(), 1u);
}

TEST_F(WindowAnimatorTest, AppliesTheEndAtOnceWhenNothingMoves) {
    Window* window = Make();
    // An id of 0 says that nothing was left to run; the completion has been called within the
    // call.
    EXPECT_EQ(animator.AnimateAlpha(window, 0, 0, 7, After(0, "at once")), 0u);
    EXPECT_EQ(window->GetAlpha(), 7);
    animator.enabled = false;
    EXPECT_EQ(animator.AnimateAlpha(window, 100, 0, 8, {}), 0u);
    EXPECT_EQ(window->GetAlpha(), 8);
    // Here force outweighs enabled, so a real animation begins at its start value.
    EXPECT_EQ(animator.AnimateAlpha(window, 100, 0, 9, {.tag{}, .after{}, .completion{}, .force = true}), 1u);
    EXPECT_EQ(window->GetAlpha(), 0);
    EXPECT_EQ(ended, (Names{"at once"}));
}

TEST_F(WindowAnimatorTest, LetsAnimationsWaitForEachOther) {
    Window *first = Make(), *second = Make();
    const unsigned id = animator.AnimateAlpha(first, 100, 0, 255, After(0, "first"));
    animator.AnimateAlpha(second, 100, 10, 110, After(id, "second"));
    Pass(99);
    EXPECT_EQ(second->GetAlpha(), 10);
    Pass(11);
    Pass(50);
    // The second begins with the tick that ends the first, at 110 ms and not at 100, so 50 ms
    // later it is at 10 + 50 = 60.
    EXPECT_EQ(second->GetAlpha(), 60);
    Pass(50);
    EXPECT_EQ(ended, (Names{"first", "second"}));

    // An animation is removed with its window, and the one that waited for it begins.
    const unsigned ofFirst = animator.AnimateAlpha(first, 100, 0, 255, After(0, "gone"));
    const unsigned waiting = animator.AnimateAlpha(second, 100, 0, 100, After(ofFirst, "third"));
    const unsigned last = animator.AnimateAlpha(second, 100, 0, 100, After(waiting, "cancelled"));
    delete first;
    Pass(50);
    EXPECT_EQ(second->GetAlpha(), 50);
    // With true the completion still runs and adds "third"; without it the animation ends
    // silently.
    animator.Stop(waiting, true);
    animator.Stop(last);
    Pass(1000);
    EXPECT_EQ(ended, (Names{"first", "second", "third"}));
}

TEST_F(WindowAnimatorTest, RunsACompletionOnce) {
    Window* window = Make();
    int runs = 0;
    animator.AnimateAlpha(window, 10, 0, 1, {.tag{}, .after{}, .completion = [&] {
                                                 ++runs;
                                                 throw std::runtime_error("stop");
                                             }});
    // The exception passes out through Tick. The animation is gone by then, so the next tick can't
    // call its completion again.
    EXPECT_THROW(Pass(10), std::runtime_error);
    Pass(10);
    EXPECT_EQ(runs, 1);

    // A completion may put another animation in place of its own.
    unsigned next = 0;
    const unsigned id =
        animator.AnimateAlpha(window, 10, 0, 1, {.tag = 7, .after{}, .completion = [&] {
                                                     animator.RemoveAnimationsWithTag(7);
                                                     next = animator.AnimateAlpha(window, 10, 0, 200, {});
                                                 }});
    Pass(10);
    // The id is released before the completion runs, which is why the replacement receives the
    // same one.
    EXPECT_EQ(next, id);
    Pass(10);
    EXPECT_EQ(window->GetAlpha(), 200);
}

TEST_F(WindowAnimatorTest, MayLoseEverythingInBetween) {
    struct Fragile final : Window {
        using Window::Window;

        void OnAnimatedValueChanged() override {
            // Calls a copy, because the reaction may delete this window and react with it while
            // the function is still running.
            if (const auto reaction = react)
                reaction();
        }

        std::function<void()> react;
    };

    for (const bool isWholeFrame : {false, true}) {
        frame = MakeFrame();
        auto* window = new Fragile(frame.get(), nullptr, "fragile");
        frame->GetAnimator().AnimateValue(window, 10, 0, 1, {});
        // With a second animation on the same window, the tick may still have work pending when
        // the window or frame disappears.
        frame->GetAnimator().AnimateAlpha(window, 10, 0, 1, {});
        window->react = [&] { isWholeFrame ? frame.reset() : delete window; };
        clock.Advance(5);
        frame->Tick();
        EXPECT_EQ(frame == nullptr, isWholeFrame);
    }
}

} // namespace
} // namespace UI
