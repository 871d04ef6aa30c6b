/*
 * Checks the slider alone, without a parameter. The fixture turns the slider's signals into short
 * strings in one log, so a test can compare which signals came and in what order. The slider
 * doesn't change a value itself: it reports a new position, a relative drag or a wish for a step,
 * and its owner has to act on that. Further tests cover resizing, the readout's place and deletion
 * from within a slot.
 */
#include "Canvas/UI/Widgets/Sliders/Slider.h"

#include "Canvas/UI/KeyCode.h"
#include "Canvas/UI/Widgets/Texts/Text.h"
#include "Canvas/UI/Widgets/WidgetFixture.h"
#include "Canvas/UI/WindowReference.h"

namespace UI {
namespace {

class SliderTest : public WidgetFixture {
protected:
    SliderTest() {
        slider.SetWindowRect(0, 0, 200, 20);
        Log(slider.gestureStarted, "start");
        Log(slider.pressHandled, "press");
        Log(slider.mouseHandled, "mouse");
        Log(slider.mouseReleased, "release");
        Log(slider.gestureEnded, "end");
        Log(slider.optionClicked, "option");
        Log(slider.doubleClicked, "double");
        slider.userPositionChanged.Connect(
            *canvas, [this](unsigned position) { log.push_back(std::to_string(position)); });
        slider.relativeDrag.Connect(*canvas, [this](unsigned start, int way) {
            // Written as start and signed way, such as "103+10". A negative number brings its own
            // sign.
            log.push_back(std::to_string(start) + (way < 0 ? "" : "+") + std::to_string(way));
        });
        slider.stepRequested.Connect(*canvas, [this](bool up, const std::optional<unsigned>& size, bool) {
            // An empty size means the whole way and is logged as "all". A size of 0 is a real
            // size, so the test is for presence, not for zero.
            log.push_back((up ? "up " : "down ") + (size ? std::to_string(*size) : "all"));
        });
    }

    // Keeps the bare pointer to the event name, so the name has to outlive the connection, as a
    // literal does.
    void Log(Signal<>& signal, const char* event) {
        signal.Connect(*canvas, [this, event] { log.emplace_back(event); });
    }

    Names TakeLog() { return std::exchange(log, {}); }

