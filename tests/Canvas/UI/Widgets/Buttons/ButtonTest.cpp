/*
 * Drives push, check, radio, toggle and resize buttons with mouse and key input and checks what
 * they emit and how they show their state. Mouse input goes through the fixture's frame, which
 * picks the receiving window, so capture and hit testing take part as well. Slots append a
 * character or a text to one shared log, and TakeLog returns and empties it, so an expectation
 * covers what came since the log was last taken. Parameters in memory stand behind the check box
 * and the radio buttons, and a clock moved by hand drives the pulse timer.
 */
#include "Canvas/UI/Widgets/Buttons/Button.h"

#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Widgets/Buttons/ButtonGroup.h"
#include "Canvas/UI/Widgets/Buttons/CheckBox.h"
#include "Canvas/UI/Widgets/Buttons/MouseOverPixmapButton.h"
#include "Canvas/UI/Widgets/Buttons/OnOffButton.h"
#include "Canvas/UI/Widgets/Buttons/PulseOverlayTimer.h"
#include "Canvas/UI/Widgets/Buttons/PushButton.h"
#include "Canvas/UI/Widgets/Buttons/RadioButton.h"
#include "Canvas/UI/Widgets/ResizeButton.h"
#include "Canvas/UI/Widgets/Texts/MultiText.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "Canvas/UI/Widgets/WidgetFixture.h"
#include "Canvas/UI/WindowAnimator.h"
#include "Controller/BoolParamMemory.h"
#include "Controller/EnumParamMemory.h"
#include "Platform/Base/Clock.h"

namespace UI {

namespace {

using KeyCode::Enter, KeyCode::Return;

// Adds just an empty Draw, so that the tests exercise the press and key handling of Button itself.
class PlainButton : public Button {
public:
    using Button::Button;

    void Draw(DrawContext&) override {}
};

class ButtonTest : public WidgetFixture {
protected:
    // Points used as "outside" a button, such as {100, 100} or {200, 200}, still lie inside this
    // frame.
    ButtonTest() { shown->SetFrameRectFromHost(Rect::At(0, 0, 400, 300)); }

    // These go through the frame, at points of it.
    void Press(Point point) {
        shown->deliverMouseMessageToPoint(MouseMessage::LeftDown, point, InputFlag::LeftButton);
    }

    // The flag says that the left button is held, which makes this a drag and not a hover.
    void Move(Point point) {
        shown->deliverMouseMessageToPoint(MouseMessage::Move, point, InputFlag::LeftButton);
    }

    // Passes no flags, since the left button is already up when this message arrives.
    void Release(Point point) { shown->deliverMouseMessageToPoint(MouseMessage::LeftUp, point, 0); }

    void Click(Point point) {
        Press(point);
        Release(point);
    }

    // Writes the letter for each emission.
    template <typename... Args>
    void Log(Connectable<Args...>& signal, char letter) {
        // The slot takes whatever arguments the signal has and drops them, so signals of any
        // signature can share the log. The letter is captured by value because the slot outlives
        // this call.
        signal.Connect(tracker, [this, letter](Args...) { log += letter; });
    }

    // A second call without an emission in between returns an empty string, which is how the tests
    // check for silence.
    std::string TakeLog() { return std::exchange(log, {}); }

