/*
 * Checks a controller that derives a rate from the length of a backlog, and an engine that asks
 * its renderer for frames and queues commands. The engine gets its timer and its clock from the
 * fixture, which keeps the timer's function in tick and the time in now. AfterWaiting moves the
 * time, calls the function once and returns how many frames were rendered meanwhile.
 */
#include "Canvas/UI/Swirlent/SwirlentImpl.h"

#include "Canvas/UI/Swirlent/BacklogRateController.h"

#include <gtest/gtest.h>

namespace Swirlent {

namespace {

TEST(BacklogRateControllerTest, KeepsTheBacklogSmall) {
    BacklogRateController producer({}, 60), consumer({.isProducer = false}, 60);
    const auto feed = [&](unsigned backlog, int samples) {
        for (int i = 0; i < samples; ++i) {
            producer.Update(backlog);
            consumer.Update(backlog);
        }
        return std::pair(producer.GetRate(), consumer.GetRate());
    };
    EXPECT_EQ(feed(100, 61), std::pair(60.f, 60.f)); // the first ones don't count
    // With a backlog of 10 the producer slows to 0.8 times its 60 and the consumer speeds up to
    // 1.2 times. An empty backlog turns this round.
    EXPECT_EQ(feed(10, 500), std::pair(48.f, 72.f));
    EXPECT_EQ(feed(0, 2000), std::pair(72.f, 48.f));
    producer.Restart();
    EXPECT_EQ(producer.GetRate(), 60);
}

class SwirlentImplTest : public testing::Test, public SwirlentInterface::AnimationRenderer {
protected:
    SwirlentImplTest() { engine.SetAnimationRenderer(this); }

    LayerMap RenderFrame(float elapsed) override {
        EXPECT_FLOAT_EQ(elapsed, 1 / 60.f);
        ++frames;
        return {};
    }

    int AfterWaiting(double seconds) {
        now += seconds;
        tick();
        return std::exchange(frames, 0);
    }

    double now = 1000;
    int frames = 0;
    std::function<void()> tick;
    // Declared after now and tick, which its functions use, so both exist for as long as the
    // engine does. The shared int is merely a handle that isn't null.
    SwirlentImpl engine{[this](std::function<void()> function, float) {
                            tick = std::move(function);
                            return std::make_shared<int>();
                        },
                        [this] { return now; }, 60};
};

TEST_F(SwirlentImplTest, PacesItsFrames) {
    EXPECT_EQ(AfterWaiting(1), 0);
    auto layer = engine.CreateAnimation();
    EXPECT_EQ(AfterWaiting(5), 0); // begins now
    int few = 0;
    for (int i = 0; i < 50; ++i)
        few += AfterWaiting(0.01);
    // 50 waits of 0.01 s are half a second, which is 30 frames at 60 a second. One more or less is
    // left to rounding.
    EXPECT_NEAR(few, 30, 1);
    EXPECT_EQ(AfterWaiting(1), 60);
    EXPECT_EQ(AfterWaiting(60), 60); // after a stall the rest is dropped
    EXPECT_LE(AfterWaiting(0.01), 1);
    // No animation is left now, so no frames are due. The time until a new one has its first tick
    // isn't made up for either.
    layer = nullptr;
    EXPECT_EQ(AfterWaiting(1), 0);
    layer = engine.CreateAnimation();
    EXPECT_EQ(AfterWaiting(1), 0);
}

TEST_F(SwirlentImplTest, SendsWhatHappensInItsOrder) {
    auto overlay = engine.CreateOverlay();
    const auto animation = engine.CreateAnimation();
    overlay->Update({.zOrder = 3});
    engine.UpdateBackground({});
    overlay->PartialUpdate({});
    overlay = nullptr;
    std::string log;
    for (Command command; engine.GetChannel()->commands.try_dequeue(command);)
        log += std::to_string(command.index()) + " ";
    // The numbers are positions in the Command variant: 2 for both creations, 3 for the update, 0
    // for the background, 4 for the partial update and 5 for the released overlay.
    EXPECT_EQ(log, "2 2 3 0 4 5 ");
    EXPECT_EQ(animation->GetId(), 0u); // each kind counts on its own
}

} // namespace

} // namespace Swirlent
