/*
 * Checks how a control is bound to a float parameter through a key path property, when it hears of
 * values, and how open grabs end. The fixture puts two parameters into the canvas under "size" and
 * "on", and a control in the frame looks them up there. Overrides in the control and in the
 * parameter write down the calls they get, and the tests compare these records.
 */
#include "Canvas/UI/ParamView.h"

#include "Canvas/UI/FrameFixture.h"
#include "Controller/BoolParamMemory.h"
#include "Controller/FloatParamMemory.h"

#include <gmock/gmock.h>

namespace {

using namespace UI;
using testing::ElementsAre;

class Control : public Window, public ParamView<float> {
public:
    explicit Control(Frame* windowFrame)
        : Window(windowFrame, nullptr, "Control"), ParamView<float>(*this, nullptr) {}

    void OnControllerChanged() override { ++bindings; }

    void OnValueChanged(float value) override { values.push_back(value); }

    using ParamView<float>::GrabParam;

    int bindings = 0;
    std::vector<float> values;
};

struct GrabbedParam : Controller::FloatParamMemory {
    using FloatParamMemory::FloatParamMemory;

    void BeginGrab() override { gestures += '('; }

    void EndGrab() override { gestures += ')'; }

    std::string gestures;
};

class ParamViewTest : public FrameFixture {
protected:
    ParamViewTest() {
        canvas->AddKVCObject("size", Controller::MakeKVCAny(&size));
        canvas->AddKVCObject("on", Controller::MakeKVCAny(&on));
    }

    GrabbedParam size{"", 5, {0, 10}};
    Controller::BoolParamMemory on{true};
    Control control{frame.get()};
};

constexpr const char* keyPath = "Controller Key Path";

TEST_F(ParamViewTest, FollowsTheParameterThatItsPropertyNames) {
    auto* own = control.GetController();
    EXPECT_EQ(own->GetRange(), (value_range<float>{0, 1}));
    // None of these leads to a float parameter: the first is empty, the second names nothing, and
    // "on" is a bool. The control then keeps the controller it had before.
    for (const char* path : {"", "nothing", "on"}) {
        control.SetProperty<String>(keyPath, path);
        EXPECT_EQ(control.GetController(), own) << path;
    }
    control.SetProperty<String>(keyPath, "size");
    EXPECT_EQ(control.GetController(), &size);
    EXPECT_EQ(control.bindings, 1);
    size.Set(7);
    // 5 is what the parameter held when it was bound and 7 is what was set later, so binding alone
    // already reports a value.
    EXPECT_THAT(control.values, ElementsAre(5, 7));
    EXPECT_THAT(control.controllersAtPoint({}), ElementsAre(static_cast<Object*>(&size)));

    control.SetController(nullptr);
    EXPECT_NE(control.GetController(), &size);
    // Unbinding must empty the property too, or it would go on naming a parameter that is no
    // longer in use.
    EXPECT_EQ(control.GetProperty<String>(keyPath), "");
    EXPECT_TRUE(control.IsKeyPathValueAccepted(canvas->ValueForKey("size"), keyPath));
    EXPECT_FALSE(control.IsKeyPathValueAccepted(canvas->ValueForKey("on"), keyPath));

    control.SetControllerPropertyPrefix("Left ");
    // The prefix becomes part of the property's name, and the path is now found under "Left " plus
    // the usual name.
    control.SetProperty<String>("Left Controller Key Path", "size");
    EXPECT_EQ(control.GetController(), &size);
}

TEST_F(ParamViewTest, HearsValuesOnlyInAFrame) {
    Control detached(nullptr);
    detached.SetController(&size);
    size.Set(1);
    EXPECT_THAT(detached.values, ElementsAre());
    detached.SetParent(nullptr, frame.get());
    // Without a frame the control misses the change to 1. On entering one it hears the current
    // value once.
    EXPECT_THAT(detached.values, ElementsAre(1));
}

TEST_F(ParamViewTest, LeavesNoGestureOpen) {
    control.SetController(&size);
    control.GrabParam();
    control.GrabParam();
    EXPECT_TRUE(size.IsGrabbed());
    control.SetController(nullptr);
    // The second grab closes the first before it begins, and unbinding closes the second, so each
    // '(' has its ')'.
    EXPECT_EQ(size.gestures, "()()");
    EXPECT_FALSE(size.IsGrabbed());
}

} // namespace
