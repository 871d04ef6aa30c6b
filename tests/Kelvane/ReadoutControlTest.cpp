/*
 * Drives knobs, sliders and scrub texts with made-up mouse, wheel and key events and checks what
 * reaches their parameter. LoggedFloat and LoggedEnum record a gesture as a bracket pair around
 * the values set in it, and TakeLog hands the record over and starts afresh, so an expectation
 * covers what happened since the previous one. Knobs and sliders take drags in a child view, which
 * GetDrawn fetches, whereas a scrub text takes them itself. ReadoutWindowTest adds a window on the
 * test desktop where a text field has to open.
 */
#include "Controller/LoggedParam.h"
#include "Kelvane/Knob.h"
#include "Kelvane/ScrubText.h"
#include "Kelvane/ShownWindow.h"
#include "Kelvane/Slider.h"
#include "Kelvane/ViewPicture.h"
#include "Platform/Base/Clock.h"
#include "Platform/Base/RunLoop.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Kelvane {

namespace {

// Relies on the drawn part being the first child; the reference cast throws std::bad_cast if that
// isn't a ValueControl.
Primitive::ValueControl& GetDrawn(View& control) {
    return dynamic_cast<Primitive::ValueControl&>(*control.GetChildren().front());
}

template <typename T>
bool Shows(const View& control) {
    // typeid compares the exact type, so a view derived from T doesn't count, and neither does a
    // hidden one.
    for (const auto& child : control.GetChildren())
        if (typeid(*child) == typeid(T) && child->GetBackingWindow().IsVisible())
            return true;
    return false;
}

// Each drag is one gesture, however it ends.
TEST(KnobTest, TurnsItsParameter) {
    const auto knob = MakeView<Knob>();
    EXPECT_EQ(GetDrawn(*knob).GetValue(), 0);
    Controller::LoggedFloat param("dB", 0, value_range<float>{-10, 10});
    SetProperty<KnobProperties::Controller>(*knob, &param);
    EXPECT_EQ(GetDrawn(*knob).GetValue(), 0.5f);
    std::string reports;
    SetProperty<UIControlProperties::InteractionName>(*knob, "Gain");
    knob->SetInteractionFinishedWithDesc([&](const std::string& text) { reports += text + ";"; });

    auto& drawn = GetDrawn(*knob);
    EXPECT_TRUE(Shows<Primitive::Label>(*knob));
    drawn.MouseDown(MouseInput({{0, 100}}, {}));
    EXPECT_TRUE(Shows<Primitive::EditText>(*knob));
    // A drag of 250 units covers the whole range, so 50 units up add 0.2 * 20 = 4 to the 0 at the
    // start.
    drawn.MouseMoved(MouseInput({{0, 50}}, {}));
    drawn.MouseUp(LostPress({}));
    EXPECT_EQ(param.TakeLog(), "[4 ]");
    EXPECT_EQ(reports, "Gain : 4.00 dB;");
    // This press alone is a whole gesture that restores the default of 0; no release follows it.
    drawn.MouseDown(MouseInput({{}, 0, 0, 2}, {}));
    EXPECT_EQ(param.TakeLog(), "[0 ]");

    // A drag that its view doesn't survive ends, too.
    drawn.MouseDown(MouseInput({{0, 100}}, {}));
    const_cast<std::shared_ptr<Knob>&>(knob).reset();
    EXPECT_EQ(param.TakeLog(), "[]");
}

TEST(KnobTest, TheWheelMovesAChoiceByOneStepAtLeast) {
    const auto knob = MakeView<Knob>();
    Controller::LoggedEnum param(5u, value_range<unsigned>{0, 29});
    SetProperty<KnobProperties::Controller>(*knob, &param);
    // Starting at 5, the six turns give 6, 7, 6, 5, 4 and 3. Even a delta of -1 moves a whole
    // index, since a smaller move could end at the same choice and the wheel would seem stuck.
    for (const float delta : {120.f, -120.f, -1.f})
        for (const std::uint64_t keys : {std::uint64_t(0), Modifiers::Command})
            GetDrawn(*knob).ScrollWheel(WheelInput({0, delta}, {keys}));
    EXPECT_EQ(param.TakeLog(), "[6 ][7 ][6 ][5 ][4 ][3 ]");
}

TEST(KnobTest, MayGoWithTheValueThatItResets) {
    auto knob = MakeView<Knob>();
    Controller::LoggedFloat param("dB", 0, value_range<float>{-10, 10});
    // The value has to differ from the default, so that resetting it is a real change and sends
    // the signal that destroys the knob.
    param.Set(5);
    SetProperty<KnobProperties::Controller>(*knob, &param);
    // Keeps the drawn child alive, because the knob goes away while the child's MouseDown is still
    // running.
    const auto drawn = knob->GetChildren().front();
    const Tracker tracker;
    param.GetValueSignal().Connect(tracker, [&knob](float) { knob.reset(); });
    GetDrawn(*knob).MouseDown(MouseInput({{}, 0, 0, 2}, {}));
    EXPECT_EQ(knob, nullptr);
    EXPECT_EQ(param.GetValue(), 0);
}

class ReadoutWindowTest : public ShownWindow {
protected:
    // Focuses the control, presses the key and returns the field that the control asked for. The
    // answer is queued first, since the field has to open and be answered during Press; nullopt
    // means that no text was entered. If nothing opens, width stays 0.
    Platform::TextFieldSpec OpenTextField(const std::shared_ptr<View>& control, char16_t key) {
        // One test calls this twice with the same control, which must be added only once.
        if (!control->GetParent())
            window->GetContentView()->AddChild(control);
        Platform::TextFieldSpec opened{.width = 0};
        editor.GetDesktop().WillAnswer(
            Platform::MemoryDesktop::TextAnswer([&opened](const Platform::TextFieldSpec& field) {
                opened = field;
                return std::nullopt;
            }));
        editor.GetView().TakeKeys();
        editor.GetFrame().SetFocus(&control->GetBackingWindow());
        editor.GetView().Press(key);
        return opened;
    }
};

// Even if the present value is short.
TEST_F(ReadoutWindowTest, TheTextFieldHasRoomForEveryValue) {
    // The present value would need room for 1.00 only, but the width must suit the maximum,
    // 10000.00.
    Controller::LoggedFloat param("", 1, value_range<float>{0, 10000});
    const auto scrub = MakeView<ScrubText>();
    SetProperty<ScrubTextProperties::Controller>(*scrub, &param);
    constexpr char16_t f2 = Platform::KeyCharacters::F1 + 1;
    EXPECT_GT(OpenTextField(scrub, f2).width, scrub->MeasureText("10000.00") + 12);

    Controller::LoggedEnum choice(0u, std::vector<String>{"1", "2", "Concert Hall"});
    const auto slider = MakeView<Slider>();
    SetProperty<SliderProperties::Controller>(*slider, &choice);
    EXPECT_GT(OpenTextField(slider, Platform::KeyCharacters::Enter).width,
              scrub->MeasureText("Concert Hall") + 12);
}

// A resting knob doesn't show its value.
TEST_F(ReadoutWindowTest, TheTextFieldLiesOverAValueThatWasHidden) {
    const auto knob = MakeView<Knob>();
    const auto first = OpenTextField(knob, Platform::KeyCharacters::Enter);
    EXPECT_GT(first.width, 0);
    editor.GetView().GetPicture(); // places everything
    EXPECT_EQ(OpenTextField(knob, Platform::KeyCharacters::Enter).centre, first.centre);
}

TEST(KnobTest, ShowsItsValueUnderARestingMouse) {
    Platform::Clock::Manual clock;
    const auto knob = MakeView<Knob>();
    knob->MouseEntered(MouseInput({}, {}));
    Platform::RunLoop::Get().Step();
    EXPECT_TRUE(Shows<Primitive::Label>(*knob));
    knob->MouseEntered(MouseInput({}, {})); // since a timer's first tick doesn't wait for real time
    clock.Advance(260);
    Platform::RunLoop::Get().Step();
    EXPECT_TRUE(Shows<Primitive::EditText>(*knob));
    EXPECT_FALSE(Shows<Primitive::Label>(*knob));
}

TEST(SliderTest, MovesItsParameter) {
    const auto slider = MakeView<Slider>(Rect{0, 0, 216, 60});
    slider->SetNeedsLayout();
    slider->LayoutIfNeeded();
    Controller::LoggedEnum param(0u, std::vector<String>{"a", "b", "c", "d", "e"});
    SetProperty<SliderProperties::Controller>(*slider, &param);
    auto& drawn = GetDrawn(*slider);
    drawn.MouseDown(MouseInput({drawn.GetOriginInWindow() + Point{8 + 124, 8}}, {})); // 62 % of the way
    // The track is 216 - 2 * 8 = 200 wide, so 124 is 0.62 of it. Five choices lie four steps
    // apart, and 0.62 * 4 = 2.48 ends at index 2; cutting the track into five equal parts would
    // give 3.
    EXPECT_EQ(param.GetValue(), 2u);
    drawn.MouseUp(MouseInput({}, {}));
    EXPECT_EQ(param.TakeLog(), "[2 ]");
    EXPECT_EQ(drawn.GetValue(), 0.5f);

    SetProperty<SliderProperties::DisplayMode>(*slider, LabelAndReadoutDisplayMode::OnlyReadout);
    EXPECT_TRUE(Shows<Primitive::EditText>(*slider));
    SetProperty<SliderProperties::DisplayMode>(*slider, LabelAndReadoutDisplayMode::Hidden);
    EXPECT_FALSE(Shows<Primitive::EditText>(*slider));
    EXPECT_FALSE(Shows<Primitive::Label>(*slider));
}

TEST(SliderTest, TellsScreenReadersItsValue) {
    const auto slider = MakeView<Slider>();
    Controller::LoggedFloat param("dB", 0, value_range<float>{-10, 10});
    SetProperty<SliderProperties::Controller>(*slider, &param);
    SetProperty<SliderProperties::LabelText>(*slider, "Gain");
    slider->Describe().range->set(99);
    EXPECT_EQ(param.TakeLog(), "[10 ]");
    // NaN has no place in the range and is dropped, so the value stays at the 10 to which 99 was
    // clamped.
    slider->Describe().range->set(NAN);
    const auto described = slider->Describe();
    EXPECT_EQ(described.name, "Gain");
    EXPECT_EQ(described.valueText, "10.00 dB");
    EXPECT_EQ(described.range->value, 10);
    EXPECT_NEAR(described.range->step, 0.2, 1e-6);
}

TEST(ScrubTextTest, FollowsEachMove) {
    const auto view = MakeView<ScrubText>();
    EXPECT_EQ(view->GetText(), "0.00");
    Controller::LoggedFloat param("s", 50, value_range<float>{0, 100});
    SetProperty<ScrubTextProperties::Controller>(*view, &param);
    view->MouseDown(MouseInput({{0, 0}}, {}));
    // Each move counts from the one before. 100 up add 40, which gives 90; the next 400 up stop at
    // 100; and 100 down take 40 off that, giving 60, although the pointer is still far above its
    // start.
    for (const float y : {-100.f, -500.f, -400.f})
        view->MouseMoved(MouseInput({{0, y}}, {}));
    view->MouseUp(LostPress({}));
    EXPECT_EQ(param.TakeLog(), "[90 100 60 ]");
    EXPECT_EQ(view->GetText(), "60.00 s");
    view->ScrollWheel(WheelInput({0, 80}, {Modifiers::Shift}));
    EXPECT_EQ(param.TakeLog(), "[70 ]");

    SetProperty<ScrubTextProperties::EnableScrub>(*view, false);
    // With scrubbing off, the view marks the event as ignored instead of using it up.
    const WheelInput wheel({0, 80}, {});
    view->ScrollWheel(wheel);
    EXPECT_TRUE(wheel.ignored);
}

// Converting a value to its position and back would round it.
TEST(ParamControlTest, LeavesAloneWhatDoesNotMove) {
    Controller::LoggedFloat param("Hz", 100, value_range<float>{20, 20000});
    const auto knob = MakeView<Knob>();
    const auto text = MakeView<ScrubText>();
    SetProperty<KnobProperties::Scale>(*knob, FloatScale::EqualOctaveScale());
    SetProperty<KnobProperties::Controller>(*knob, &param);
    SetProperty<ScrubTextProperties::Scale>(*text, FloatScale::EqualOctaveScale());
    SetProperty<ScrubTextProperties::Controller>(*text, &param);
    const auto moveSideways = [](auto& control) {
        control.MouseDown(MouseInput({{0, 100}}, {}));
        control.MouseMoved(MouseInput({{40, 100}}, {}));
        control.MouseUp(LostPress({}));
        control.ScrollWheel(WheelInput({80, 0}, {}));
    };
    moveSideways(GetDrawn(*knob));
    moveSideways(*text);
    // Each drag opens and closes a gesture without setting a value, and the sideways wheel leaves
    // no trace at all.
    EXPECT_EQ(param.TakeLog(), "[][]");
}

TEST(ParamControlTest, ReachesTheEndsExactly) {
    Controller::LoggedFloat param("%", 50, value_range<float>{0, 100});
    const auto knob = MakeView<Knob>();
    const auto text = MakeView<ScrubText>();
    SetProperty<KnobProperties::Controller>(*knob, &param);
    SetProperty<ScrubTextProperties::Controller>(*text, &param);
    const auto drag = [&param](auto& control, float start, float direction) {
        param.Set(start);
        control.MouseDown(MouseInput({{0, 0}}, {}));
        // 249 units at 0.4 each make 99.6, enough to reach either end from every start between 1
        // and 99. Moving one unit at a time lets rounding errors add up, and the comparison is
        // exact, so a drag that stops just short of 0 or 100 fails.
        for (float y = 1; y < 250; ++y)
            control.MouseMoved(MouseInput({{0, y * direction}}, {}));
        control.MouseUp(LostPress({}));
        EXPECT_EQ(param.GetValue(), direction > 0 ? 0 : 100) << start;
    };
    for (float start = 1; start < 100; ++start)
        for (const float direction : {-1.f, 1.f}) {
            drag(GetDrawn(*knob), start, direction);
            drag(*text, start, direction);
        }
}

} // namespace

} // namespace Kelvane
