/*
 * Checks a scroll bar's thumb, held presses, dragging and wheel steps. ArrowBar fixes the
 * geometry: two arrows of 10 pixels and a track of 100 between them, so results can be worked out
 * by hand. Hold presses at a point, lets a manual clock run and returns the positions reported,
 * while ends collects presses on an arrow that can go no further.
 */
#include "Canvas/UI/FrameFixture.h"
#include "Canvas/UI/Widgets/Scrolling/SimpleScrollBar.h"
#include "Platform/Base/Clock.h"

#include <gmock/gmock.h>

namespace {

using namespace UI;
using testing::ElementsAre;

// A scroll bar with arrows at its ends, unlike the flat one.
class ArrowBar final : public ScrollBar {
public:
    explicit ArrowBar(Frame* shownIn) : ScrollBar(shownIn, nullptr, "Bar", Orientation::Horizontal) {
        SetWindowRect(0, 0, 120, 10);
        // Called here because the base constructor can't reach the rectangles overridden below.
        UpdateThumb();
    }

    using ScrollBar::GetThumbLength;
    using ScrollBar::GetThumbOffset;

private:
    // Rectangles are given as left, right, top, bottom with both ends included, so 0 to 9 is 10
    // pixels.
    Rect GetDecrementArrowRect() const override { return {0, 9, 0, 9}; }

    Rect GetIncrementArrowRect() const override { return {110, 119, 0, 9}; }

    Rect GetTrackRect() const override { return {10, 109, 0, 9}; }

    int GetMinimumThumbLength() const override { return 12; }
};

class ScrollBarTest : public FrameFixture {
protected:
    ScrollBarTest() {
        bar.SetRange({0, 1000, 250, 500});
        bar.PositionChanged.Connect(bar, [this](int position) { positions.push_back(position); });
        bar.EndArrowPressed.Connect(bar, [this](bool high) { ends += high ? '>' : '<'; });
    }

    // The positions that a held press at x goes through.
    std::vector<int> Hold(int x, int milliseconds) {
        positions.clear();
        platform.mouse = {x, 5};
        bar.OnMouseDown({x, 5}, 0);
        // Ticks every 50 ms, so that each repeat comes due on its own tick.
        for (int i = 0; i < milliseconds; i += 50) {
            clock.Advance(50);
            canvas->Tick();
        }
        bar.OnMouseUp({x, 5}, 0);
        EXPECT_EQ(frame->GetCaptureWindow(), nullptr);
        return positions;
    }

    Platform::Clock::Manual clock;
    ArrowBar bar{frame.get()};
    std::vector<int> positions;
    std::string ends;
};

TEST_F(ScrollBarTest, LaysOutItsThumb) {
    // 100 * 250 / (1000 + 250) = 20, and the remaining 80 * 500 / 1000 puts the thumb at 40.
    EXPECT_EQ(bar.GetThumbLength(), 20);
    EXPECT_EQ(bar.GetThumbOffset(), 40);
    for (const auto& [range, length] : {std::pair(ScrollBar::Range{0, 100000, 10, 0}, 12),
                                        {{0, 10, 0, 0}, 100},
                                        {{0, -1, 100, 0}, 0},
                                        {{0, 0, 100, 0}, 99}}) {
        bar.SetRange(range);
        EXPECT_EQ(bar.GetThumbLength(), length);
        EXPECT_EQ(bar.GetThumbOffset(), 0);
    }
}

TEST_F(ScrollBarTest, RepeatsHeldPresses) {
    EXPECT_THAT(Hold(5, 400), ElementsAre(475, 450, 425));
    // Pages of 250 stop at 925: the thumb then covers 84 to 103 and so lies under the mouse. The
    // next press at 100 lands on it and moves nothing.
    EXPECT_THAT(Hold(100, 1000), ElementsAre(675, 925));
    EXPECT_THAT(Hold(100, 1000), ElementsAre());
    bar.SetRange({0, 1000, 250, 1000});
    EXPECT_THAT(Hold(115, 1000), ElementsAre());
    // Held for a second, the arrow still reports the end just once.
    EXPECT_EQ(ends, ">");
    bar.SetRange({0, -1, 250, 0});
    EXPECT_THAT(Hold(5, 0), ElementsAre());
    EXPECT_EQ(ends, "><");
}

TEST_F(ScrollBarTest, FollowsTheMouseAndTheWheel) {
    bar.OnMouseDown({55, 5}, 0);
    // The thumb has 80 pixels to travel and starts at 40, so 40 more reach the end. Going on to
    // 300 reports nothing new.
    bar.OnMouseMove({95, 5}, 0);
    bar.OnMouseMove({300, 5}, 0);
    EXPECT_THAT(positions, ElementsAre(1000));
    bar.SetRange({0, -1, 250, 0}); // the content shrinks meanwhile
    bar.OnMouseUp({55, 5}, 0);
    EXPECT_EQ(frame->GetCaptureWindow(), nullptr);

    // A notch moves by 40, with Shift by 400; Command cuts either to a third, 13 or 133.
    for (const auto& [flags, position] : {std::pair(0u, 460),
                                          {InputFlag::Shift, 100},
                                          {InputFlag::Command, 487},
                                          {InputFlag::Shift | InputFlag::Command, 367}}) {
        bar.SetRange({0, 1000, 250, 500});
        bar.OnScrollSteps({}, 120, flags);
        EXPECT_EQ(bar.GetRange().position, position);
    }
}

} // namespace
