/*
 * Checks the ring that marks the focused control and glides to the next one. Pass moves a manual
 * clock on and ticks the frame, so the tests can stop the ring halfway.
 */
#include "Canvas/UI/Widgets/Focus/FocusIndicator.h"

#include "Canvas/UI/FrameFixture.h"
#include "Platform/Base/Clock.h"

namespace UI {
namespace {

class FocusIndicatorTest : public FrameFixture {
protected:
    Window* Make(int x) const {
        auto* control = new Window(frame.get(), nullptr, "Control");
        control->SetWindowRect(x, 20, 40, 20);
        return control;
    }

    void Pass(int milliseconds) {
        clock.Advance(milliseconds);
        frame->Tick();
    }

    Platform::Clock::Manual clock;
};

TEST_F(FocusIndicatorTest, GlidesFromControlToControl) {
    Window *left = Make(20), *right = Make(120);
    const Window* const indicator = frame->GetTopLevelWindows().back();
    ASSERT_NE(dynamic_cast<const FocusIndicator*>(indicator), nullptr);
    // The ring stands 3 pixels out on each side, so a 40 by 20 control gets one of 46 by 26.
    const auto around = [](int x) { return Rect::At(x - 3, 17, 46, 26); };
    frame->SetFocus(left);
    EXPECT_FALSE(indicator->IsVisible());
    frame->ShowFocusRing();
    EXPECT_TRUE(indicator->IsVisible());
    EXPECT_EQ(indicator->GetRect(), around(20));

    frame->SetFocus(right);
    Pass(50);
    const Rect between = indicator->GetRect();
    EXPECT_GT(between.left, around(20).left);
    EXPECT_LT(between.left, around(120).left);
    frame->SetFocus(left); // back from where it is
    EXPECT_EQ(indicator->GetRect(), between);
    Pass(125);
    EXPECT_EQ(indicator->GetRect(), around(20));

    left->SetWindowRect(30, 20, 40, 20);
    Pass(125);
    EXPECT_EQ(indicator->GetRect(), around(30));
    frame->SetFocus(right);
    // Passing true puts the ring in place at once; no time passes before the check.
    frame->UpdateFocusIndicator(true);
    EXPECT_EQ(indicator->GetRect(), around(120));

    frame->SetFocus(nullptr);
    EXPECT_FALSE(indicator->IsVisible());
    frame->SetFocus(left);
    // A hidden ring has nowhere to glide from, so it appears right at the control.
    EXPECT_EQ(indicator->GetRect(), around(30));
    // Left alone for three seconds, the ring hides although the focus stays.
    Pass(3000);
    EXPECT_FALSE(indicator->IsVisible());
}

} // namespace
} // namespace UI
