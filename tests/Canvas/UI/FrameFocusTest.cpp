/*
 * Checks where a frame's keyboard focus goes when windows ask for it, when the native window gains
 * or loses the keys, and when Tab is pressed, and whether the outline follows. The windows log
 * what they are told, and the tests compare that log with the expected order. Key state is set on
 * the fake platform, and the frame is notified separately where the test needs it. Time stands
 * still unless a test advances the manual clock, and the frame notices on its next tick.
 */
#include "Canvas/UI/FocusIndicatorBase.h"
#include "Canvas/UI/FocusNavigation.h"
#include "Canvas/UI/FrameFixture.h"
#include "Fennick/CanFocus.h"
#include "Platform/Base/Clock.h"

namespace UI {
namespace {

class FrameFocusTest : public FrameFixture {
protected:
    LoggingWindow* Make(Window* parent, const char* name) {
        return new LoggingWindow(frame.get(), parent, name, log);
    }

    // Expects the frame to use the key. A Tab that should be left to the host is sent directly
    // instead.
    void PressTab(unsigned flags = 0) { EXPECT_TRUE(frame->deliverKeyMessage(false, 9, '\t', flags, false)); }

    // Empties the log, so that the next comparison sees just what happened since.
    std::vector<std::string> TakeLog() { return std::exchange(log, {}); }

    std::vector<std::string> log;
    Platform::Clock::Manual clock;
};

TEST_F(FrameFocusTest, LetsTheLastWordWin) {
    auto* first = Make(nullptr, "first");
    auto* second = Make(nullptr, "second");
    auto* third = Make(nullptr, "third");
    std::vector<Window*> heard;
    frame->GetFocusChangedSignal().Connect(*canvas, [&](Window* window) { heard.push_back(window); });
    frame->SetFocus(first);
    // The window that loses the focus sends it elsewhere.
    first->react = [&](const std::string& event) {
        if (event == "blur")
            frame->SetFocus(third);
    };
    // While the first window is losing the focus, its reaction asks for the third. The outer
    // request must then give up: the second window gets no event and isn't announced.
    frame->SetFocus(second);
    EXPECT_EQ(frame->GetFocusWindow(), third);
    EXPECT_EQ(TakeLog(), (Names{"first focus", "first blur", "third focus"}));
    EXPECT_EQ(heard, (Windows{first, third}));
    EXPECT_FALSE(first->HasFocus() || second->HasFocus());
    third->Hide();
    EXPECT_EQ(frame->GetFocusWindow(), nullptr);
}

TEST_F(FrameFocusTest, WaitsForTheNativeWindow) {
    auto* window = Make(nullptr, "window");
    platform.isKeyWindow = false;
    // Without the keys the request is remembered but not carried out; OnBecameKey does it later.
    frame->SetFocus(window);
    EXPECT_EQ(frame->GetFocusWindow(), nullptr);
    platform.isKeyWindow = true;
    frame->OnBecameKey();
    EXPECT_EQ(frame->GetFocusWindow(), window);

    platform.isKeyWindow = false;
    frame->OnResignedKey();
    // The second call finds no focus any more. It must not overwrite the remembered window with
    // none, or nothing would come back below.
    frame->OnResignedKey();
    EXPECT_FALSE(window->HasFocus());
    platform.isKeyWindow = true;
    frame->OnBecameKey();
    EXPECT_TRUE(window->HasFocus());

    frame->OnResignedKey();
    // The remembered window is checked again when the keys return, since it may have stopped
    // accepting the focus meanwhile.
    window->SetEnabled(false); // as by the host's automation
    frame->OnBecameKey();
    EXPECT_FALSE(window->HasFocus());
}

TEST_F(FrameFocusTest, KeepsOneIndicatorInFrontOfAll) {
    // Taking the native window away and giving it back must not leave a second indicator among the
    // top-level windows.
    frame->SetHostWindow(nullptr, nullptr);
    frame->SetHostWindow(frame.get(), nullptr);
    Window *back = Make(nullptr, "back"), *front = Make(nullptr, "front");
    back->MoveInFrontOf(nullptr);
    front->MoveInFrontOf(back);
    ASSERT_TRUE(frame->GetFocusIndicator());
    // The list runs from back to front, so the indicator at its end lies in front even of windows
    // moved later.
    EXPECT_EQ(frame->GetTopLevelWindows(), (Windows{back, front, &frame->GetFocusIndicator()->GetWindow()}));
}

TEST_F(FrameFocusTest, WalksTheTabList) {
    auto* first = Make(nullptr, "first");
    auto* hidden = Make(nullptr, "hidden");
    auto* last = Make(nullptr, "last");
    hidden->Hide();
    frame->tabOrder = {first, hidden, last};
    frame->SetFocus(first);
    PressTab(); // only shows where the focus is
    EXPECT_EQ(frame->GetFocusWindow(), first);
    // The hidden window is passed over, and after the last one the walk starts again at the first.
    for (Window* expected : {last, first}) {
        PressTab();
        EXPECT_EQ(frame->GetFocusWindow(), expected);
    }
    // Going back from the first window wraps round to the last.
    PressTab(InputFlag::Shift);
    EXPECT_EQ(frame->GetFocusWindow(), last);

    platform.isKeyWindow = false; // while the host's controls have the keys, Tab is theirs
    EXPECT_FALSE(frame->deliverKeyMessage(false, 9, '\t', 0, false));
    EXPECT_EQ(frame->GetFocusWindow(), last);
    platform.isKeyWindow = true;

    // Drops the focus events so far, so that the ring's end is the one thing left to see.
    TakeLog();
    // At 2999 the ring still shows; one step more makes 3000, and the next tick ends it.
    clock.Advance(2999);
    frame->Tick();
    EXPECT_EQ(TakeLog(), Names());
    clock.Advance(1);
    frame->Tick();
    EXPECT_EQ(TakeLog(), (Names{"last ring off"}));

    // With the hidden window also out, the list has no stop left. The search has to end without a
    // focus instead of going round forever.
    first->SetEnabled(false);
    last->SetEnabled(false);
    PressTab();
    PressTab();
    EXPECT_EQ(frame->GetFocusWindow(), nullptr);
}

TEST_F(FrameFocusTest, OutlinesWhatHasAnArea) {
    auto* control = Make(nullptr, "control");
    auto* keyTaker = Make(nullptr, "key taker");
    // A window without an area can hold the focus, but there is nothing to draw an outline around.
    keyTaker->SetWindowRect(0, 0, 0, 0);
    ASSERT_TRUE(frame->GetFocusIndicator());
    const Window& outline = frame->GetFocusIndicator()->GetWindow();
    frame->SetFocus(control);
    EXPECT_FALSE(outline.IsVisible());
    PressTab();
    EXPECT_TRUE(outline.IsVisible());
    frame->SetFocus(keyTaker);
    EXPECT_FALSE(outline.IsVisible());
    // The ring was still on while the window without an area had the focus, so the outline returns
    // without another Tab.
    frame->SetFocus(control);
    EXPECT_TRUE(outline.IsVisible());

    delete control;
    // The new window may get the address of the deleted one, so an equal pointer doesn't prove
    // that the outline is still in place.
    frame->SetFocus(Make(nullptr, "control made anew"));
    frame->Tick();
    EXPECT_TRUE(outline.IsVisible());
    delete frame->GetFocusWindow();
    frame->Tick();
    EXPECT_FALSE(outline.IsVisible());

    auto* pane = Make(nullptr, "pane");
    auto* list = Make(pane, "list");
    auto* row = Make(list, "row");
    pane->SetWindowRect(10, 20, 50, 60);
    list->SetWindowRect(0, -10, 50, 200);
    row->SetWindowRect(0, 0, 50, 20);
    frame->SetFocus(row);
    // In the frame the row spans 10 to 30 vertically, as 20 - 10 + 0 is 10, and the pane cuts it
    // to 20 to 30. The remaining 50 by 10 at (10, 20) grows by 3 on each side to 56 by 16 at (7,
    // 17).
    EXPECT_EQ(outline.GetRect(), Rect::At({7, 17}, {56, 16}));
    // Now the row spans 0 to 20 and ends where the pane begins, so no part of it shows. The
    // outline must notice although it was the row's parent that moved.
    list->SetWindowRect(0, -20, 50, 200);
    EXPECT_FALSE(outline.IsVisible());
}

// Lets a test switch the answers that the focus search asks for, one window at a time.
class Control : public Window, public Fennick::CanFocus {
public:
    using Window::Window;