    Names log;
    Slider& slider = *new Slider(frame.get(), nullptr, "Slider", Orientation::Horizontal);
};

TEST_F(SliderTest, KeepsTheThumbInProportion) {
    EXPECT_EQ(slider.GetRange(), 185u);
    // Width 200 less 15 for the thumb leaves 185, and 500 is limited to that.
    slider.SetPosition(500);
    EXPECT_EQ(slider.GetThumbPosition(), 185u);
    slider.SetWindowRect(0, 0, 115, 20);
    EXPECT_EQ(slider.GetThumbPosition(), 100u);
    slider.SetPosition(33);
    // The range grows from 100 to 150, so 33 becomes 49.5, rounded to 50.
    slider.SetWindowRect(0, 0, 165, 20);
    EXPECT_EQ(slider.GetThumbPosition(), 50u);
    slider.SetWindowRect(0, 0, 2, 20); // too small to mean anything
    EXPECT_EQ(slider.GetRange(), 150u);
    slider.SetWindowRect(0, 0, 10, 20); // shorter than its thumb
    EXPECT_EQ(slider.GetRange(), 0u);
}

TEST_F(SliderTest, FollowsTheMouse) {
    // The thumb isn't under the mouse, so the press moves it to 14 below x: 100 gives 86. The
    // first move stays at the same point and reports no position; the second gives 96.
    Drag({{100, 5}, {110, 5}});
    EXPECT_EQ(TakeLog(), (Names{"start", "press", "86", "mouse", "mouse", "mouse", "96", "release", "end"}));
    // At 96 the thumb covers x 96 to 110, so the press at 100 does not move it. Seven pixels
    // further gives 103.
    Drag({{100, 5}, {107, 5}}); // grabs the thumb where it is
    EXPECT_EQ(slider.GetThumbPosition(), 103u);
    TakeLog();
    // With Command the slider leaves the thumb at 103 and reports how far the mouse has gone.
    // Unlike a position, a way of 0 is reported too.
    Drag({{110, 5}, {120, 5}}, InputFlag::Command);
    EXPECT_EQ(TakeLog(),
              (Names{"start", "press", "mouse", "mouse", "103+0", "mouse", "103+10", "release", "end"}));
    slider.SetProperty<checked_value<float>>("Sensitivity", 0.25f);
    // A sensitivity makes a plain drag relative as well. Seven pixels left times 0.25 is -1.75,
    // cut to -1.
    Drag({{110, 5}, {103, 5}});
    EXPECT_EQ(TakeLog(),
              (Names{"start", "press", "mouse", "mouse", "103+0", "mouse", "103-1", "release", "end"}));
    slider.SetProperty<checked_value<float>>("Sensitivity", {});

    slider.snapPositions = {10, 20};
    // The press at 29 means 15, midway between the two snap positions, and goes to the upper one;
    // 28 means 14 and goes to 10.
    for (const auto& [x, position] : {std::pair(29, 20u), {28, 10u}}) {
        slider.SetPosition(150);
        Drag({{x, 5}});
        EXPECT_EQ(slider.GetThumbPosition(), position);
    }
    TakeLog();
    platform.modifiers = InputFlag::Option;
    Drag({{150, 5}});
    // Option begins no gesture, so neither a release nor an end follows.
    EXPECT_EQ(TakeLog(), (Names{"option", "press", "mouse"}));
    platform.modifiers = 0;

    // Another window takes the mouse away.
    Send(MouseMessage::LeftDown, {15, 5}, InputFlag::LeftButton);
    TakeLog();
    // Losing the capture must end the gesture as a release would, or its owner would wait for an
    // end that never comes.
    frame->SetCapture(new Window(frame.get(), nullptr, "Thief"));
    EXPECT_EQ(TakeLog(), (Names{"release", "end"}));
}

TEST_F(SliderTest, AsksForStepsByKeys) {
    frame->SetFocus(&slider);
    for (const auto& [key, flags] : std::initializer_list<std::pair<unsigned, unsigned>>{
             {KeyCode::Up, InputFlag::Shift},
             {KeyCode::Down, InputFlag::Command},
             {KeyCode::PageDown, InputFlag::Shift | InputFlag::Command},
             {KeyCode::End, 0},
             {KeyCode::Home, 0}})
        EXPECT_TRUE(PressKey(key, flags));
    EXPECT_FALSE(PressKey(KeyCode::Return));
    EXPECT_FALSE(PressKey(KeyCode::F2, InputFlag::Shift));
    slider.ignoredKeys = {KeyCode::Up};
    // An ignored key is left unhandled and adds nothing to the log.
    EXPECT_FALSE(PressKey(KeyCode::Up));
    EXPECT_EQ(TakeLog(), (Names{"up 2", "down 0", "down 2", "up all", "down all"}));
}

TEST_F(SliderTest, KeepsItsReadoutBeside) {
    auto* box = new Window(frame.get(), nullptr, "Box");
    box->SetWindowRect(20, 30, 300, 60);
    auto* inner = new Window(frame.get(), box, "Inner");
    slider.SetParent(inner);
    Text& readout = slider.GetReadout();
    // The readout belongs to the slider's grandparent, not to the window that directly holds the
    // slider.
    EXPECT_EQ(readout.GetParent(), box);
    readout.SetTextProperty("12.5");
    slider.LayoutReadout();
    EXPECT_EQ(readout.GetPosition().m_x, slider.GetFrameRect().right + 6);

    const WindowReference reference(&readout);
    // The readout is not inside the deleted window, so the slider has to delete it along with
    // itself.
    delete inner; // with the slider
    EXPECT_EQ(reference.Get(), nullptr);
}

TEST_F(SliderTest, MayBeDeletedByItsSlots) {
    for (const auto signal : {&Slider::gestureStarted, &Slider::pressHandled, &Slider::mouseHandled,
                              &Slider::mouseReleased, &Slider::gestureEnded, &Slider::focusGained}) {
        auto* other = new Slider(frame.get(), nullptr, "Other", Orientation::Vertical);
        other->SetWindowRect(0, 0, 20, 90);
        // Becomes null with the first deletion. If the signal came again, the slot would delete a
        // null pointer, which does nothing.
        const WindowReference reference(other);
        (other->*signal).Connect(*canvas, [&reference] { delete reference.Get(); });
        // The drag goes on after the slider is gone, so the remaining messages must not reach it,
        // and the slider must not touch its members once such a signal has returned.
        Drag({{5, 70}, {5, 30}});
        EXPECT_EQ(reference.Get(), nullptr);
    }
}

} // namespace
} // namespace UI
