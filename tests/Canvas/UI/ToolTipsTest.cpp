/*
 * Checks when tool tips show, where they lie and what ends them, and that help keys follow the
 * mouse. A fake window system supplies the mouse, the displays and the view under the mouse, and a
 * manual clock supplies the time. Left covers x 10 to 59 and Right 60 to 109, while 150 lies on
 * their parent alone, which has no tool tip. MoveMouse reports an event to the canvas, and Wait
 * advances the clock, lets the canvas tick and returns the text that is visible.
 */
#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Command/CommandManager.h"
#include "Canvas/UI/Command/SetDynamicHelpLayoutCommand.h"
#include "Canvas/UI/FakeWindowSystem.h"
#include "Canvas/UI/Widgets/Texts/ToolTip.h"
#include "Platform/Base/Clock.h"

#include <gmock/gmock.h>

namespace {

using namespace UI;
using testing::ElementsAre;

class PlainToolTip final : public ToolTip {
public:
    using ToolTip::ToolTip;

private:
    // Ten units for each letter and a fixed height make the rectangles predictable: "Left" is 40
    // by 20 on every machine.
    void ResizeToText() override { SetWindowRect(0, 0, 10 * int(GetText().GetLength()), 20); }
};

class ToolTipsTest : public testing::Test {
protected:
    ToolTipsTest() {
        frame.SetHostWindow(&frame, nullptr);
        // The frame's address doubles as the handle of its host's view. The same address under the
        // mouse means that nothing else covers the frame.
        platform.viewUnderMouse = &frame;
        left.SetToolTip("Left");
        right.SetToolTip("Right");
        toolTip = new PlainToolTip(canvas->GetToolTipHostWindow());
        canvas->SetToolTipWindow(toolTip);
    }

    static Window& Place(Window* window, int x, int width) {
        window->SetWindowRect(x, 0, width, 30);
        return *window;
    }

    void MoveMouse(int x, MouseMessage message = MouseMessage::Move) {
        platform.mouse = {x, 15};
        canvas->ToolTipMouseEvent(&frame, message, platform.mouse);
    }

    // What shows after this many more milliseconds; empty for none.
    String Wait(int milliseconds) {
        clock.Advance(milliseconds);
        canvas->Tick();
        return platform.hostWindows[0]->IsVisible() ? toolTip->GetText() : "";
    }