    // Set before the constructor's body runs, which already uses it.
    Frame* shown = frame.get();
    std::string log;
    // Declared after log, which the connected slots write to, and therefore destroyed before it.
    Tracker tracker;
};

TEST_F(ButtonTest, ClicksAsItsModeSays) {
    using Mode = Button::Mode;
    auto& button = *new PlainButton(shown, nullptr, "Button", Mode::Momentary);
    button.SetWindowRect(10, 10, 20, 10);
    // Even with this set, the two modes that act on the press report the click alone, as their "c"
    // entries below show.
    button.notifyMouseDownUp = true;
    Log(button.GetClickedSignal(), 'c');
    Log(button.GetMouseDownSignal(), 'd');
    Log(button.GetMouseUpSignal(), 'u');
    const Point inside{15, 15}, outside{100, 100};

    // Strings hold the expected log in order: "duc" is down, up, then clicked, and "du" a press
    // let go outside, which gives no click. A latching button stays down after its first click and
    // is silent from then on. ToggleOnRelease is down after one click, up after two, and logs "du"
    // for the third press, released outside.
    const struct {
        Mode mode;
        const char *click, *secondClick, *releasedOutside;
        bool pressedAfterOne, pressedAfterTwo;
    } cases[]{
        {Mode::Momentary, "duc", "duc", "du", false, false},
        {Mode::Latching, "duc", "", "", true, true},
        {Mode::ClickOnPress, "c", "c", "c", false, false},
        {Mode::ToggleOnPress, "c", "c", "c", true, false},
        {Mode::ToggleOnRelease, "duc", "duc", "du", true, false},
    };

    for (const auto& [mode, click, secondClick, releasedOutside, pressedAfterOne, pressedAfterTwo] : cases) {
        button.mode = mode;
        // The same button serves all the modes, and Latching leaves it pressed, so without this
        // ClickOnPress would start from the wrong state. The call itself emits none of the logged
        // signals, or the first expectation would see them.
        button.SetPressed(false);
        Click(inside);
        EXPECT_EQ(TakeLog(), click) << unsigned(mode);
        EXPECT_EQ(button.IsPressed(), pressedAfterOne) << unsigned(mode);
        Click(inside);
        EXPECT_EQ(TakeLog(), secondClick) << unsigned(mode);
        EXPECT_EQ(button.IsPressed(), pressedAfterTwo) << unsigned(mode);
        Press(inside);
        Release(outside);
        EXPECT_EQ(TakeLog(), releasedOutside) << unsigned(mode);
    }
}

TEST_F(ButtonTest, EndsItsPressWhenItCanNoLongerBeUsed) {
    Window group(shown, nullptr, "Group");
    group.SetWindowRect(0, 0, 100, 100);
    auto& button = *new PlainButton(shown, &group, "Button");
    button.SetWindowRect(10, 10, 20, 10);
    Log(button.GetClickedSignal(), 'c');
    // Pairs a window with the setter to call on it: the button is disabled, then hidden, then its
    // parent is hidden. The last case shows that a press also ends when an ancestor disappears.
    const std::pair<Window*, void (Window::*)(bool)> changes[] = {
        {&button, &Window::SetEnabled}, {&button, &Window::SetVisible}, {&group, &Window::SetVisible}};
    for (const auto& [window, change] : changes) {
        Press({15, 15});
        EXPECT_TRUE(button.IsPressed());
        (window->*change)(false);
        EXPECT_FALSE(button.IsPressed());
        (window->*change)(true);
        // By now the button can be used again and the release lands on it. The empty log shows
        // that the interrupted press was dropped and not merely put off.
        Release({15, 15});
        EXPECT_EQ(TakeLog(), "");
    }
}

TEST_F(ButtonTest, FollowsThePointerWhilePressed) {
    auto& button = *new PlainButton(shown, nullptr, "Button");
    button.SetWindowRect(10, 10, 20, 10);
    Log(button.GetClickedSignal(), 'c');
    Press({15, 15});
    EXPECT_TRUE(button.IsPressed());
    // x = 100 is outside the button, which spans 10 to 30, yet the button still learns of the
    // move. It comes up while the pointer is away and goes down again on its return, without a
    // click in either case.
    Move({100, 15});
    EXPECT_FALSE(button.IsPressed());
    Move({15, 15});
    EXPECT_TRUE(button.IsPressed());
    // Another window takes the mouse away.
    auto& thief = *new PlainButton(shown, nullptr, "Thief");
    // Losing the capture ends the press as a cancellation: the button comes up and no click is
    // logged.
    shown->SetCapture(&thief);
    EXPECT_FALSE(button.IsPressed());
    shown->ReleaseCapture();
    EXPECT_EQ(TakeLog(), "");
}

// The window's corner may stay behind, as at its largest size.
TEST_F(ButtonTest, AResizeHandleIsPressedUntilItsRelease) {
    auto* const handle = new ResizeButton(shown, nullptr, "Handle", "", "");
    handle->SetWindowRect(100, 100, 16, 16);
    Press({105, 105});
    // The handle covers 100 to 116, so the pointer is far outside it. A plain button would come up
    // here, as the test before shows, but a handle has to stay pressed for as long as the drag
    // lasts.
    Move({200, 200});
    EXPECT_TRUE(handle->IsPressed());
    Release({200, 200});
    EXPECT_FALSE(handle->IsPressed());
}

TEST_F(ButtonTest, TakesItsKeysAndOthersNot) {
    auto& button = *new PlainButton(shown, nullptr, "Button");
    Log(button.GetClickedSignal(), 'c');
    Log(button.GetSecondaryClickedSignal(), 's');
    EXPECT_TRUE(button.OnKeyDown(Enter, 0, false));
    EXPECT_TRUE(button.IsKeyHighlighted());
    EXPECT_TRUE(button.OnKeyUp(Enter, 0));
    EXPECT_FALSE(button.IsKeyHighlighted());
    // False tells the caller that the key was not used. Return is refused until the property below
    // is set, while Enter works from the start.
    EXPECT_FALSE(button.OnKeyDown(Return, 0, false));
    EXPECT_TRUE(button.OnKeyDown(Enter, InputFlag::Shift, false));
    button.SetProperty<bool>("Execute on Enter/Return Keypress", true);
    EXPECT_TRUE(button.OnKeyDown(Return, 0, false));
    // Enter gave the first 'c', Shift with Enter the 's', and Return the last 'c'. The last two
    // came without any OnKeyUp, so the signal goes out when the key goes down.
    EXPECT_EQ(TakeLog(), "csc");
}

TEST_F(ButtonTest, MayBeDeletedByItsOwnSlots) {
    // The three getters must return the same type for this list to compile, so a single loop can
    // try each signal.
    for (auto getSignal :
         {&Button::GetClickedSignal, &Button::GetMouseDownSignal, &Button::GetMouseUpSignal}) {
        auto* const button = new PlainButton(shown, nullptr, "Button");
        button->SetWindowRect(10, 10, 20, 10);
        button->notifyMouseDownUp = true;
        (button->*getSignal)().Connect(tracker, [button] { delete button; });
        // With the mouse-down signal the button is already gone when the release is sent, so the
        // frame must not keep it as the receiver. With the others it goes while it handles the
        // release, and must not touch its members after emitting.
        Click({15, 15});
        EXPECT_EQ(shown->FindTopLevelWindowByName("Button"), nullptr);
    }
}

TEST_F(ButtonTest, CheckBoxShowsAndSetsItsParameter) {
    Controller::BoolParamMemory parameter(false);
    auto& box = *new CheckBox(shown, nullptr, "Box", "Freeze", &parameter);
    box.SetWindowRect(10, 10, 100, 10);
    // The property is added before it is set. Its value becomes the start of the undo text, as in
    // "Freeze: On".
    box.AddProperty<String>("UndoPrefix", "String", "Freeze");
    box.SetProperty<String>("UndoPrefix", "Freeze");
    Log(box.GetCheckedChangedSignal(), 'c');
    Log(box.GetUserToggledSignal(), 'u');
    box.GetUndoSignal().Connect(tracker, [this](const String& text) { log += "[" + text.GetBytes() + "]"; });
    Click({15, 15});
    // The order matters to listeners: first the change of state, then the user's toggle, then the
    // undo text.
    EXPECT_EQ(TakeLog(), "cu[Freeze: On]");
    EXPECT_TRUE(parameter.GetValue());
    // A change made by code reports the new state but neither a user's toggle nor an undo step.
    box.SetChecked(false);
    EXPECT_EQ(TakeLog(), "c");
    // A change that comes from the parameter is shown but not reported. Had it emitted, the log
    // taken after the next click would start with "cc".
    parameter.Set(true);
    EXPECT_TRUE(box.IsChecked());
    platform.modifiers = InputFlag::Option; // sets the default
    Click({15, 15});
    EXPECT_EQ(TakeLog(), "cu[Freeze: Off]");
    // The first click with Option brought the box from on to the parameter's default, off. This
    // one finds it there already, so nothing is emitted.
    Click({15, 15});
    EXPECT_EQ(TakeLog(), "");
    // Option must be let go first, as otherwise a box already at its default would be silent
    // whether it is enabled or not.
    platform.modifiers = 0;
    box.SetEnabled(false);
    Click({40, 15});
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(ButtonTest, LabelsGoWhereTheirButtonsGo) {
    Window &left = *new Window(shown, nullptr, "Left"), &right = *new Window(shown, nullptr, "Right");
    auto& box = *new CheckBox(shown, &left, "Box", "One");
    // The label is a sibling of the box and not its child, so the parent counts two windows.
    EXPECT_EQ(left.GetChildren().size(), 2u);
    box.SetProperty<String>("Label", "Longer");
    // With a text the box is widened to reach over its label, and with an empty one it shrinks
    // back to a square.
    EXPECT_GT(box.GetWidth(), box.GetHeight() + 4);
    box.SetProperty<String>("Label", "");
    EXPECT_EQ(box.GetWidth(), box.GetHeight());
    box.SetParent(&right);
    EXPECT_TRUE(left.GetChildren().empty());
    EXPECT_EQ(right.GetChildren().size(), 2u);
    EXPECT_EQ(right.GetChildren().back(), &box); // in front of its label
    // The label sits in the same parent but belongs to the box, so it goes with it.
    delete &box;
    EXPECT_TRUE(right.GetChildren().empty());
    const auto& radio = *new RadioButton(shown, &right, "Radio", "Two");
    EXPECT_EQ(radio.GetRect().right, radio.GetLabel()->GetRect().right);
    new PushButton(shown, &right, "Push", {.label = "Three"});
    delete &right; // with all of them
}

TEST_F(ButtonTest, RadioButtonsShareAParameter) {
    Controller::EnumParamMemory parameter(0u, value_range<unsigned>{0, 2});
    std::vector<RadioButton*> buttons;
    for (unsigned i = 0; i < 3; ++i) {
        auto* const button = new RadioButton(shown, nullptr, "Radio", "Choice");
        button->SetProperty<unsigned>("ButtonNumber", i);
        EXPECT_FALSE(button->IsSelected());
        // The button whose number equals the parameter's value is the selected one. The number has
        // to be known by now for button 0 to show as selected at once.
        button->SetController(&parameter);
        // Button i covers y from 20 * i to 20 * i + 15, so the clicks at y = 45 land on button 2,
        // which spans 40 to 55.
        button->SetWindowRect(10, 20 * static_cast<int>(i), 60, 15);
        Log(button->GetUserSelectedSignal(), static_cast<char>('0' + i));
        buttons.push_back(button);
    }
    EXPECT_TRUE(buttons[0]->IsSelected());
    Click({12, 45});
    Click({12, 45});
    // Two clicks, one entry: clicking the button that is already selected tells nobody.
    EXPECT_EQ(TakeLog(), "2");
    EXPECT_EQ(parameter.GetValue(), 2u);
    EXPECT_FALSE(buttons[0]->IsSelected());
    buttons[1]->SetSelected(true);
    EXPECT_EQ(parameter.GetValue(), 1u);
    // The value stays 1, the number of this button, so it remains selected.
    buttons[1]->SetSelected(false); // up to the parameter
    EXPECT_TRUE(buttons[1]->IsSelected());

    // Bound to another parameter, it no longer follows the old one.
    Controller::EnumParamMemory other(0u, value_range<unsigned>{0, 2});
    buttons[1]->SetController(&other);
    // The value is already 1, so it moves away first to make the next call a real change. Ending
    // on 1 matters too, since a button still following the old parameter would then select itself.
    parameter.Set(0);
    parameter.Set(1);
    EXPECT_FALSE(buttons[1]->IsSelected());
}

TEST_F(ButtonTest, GroupsChooseOne) {
    auto& group = *new ButtonGroup(shown, "Group", true);
    group.GetSelectionSignal().Connect(tracker, [this](unsigned id) { log += std::to_string(id); });
    auto &first = *new PushButton(shown, nullptr, "First"),
         &second = *new PushButton(shown, nullptr, "Second");
    auto& radio = *new RadioButton(shown, nullptr, "Radio");
    auto& onOff = *new OnOffButton(shown, nullptr, "OnOff");
    auto& inverted = *new MouseOverPixmapButton(shown, nullptr, "Inverted");
    inverted.SetProperty<bool>("Invert UI State (off when controller is on, on when controller is off)",
                               true);
    int y = 0;
    for (Button* button : std::vector<Button*>{&first, &second, &radio, &onOff, &inverted}) {
        // Without an id the group numbers the buttons in the order they are added, 0 to 4, as the
        // clicks below log.
        group.AddButton(button);
        button->SetWindowRect(0, y, 50, 10);
        y += 10;
    }
    // Id 1 belongs to the second button, so this changes nothing: the first still reports 0 and
    // the second 1.
    group.AddButton(&first, 1u); // taken
    // Gives one character for each button, a dash where it is off. The button types show their
    // state through different methods, hence the mix of calls.
    const auto getChosen = [&] {
        return std::string() + (first.IsPressed() ? 'a' : '-') + (second.IsPressed() ? 'b' : '-') +
               (radio.IsSelected() ? 'c' : '-') + (onOff.IsShownOn() ? 'd' : '-') +
               (inverted.IsShownOn() ? 'e' : '-');
    };
    const char* const chosen[]{"a----", "-b---", "--c--", "---d-", "----e"};
    for (int i = 0; i < 5; ++i) {
        // Rows are 10 high, so this hits the middle of row i.
        Click({5, 10 * i + 5});
        EXPECT_EQ(getChosen(), chosen[i]);
        EXPECT_EQ(TakeLog(), std::to_string(i));
    }
    // Choosing through the group moves the shown state but emits nothing, as the empty log at the
    // end confirms for this call and the two after it.
    group.Select(0, false);
    EXPECT_EQ(getChosen(), chosen[0]);
    group.SelectButton(&radio);
    EXPECT_EQ(getChosen(), chosen[2]);
    group.SelectButton(nullptr);
    EXPECT_EQ(getChosen(), "-----");
    EXPECT_EQ(TakeLog(), "");
}

// The level is an int starting at -1, which a std::uint8_t cannot hold, so reading 0 later proves
// that OnPulse was called.
struct PulseLog final : PulseOverlayTimerClient {
    void OnPulse(PulseState newState, std::uint8_t newLevel) override {
        state = newState;
        level = newLevel;
    }

    PulseState state = PulseState::Off;
    int level = -1;
};

TEST_F(ButtonTest, PulsesWhileAnybodyFollows) {
    Platform::Clock::Manual clock;
    auto& timer = *new PulseOverlayTimer(shown, nullptr, "Timer");
    PulseLog first, late;
    timer.AddClient(&first);
    // The clock moves first and the animator ticks afterwards, so the tick sees the new time.
    const auto pass = [&](int milliseconds) {
        clock.Advance(milliseconds);
        shown->GetAnimator().Tick();
    };
    EXPECT_EQ(first.level, 0);
    pass(250);
    timer.AddClient(&late); // fully on until the pulse next fades out
    pass(250);
    pass(250);
    // After 750 ms in all the first client is about half way up, while the late one is held at
    // 255. Once the pulse fades out, both get the same level.
    EXPECT_NEAR(first.level, 128, 2);
    EXPECT_EQ(late.level, 255);
    for (int i = 0; i < 3; ++i)
        pass(250);
    pass(250);
    EXPECT_EQ(first.level, late.level);
    EXPECT_EQ(timer.GetState(), PulseState::FadeOut);
    // The clients are locals and the timer keeps pointers to them, so they are taken out before
    // they go. Removing the last one switches the timer off, and further time does not start it
    // again.
    timer.RemoveClient(&first);
    timer.RemoveClient(&late);
    EXPECT_EQ(timer.GetState(), PulseState::Off);
    pass(5000);
    EXPECT_EQ(timer.GetState(), PulseState::Off);
}

} // namespace

} // namespace UI