    bool HandlesInnerFocus() override { return steers; }

    bool AcceptsFocus() override { return accepts; }

    bool HasReversedChildOrder() const override { return reversed; }

    bool steers = false, accepts = true, reversed = false;
};

// root
//   a          not focusable
//     a1, a2
//   hidden
//     lost
//   b          steers its own inside
//     b1
//   c
TEST_F(FrameFocusTest, WalksTheTree) {
    const auto make = [this](Window* parent, const char* name, bool accepts = true) {
        auto* control = new Control(frame.get(), parent, name);
        control->accepts = accepts;
        return control;
    };
    auto* root = make(nullptr, "root", false);
    frame->SetRootWindow(root);
    auto* a = make(root, "a", false);
    auto *a1 = make(a, "a1"), *a2 = make(a, "a2");
    auto* hidden = make(root, "hidden");
    // Accepts the focus itself, but must stay out of the walk because its parent is hidden.
    make(hidden, "lost");
    hidden->Hide();
    auto *b = make(root, "b"), *b1 = make(b, "b1"), *c = make(root, "c");
    b->steers = true;
    const auto walk = [](FocusDirection direction, Window* start, std::size_t steps) {
        std::string path;
        for (; steps > 0; --steps) {
            // The search returns the focus interface, so the result is cast across to the window
            // that implements it.
            start = dynamic_cast<Window*>(FindNextFocusWindow(direction, start));
            path += (start ? start->GetName().GetBytes() : "none") + " ";
        }
        return path;
    };
    // A window that refuses the focus still lets the walk into its children, while b, which steers
    // its own inside, hides b1 from it. After c it begins again at a1.
    EXPECT_EQ(walk(FocusDirection::Next, a1, 5), "a2 b c a1 a2 ");
    EXPECT_EQ(walk(FocusDirection::Previous, c, 5), "b a2 a1 c b ");
    // From inside a steering window the walk goes on behind that window, not within it.
    EXPECT_EQ(walk(FocusDirection::Next, b1, 1), "c ");
    b->steers = false;
    EXPECT_EQ(walk(FocusDirection::Next, b, 1), "b1 ");
    // Reversing swaps the children of a alone: from a2 the walk reaches a1 and then leaves for b.
    a->reversed = true;
    EXPECT_EQ(walk(FocusDirection::Next, a2, 2), "a1 b ");
    EXPECT_EQ(FindNextFocusWindow(FocusDirection::Next, nullptr), nullptr);

    // Tab does the same once the frame has no list.
    frame->classicTabOrder = false;
    frame->SetFocus(a1);
    // Unlike with the list, the first Tab moves on at once. Since a is still reversed, a1 is its
    // last child and b comes next.
    PressTab();
    EXPECT_EQ(frame->GetFocusWindow(), b);
    PressTab(InputFlag::Shift);
    EXPECT_EQ(frame->GetFocusWindow(), b1); // what is inside comes first
}

} // namespace
} // namespace UI