    FakeWindowSystem platform;
    // Declared before the canvas, so the time is already in the test's hands when the canvas is
    // made.
    Platform::Clock::Manual clock;
    std::shared_ptr<Canvas> canvas =
        std::make_shared<Canvas>("Test", 0, 0, String(), "UI/Layout", false, FontCacheOptions{});
    Frame frame{canvas.get(), {}, {0, 199, 0, 99}};
    Window* parent = &Place(new Window(&frame, nullptr, "Parent"), 0, 200);
    Window& left = Place(new Window(&frame, parent, "Left"), 10, 50);
    Window& right = Place(new Window(&frame, parent, "Right"), 60, 50);
    PlainToolTip* toolTip;
};

TEST_F(ToolTipsTest, ShowAfterARestAndTheNextAtOnce) {
    MoveMouse(20);
    EXPECT_EQ(Wait(749), "");
    EXPECT_EQ(Wait(1), "Left");
    // The tool tip lies 20 below the mouse, which is at 20, 15.
    EXPECT_EQ(platform.hostWindows[0]->GetWindowRect(), Rect::At(20, 35, 40, 20));
    EXPECT_TRUE(platform.hostWindows[0]->GetStyle().ignoresInput);
    MoveMouse(30); // within the window
    EXPECT_EQ(Wait(100), "Left");
    MoveMouse(70);
    EXPECT_FALSE(platform.hostWindows[0]->IsVisible());
    // One was showing just before, so the neighbour's comes with the next tick, without a rest.
    EXPECT_EQ(Wait(0), "Right");
    MoveMouse(150);
    // After more than a second without a tool tip this advantage is lost, and the full 750 ms,
    // here 700 + 50, are needed again.
    EXPECT_EQ(Wait(1001), "");
    MoveMouse(70);
    EXPECT_EQ(Wait(700), "");
    EXPECT_EQ(Wait(50), "Right");
}

TEST_F(ToolTipsTest, StayAwayFromWhatIsUsedUntilTheMouseHasLeft) {
    MoveMouse(20);
    EXPECT_EQ(Wait(750), "Left");
    MoveMouse(20, MouseMessage::LeftDown);
    EXPECT_EQ(Wait(0), "");
    // Moving within the pressed window isn't enough. Only going to 150 and back lifts the block.
    MoveMouse(25);
    EXPECT_EQ(Wait(2000), "");
    MoveMouse(150);
    MoveMouse(20);
    EXPECT_EQ(Wait(750), "Left");

    // The same for a tool tip that has never shown, and during a drag that goes elsewhere and comes back.
    MoveMouse(70, MouseMessage::LeftDown);
    frame.SetCapture(&right);
    // The drag starts on Right, crosses Left at 20 and returns. Neither window may show anything
    // while the button is held.
    for (const int x : {71, 20, 72}) {
        MoveMouse(x);
        EXPECT_EQ(Wait(2000), "") << x;
    }
    MoveMouse(73, MouseMessage::LeftUp);
    frame.ReleaseCapture();
    EXPECT_EQ(Wait(2000), "");
    // The release happened over the pressed window, so the block still holds. It ends here, when
    // the mouse leaves the view.
    canvas->ToolTipMouseLeft();
    MoveMouse(74, MouseMessage::CursorUpdate);
    MoveMouse(75);
    EXPECT_EQ(Wait(750), "Right");
    MoveMouse(20);
    MoveMouse(20, MouseMessage::Wheel);
    EXPECT_EQ(Wait(2000), "");

    // A list opens and closes while the mouse stays.
    MoveMouse(70, MouseMessage::LeftDown);
    // Stands for the time the list is open. Clearing it must not lift the block that the press has
    // caused.
    right.suppressToolTip = true;
    MoveMouse(70, MouseMessage::LeftUp);
    MoveMouse(71);
    right.suppressToolTip = false;
    EXPECT_EQ(Wait(2000), "");
    MoveMouse(72);
    EXPECT_EQ(Wait(2000), "");
}

TEST_F(ToolTipsTest, StayAwayWhereAPressMakesThingsAnew) {
    left.SetToolTip(""); // as a folder in a list, which needs none
    MoveMouse(20, MouseMessage::LeftDown);
    MoveMouse(20, MouseMessage::LeftUp);
    delete &left;
    const auto makeNew = [this] {
        Window& window = Place(new Window(&frame, parent, "New"), 10, 50);
        window.SetToolTip("New");
        return &window;
    };
    const Window* row = makeNew();
    // A new window under a resting mouse isn't enough, it takes a move. That move then works,
    // because the window pressed before had no tool tip to hold back.
    EXPECT_EQ(Wait(2000), "");
    MoveMouse(21);
    EXPECT_EQ(Wait(750), "New");

    // A row that is chosen is replaced by one that looks chosen.
    MoveMouse(21, MouseMessage::LeftDown);
    MoveMouse(21, MouseMessage::LeftUp);
    delete row;
    row = makeNew();
    MoveMouse(22);
    // This time the pressed row had a tool tip, so the block passes on to the row that takes its
    // place.
    EXPECT_EQ(Wait(2000), "");

    // So is one whose preset has changed since, also after a turn of the wheel that scrolls nothing.
    MoveMouse(22, MouseMessage::Wheel);
    MoveMouse(22);
    delete row;
    makeNew();
    MoveMouse(21);
    EXPECT_EQ(Wait(2000), "");
    MoveMouse(150);
    MoveMouse(22);
    EXPECT_EQ(Wait(750), "New");
}

TEST_F(ToolTipsTest, ShowWhereADragHasEnded) {
    // The drags last no time, less than the delay and more than the delay. In each case the 750 ms
    // count from the release, not from when the mouse came to Left.
    for (const int held : {0, 700, 2000}) {
        MoveMouse(70, MouseMessage::LeftDown);
        frame.SetCapture(&right);
        MoveMouse(20);
        EXPECT_EQ(Wait(held), "") << held;
        MoveMouse(20, MouseMessage::LeftUp);
        frame.ReleaseCapture();
        EXPECT_EQ(Wait(749), "") << held;
        EXPECT_EQ(Wait(1), "Left") << held;
    }
}

TEST_F(ToolTipsTest, ShowForWhatIsScrolledUnderTheMouse) {
    MoveMouse(20);
    MoveMouse(20, MouseMessage::Wheel);
    left.SetWindowRect(110, 0, 50, 30);
    right.SetWindowRect(10, 0, 50, 30);
    // The mouse hasn't moved at all, but a different window now lies at 20, and the rest counts
    // from here.
    MoveMouse(20);
    EXPECT_EQ(Wait(749), "");
    EXPECT_EQ(Wait(1), "Right");

    // Also when it takes the very place of what was pressed.
    MoveMouse(20, MouseMessage::LeftDown);
    MoveMouse(20, MouseMessage::LeftUp);
    MoveMouse(20, MouseMessage::Wheel);
    right.SetWindowRect(110, 0, 50, 30);
    left.SetWindowRect(10, 0, 50, 30);
    // Unlike a row that was made anew, the pressed window still exists, now at 110. Left isn't
    // held back by that press.
    MoveMouse(20);
    EXPECT_EQ(Wait(750), "Left");
}

TEST_F(ToolTipsTest, HideWhenTheMouseLeftUnseen) {
    MoveMouse(20);
    EXPECT_EQ(Wait(750), "Left");
    // Only the platform knows of this, as no event reaches the canvas. The tool tip therefore
    // stays for a while and is gone a second after it appeared.
    platform.mouse = {500, 500};
    EXPECT_EQ(Wait(999), "Left");
    EXPECT_EQ(Wait(1), "");
}

TEST_F(ToolTipsTest, LieOnTheScreenBesideTheMouse) {
    platform.displays = {{0, 3000, 0, 3000}, {-300, -1, 0, 79}};
    Window everywhere(&frame, nullptr, "Everywhere");
    everywhere.SetWindowRect(-300, 0, 4000, 4000);
    everywhere.SetToolTip("Here");
    const auto moveTo = [this](Point mouse) {
        platform.mouse = mouse;
        canvas->ToolTipMouseEvent(&frame, MouseMessage::Move, mouse);
        return platform.hostWindows[0]->GetWindowRect();
    };
    const auto showAt = [&](Point mouse) {
        // Outside the window, which begins at -300, so that each case starts without a tool tip.
        moveTo({-1000, 0});
        moveTo(mouse);
        EXPECT_EQ(Wait(750), "Here");
        return platform.hostWindows[0]->GetWindowRect();
    };
    EXPECT_EQ(showAt({100, 100}), Rect::At(100, 120, 40, 20));
    // The right edge is held at 3000, which puts the left one at 2961. There is no room below the
    // mouse, so the tool tip goes above it, at 2990 - 28: its height of 20 and a gap of 8.
    EXPECT_EQ(showAt({2990, 2990}), Rect::At(2961, 2962, 40, 20));
    // The limit here is the bottom of the small display, 79, so it lies above the mouse again: 75
    // - 28 = 47.
    EXPECT_EQ(showAt({-290, 75}), Rect::At(-290, 47, 40, 20));

    // The tool tip makes way for the mouse.
    EXPECT_EQ(moveTo({-285, 50}), Rect::At(-285, 22, 40, 20));
    EXPECT_EQ(Wait(0), "Here");
}

TEST_F(ToolTipsTest, EndWithWhatTheyExplain) {
    struct Round : Window {
        using Window::Window;

        // The point is relative to this window, which starts at x 10 in the frame. The mouse at 15
        // gives 5 and is accepted, while 25 gives 15 and leaves the tool tip to Left beneath.
        bool HasToolTipAt(Point point) const override { return point.m_x < 10; }
    };

    const auto show = [this] {
        MoveMouse(150);
        MoveMouse(20);
        EXPECT_EQ(Wait(750), "Left");
    };
    show();
    left.Hide();
    EXPECT_EQ(Wait(0), "");
    left.Show();
    show();
    platform.viewUnderMouse = nullptr; // the host's window is minimised
    canvas->ToolTipMouseLeft();
    EXPECT_EQ(Wait(0), "");
    platform.viewUnderMouse = &frame;
    show();
    platform.isAsking = true;
    EXPECT_EQ(Wait(1000), "");
    // Moving the mouse doesn't bring the tool tip back while the platform is still asking.
    MoveMouse(21);
    EXPECT_EQ(Wait(1000), "");
    platform.isAsking = false;

    Place(new Round(&frame, &left, "Round"), 0, 50).SetToolTip("Round");
    MoveMouse(15);
    EXPECT_EQ(Wait(750), "Round");
    MoveMouse(25);
    EXPECT_EQ(Wait(0), "Left");
}

TEST_F(ToolTipsTest, HeedBlockersDialogsAndOtherWindows) {
    struct Dialog : Window {
        using Window::Window;

        bool IsDialog() const override { return true; }
    };

    platform.viewUnderMouse = nullptr;
    MoveMouse(20);
    EXPECT_EQ(Wait(750), "");
    platform.viewUnderMouse = &frame;
    left.suppressToolTip = true;
    MoveMouse(21);
    EXPECT_EQ(Wait(750), "");
    left.suppressToolTip = false;
    // Covers x 0 to 29 and so lies over the part of Left where the mouse is. Once it is hidden,
    // the next move counts for Left again.
    auto& dialog = Place(new Dialog(&frame, nullptr, "Dialog"), 0, 30);
    MoveMouse(22);
    EXPECT_EQ(Wait(750), "");
    dialog.Hide();
    MoveMouse(23);
    EXPECT_EQ(Wait(750), "Left");
}

TEST_F(ToolTipsTest, LetSlotsWriteTheTextOrEndTheWindow) {
    Window& silent = Place(new Window(&frame, parent, "Silent"), 110, 20);
    // The window has no text of its own yet. The marker makes the canvas ask for one, and the slot
    // writes it just before it is needed.
    silent.toolTipMarker = true;
    auto connection = silent.GetToolTipPendingSignal().Connect(
        *canvas, [](Window* window) { window->SetToolTip("Asked"); });
    MoveMouse(115);
    EXPECT_EQ(Wait(750), "Asked");
    canvas->SetToolTipWindow(nullptr);
    EXPECT_FALSE(platform.hostWindows[0]->IsVisible());
    MoveMouse(20);
    EXPECT_EQ(Wait(750), "");

    canvas->SetToolTipWindow(toolTip);
    // The slot deletes the very window it is called for, so the canvas must not use that window
    // after the signal.
    right.GetToolTipPendingSignal().Connect(*canvas, [](Window* window) { delete window; });
    MoveMouse(70);
    EXPECT_EQ(Wait(750), "");
    MoveMouse(20);
    EXPECT_EQ(Wait(750), "Left");
    silent.toolTipSource = &left;
    delete &left;
    // The source is gone, so the window falls back on its own text. The tool tip that was showing
    // for Left disappears with it.
    EXPECT_EQ(silent.GetToolTip(), "Asked");
    EXPECT_FALSE(platform.hostWindows[0]->IsVisible());
    // Still set as the canvas's tool tip window. The wait below then has nothing to compare, and
    // it is enough that the tick gets through.
    delete toolTip;
    MoveMouse(115);
    clock.Advance(2000);
    canvas->Tick();
}

TEST_F(ToolTipsTest, DynamicHelpFollowsTheMouseFromKeyToKey) {
    std::vector<String> keys;
    MoveMouse(20);
    parent->SetProperty<String>("HelpLayoutKey", "Parent");
    left.SetProperty<String>("HelpLayoutKey", "Left");
    canvas->Tick();
    auto& commands = canvas->GetCommandManager();
    Command::CommandManager::ConnectCommand(
        commands.RegisterCommand(Command::SetDynamicHelpLayoutCommand::Name), *canvas,
        [&](const Command::CommandInvocation& invocation) {
            keys.push_back(
                dynamic_cast<const Command::SetDynamicHelpLayoutCommand&>(invocation).helpLayoutKey);
            return true;
        });
    // Right has no key and takes that of its parent. 25 repeats "Left" and isn't reported. 250
    // lies outside the frame and reports nothing, and at 75 the key is still "Parent", so three
    // commands remain.
    for (const int x : {20, 25, 70, 250, 75, 20}) {
        MoveMouse(x);
        canvas->Tick();
    }
    EXPECT_THAT(keys, ElementsAre("Left", "Parent", "Left"));
}

} // namespace
