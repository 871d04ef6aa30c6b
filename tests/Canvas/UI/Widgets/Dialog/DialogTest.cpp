/*
 * Checks how a dialog leaves the screen. TestDialog puts itself together already open, so no
 * opening animation has to run first. Leave dismisses it with a chosen transition and counts its
 * closed signal, and Pass moves a manual clock on and ticks the animator. The tests then compare
 * opacity and rectangles at fixed moments, or check that a dialog without animation is gone as
 * soon as Dismiss returns.
 */
#include "Canvas/UI/Widgets/Dialog/Dialog.h"

#include "Canvas/UI/FrameFixture.h"
#include "Canvas/UI/Widgets/Dialog/BracketSet.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "Canvas/UI/WindowReference.h"
#include "Platform/Base/Clock.h"

namespace UI {
namespace {

class TestDialog final : public Dialog::Base {
public:
    TestDialog(Frame* dialogFrame, Dialog::Transition leaving) : Base(dialogFrame, nullptr, "dialog") {
        SetWindowRect(0, 0, 100, 80);
        const auto add = [&](Window* child, const Rect& place) {
            child->SetWindowRect(place.left, place.top, place.GetWidth(), place.GetHeight());
            return child;
        };
        for (auto& panel : panels)
            panel = add(new Window(dialogFrame, this, "panel"), Rect::At(10, 10, 50, 20));
        strip = add(new Window(dialogFrame, this, "strip"), Rect::At(0, 0, 100, 5));
        backdrop = add(new Window(dialogFrame, this, "backdrop"), Rect::At(0, 0, 100, 80));
        contents = {panels[0]};
        control = add(new Text(dialogFrame, panels[0], "control", ""), Rect::At(0, 0, 20, 10));
        // Created apart from the call to add, because add returns a plain Window pointer, which
        // can't be assigned to a BracketSet pointer.
        brackets = new BracketSet(dialogFrame, panels[0], "brackets");
        add(brackets, Rect::At(0, 0, 40, 20));
        brackets->brackets = add(new Window(dialogFrame, brackets, "inner"), Rect::At(0, 0, 40, 20));
        transition = leaving;
        shrinkPoint = Point(7, 9);
        // Equal durations put the ends of the three stages at 100, 200 and 300 ms, which are the
        // moments that LeavesInSteps looks at.
        fadeDuration = secondDuration = panelDuration = 100;
        state = State::Open;
        dialogFrame->SetActiveDialog(this);
    }

    const Rect& GetPanelRect(std::size_t index) const { return panels[index]->GetRect(); }

    Window* GetBackdrop() const { return backdrop; }

    Window* control;
    BracketSet* brackets;
};

class DialogTest : public FrameFixture {
protected:
    // Connects before dismissing, since Transition::None emits closed within Dismiss itself.
    TestDialog* Leave(Dialog::Transition transition) {
        auto* dialog = new TestDialog(frame.get(), transition);
        dialog->closed.Connect(tracker, [this] { ++closed; });
        dialog->Dismiss(true);
        return dialog;
    }

    void Pass(int milliseconds) {
        clock.Advance(milliseconds);
        frame->GetAnimator().Tick();
    }

    Platform::Clock::Manual clock;
    Tracker tracker;
    int closed = 0;
};

TEST_F(DialogTest, LeavesInSteps) {
    // The dialog is 80 high, so panels at 10 end at 10 + 80 = 90 or 10 - 80 = -70. CollapseToTop
    // squeezes only the first panel, the one listed in contents.
    const std::pair<Dialog::Transition, std::array<Rect, 2>> cases[] = {
        {Dialog::Transition::SlideDown, {Rect::At(10, 90, 50, 20), Rect::At(10, 90, 50, 20)}},
        {Dialog::Transition::SlideUp, {Rect::At(10, -70, 50, 20), Rect::At(10, -70, 50, 20)}},
        {Dialog::Transition::CollapseToTop, {Rect::At(10, 10, 50, 1), Rect::At(10, 10, 50, 20)}},
        {Dialog::Transition::ShrinkToPoint, {Rect::At(7, 9, 0, 0), Rect::At(7, 9, 0, 0)}},
    };
    for (const auto& [transition, ends] : cases) {
        closed = 0;
        auto* dialog = Leave(transition);
        EXPECT_TRUE(dialog->IsOpeningOrClosing());
        Pass(50);
        // Halfway through the first stage, 255 / 2 rounds to 128. The backdrop waits for the
        // second stage, except with SlideUp, where it is gone by now.
        EXPECT_EQ(dialog->control->GetAlpha(), 128);
        EXPECT_EQ(dialog->GetBackdrop()->GetAlpha(), transition == Dialog::Transition::SlideUp ? 0 : 255);
        Pass(50);
        EXPECT_EQ(dialog->control->GetAlpha(), 0);
        Pass(100);
        EXPECT_EQ(dialog->GetBackdrop()->GetAlpha(), 0);
        EXPECT_EQ(dialog->brackets->brackets->GetRect().GetWidth(), 1);
        Pass(100);
        EXPECT_EQ(dialog->GetPanelRect(0), ends[0]);
        EXPECT_EQ(dialog->GetPanelRect(1), ends[1]);
        EXPECT_EQ(closed, 1);
        EXPECT_FALSE(dialog->IsVisible());
        EXPECT_EQ(frame->GetActiveDialog(), nullptr);
    }
}

TEST_F(DialogTest, LeavesAtOnce) {
    auto* dialog = Leave(Dialog::Transition::None);
    EXPECT_EQ(closed, 1);
    EXPECT_EQ(frame->GetActiveDialog(), nullptr);
    dialog->Dismiss(true);
    EXPECT_EQ(closed, 1);

    auto* mortal = new TestDialog(frame.get(), Dialog::Transition::SlideUp);
    const WindowReference reference(mortal);
    // The slot deletes the dialog while Dismiss is still running, so Dismiss must not touch the
    // object after emitting closed.
    mortal->closed.Connect(tracker, [mortal] { delete mortal; });
    mortal->Dismiss(false);
    EXPECT_EQ(reference.Get(), nullptr);
}

} // namespace
} // namespace UI
