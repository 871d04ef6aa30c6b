/*
 * Checks how a knob and a slider turn mouse and wheel input into values from 0 to 1. Connect gives
 * a control handlers that log the start, end and reset, and that set a reported value on the
 * control. So the tests read the outcome from GetValue and the pairing of calls from the log.
 */
#include "Kelvane/Primitive/Knob.h"
#include "Kelvane/Primitive/Slider.h"
#include "Kelvane/ViewPicture.h"

#include <gtest/gtest.h>

namespace Kelvane::Primitive {

namespace {

// Logs the calls and gives the values back, as a parameter would.
void Connect(ValueControl& control, std::string& log) {
    control.SetHandlers({[&log] { log += "("; },
                         [&control](float value) { control.SetValue(value); },
                         [&] {
                             log += "0";
                             control.SetValue(0);
                         },
                         [&log] { log += ")"; },
                         {}});
}

TEST(PrimitiveKnobTest, TurnsWithDragsAndTheWheel) {
    const auto knob = MakeView<Knob>();
    std::string log;
    Connect(*knob, log);
    knob->MouseMoved(MouseInput({{0, 0}}, {}));
    knob->MouseDown(MouseInput({{0, 200}}, {}));
    knob->MouseMoved(MouseInput({{50, 100}}, {}));
    EXPECT_FLOAT_EQ(knob->GetValue(), 0.4f);
    // The key for fine steps moves nothing by itself.
    knob->MouseMoved(MouseInput({{0, 100}}, {Modifiers::Command}));
    EXPECT_FLOAT_EQ(knob->GetValue(), 0.4f);
    // Dragging 100 up gave 0.4, which would make 50 up 0.2; Command cuts that to a tenth, 0.02.
    knob->MouseMoved(MouseInput({{0, 50}}, {Modifiers::Command}));
    EXPECT_FLOAT_EQ(knob->GetValue(), 0.42f);
    knob->MouseMoved(MouseInput({{0, 50}}, {}));
    EXPECT_FLOAT_EQ(knob->GetValue(), 0.42f);
    knob->MouseMoved(MouseInput({{0, -1000}}, {}));
    EXPECT_EQ(knob->GetValue(), 1);
    knob->MouseUp(MouseInput({}, {}));
    EXPECT_EQ(log, "()");

    knob->SetValue(0.5f);
    knob->ScrollWheel(WheelInput({0, 120}, {}));
    EXPECT_FLOAT_EQ(knob->GetValue(), 0.515f);
    // The larger axis counts: -120 sideways with Shift takes off 0.03, twice the 0.015 of the
    // plain step before, and the 1 adds nothing.
    knob->ScrollWheel(WheelInput({-120, 1}, {Modifiers::Shift}));
    EXPECT_FLOAT_EQ(knob->GetValue(), 0.485f);
    knob->SetSensitivity(0);
    knob->ScrollWheel(WheelInput({0, 120}, {}));
    EXPECT_FLOAT_EQ(knob->GetValue(), 0.485f);
    // The 2 makes this a double click, which resets the value and starts no drag, so the log gets
    // 0 without a bracket.
    knob->MouseDown(MouseInput({{}, 0, 0, 2}, {}));
    EXPECT_EQ(knob->GetValue(), 0);
    EXPECT_EQ(log, "()0");
}

TEST(PrimitiveSliderTest, FollowsTheMouseAlongItsTrack) {
    const auto slider = MakeView<Slider>(Rect{0, 0, 200, 16});
    slider->SetNormalHandle(ImageOrColor(Color{1, 1, 1, 1}));
    std::string log;
    Connect(*slider, log);
    EXPECT_TRUE(slider->HitTest({100, 16}));
    EXPECT_FALSE(slider->HitTest({100, 17}));
    slider->MouseDown(MouseInput({{100, 3}}, {}));
    EXPECT_FLOAT_EQ(slider->GetValue(), 0.5f);
    // The handle's centre travels from 8 to 192, a length of 184, and (146 - 8) / 184 is 0.75. The
    // y of 90, far off the track, doesn't matter.
    slider->MouseMoved(MouseInput({{146, 90}}, {}));
    EXPECT_FLOAT_EQ(slider->GetValue(), 0.75f);
    slider->MouseUp(LostPress({}));
    slider->MouseMoved(MouseInput({{10, 0}}, {}));
    EXPECT_FLOAT_EQ(slider->GetValue(), 0.75f);
    EXPECT_EQ(log, "()");

    slider->SetAngle(Slider::Vertical);
    slider->SetFrame({0, 0, 16, 200});
    // Upright, the value grows towards the top: y 192 is 0 and y 8 is 1.
    slider->MouseDown(MouseInput({{8, 192}}, {}));
    EXPECT_NEAR(slider->GetValue(), 0, 1e-4);
    slider->MouseMoved(MouseInput({{8, 8}}, {}));
    EXPECT_NEAR(slider->GetValue(), 1, 1e-4);
    // The press is still going on. A height of 16 leaves the handle no travel, and 6 less than
    // none, so there is nothing to divide by and the value has to stay at 1.
    for (const float height : {16.f, 6.f}) { // no room to move
        slider->SetFrame({0, 0, 16, height});
        for (const float y : {-100.f, 100.f}) {
            slider->MouseMoved(MouseInput({{8, y}}, {}));
            EXPECT_NEAR(slider->GetValue(), 1, 1e-4);
        }
    }
}

} // namespace

} // namespace Kelvane::Primitive
