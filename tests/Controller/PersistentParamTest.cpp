/*
 * Tests parameters that stand in front of a live parameter which may be replaced or taken away.
 * While one is bound, values, ranges and gestures pass between the two; setParam swaps it, and
 * passing null leaves the last state in the persistent parameter. The fixture's log collects
 * announced values, so that the tests can tell which steps were announced and which were silent.
 */
#include "Controller/LoggedParam.h"
#include "Controller/PersistentBoolParam.h"
#include "Controller/PersistentEnumParam.h"
#include "Controller/PersistentFloatParam.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Controller {

namespace {

using Range = value_range<float>;

class PersistentParamTest : public testing::Test {
protected:
    template <typename T>
    void Watch(ValueReporter<T>& param) {
        LogValues(tracker, param, log);
    }

    Tracker tracker;
    std::string log;
};

TEST_F(PersistentParamTest, KeepsTheValueOverUnbindings) {
    auto live = std::make_unique<LoggedFloat>("Hz", 5.f, Range{0, 10});
    PersistentFloatParam param(live.get());
    Watch(param);
    param.Set(7);
    EXPECT_EQ(live->TakeLog(), "[7 ]");
    std::string announced;
    param.GetDefaultSignal().Connect(tracker, [&](float) { announced += "default "; });
    param.GetRangeSignal().Connect(tracker, [&](const Range&) { announced += "range "; });
    // Unbinding copies the state over while the live parameter still exists, which is why value,
    // default and label can be read after it is gone. The default and range are announced although
    // they are equal, the value is not.
    param.setParam(nullptr);
    EXPECT_EQ(announced, "default range ");
    live.reset();
    EXPECT_EQ(param.GetValue(), 7);
    EXPECT_EQ(param.GetDefault(), 5);
    EXPECT_EQ(param.GetLabel(), "Hz");
    EXPECT_EQ(log, "7 ");

    // The next parameter has a wider range, which stays when it is let go.
    LoggedFloat wider("Hz", 50.f, Range{0, 100});
    // Binding takes over the live value, 50, rather than pushing the held 7 into it.
    param.setParam(&wider);
    EXPECT_EQ(log, "7 50 ");
    wider.Set(60);
    param.setParam(nullptr);
    EXPECT_EQ(param.GetValue(), 60);
    EXPECT_EQ(param.GetRange(), (Range{0, 100}));
    EXPECT_EQ(log, "7 50 60 ");
    // With nothing bound the value is set here alone, clamped by the range kept from the last live
    // parameter, so 70 fits.
    param.Set(70);
    EXPECT_EQ(wider.GetValue(), 60);
    EXPECT_EQ(log, "7 50 60 70 ");
}

TEST_F(PersistentParamTest, AnnouncesOnlyWhatDiffersWhenBinding) {
    PersistentFloatParam param("", 5, {0, 10});
    Watch(param);
    int ranges = 0;
    param.GetRangeSignal().Connect(tracker, [&](const Range&) { ++ranges; });
    FloatParamMemory same("", 5, {0, 10});
    param.setParam(&same);
    EXPECT_EQ(ranges, 0);
    EXPECT_EQ(log, "");
    FloatParamMemory other("", NAN, {0, 20});
    // NaN differs even from itself, so binding the same parameter twice announces the value twice,
    // but the changed range once.
    param.setParam(&other);
    param.setParam(&other);
    EXPECT_EQ(ranges, 1);
    EXPECT_EQ(log, "nan nan ");
    other.SetRange({0, 30});
    EXPECT_EQ(ranges, 2);
    EXPECT_EQ(param.GetRange().maximum, 30);
}

// The live parameters die here without being unbound first, so nothing can be copied from them.
// What remains are fixed fallbacks rather than the last values: true, choice 0 without names, and
// 0 in a range of 0 to 1. The toggle goes from false to true without an announcement.
TEST_F(PersistentParamTest, FallsBackWhenALiveParameterDies) {
    auto toggle = std::make_unique<BoolParamMemory>(false);
    auto choice = std::make_unique<EnumParamMemory>(1, std::vector<String>{"a", "b"});
    auto number = std::make_unique<FloatParamMemory>("", 5, Range{0, 10});
    PersistentBoolParam persistentToggle(toggle.get());
    PersistentEnumParam persistentChoice(choice.get());
    PersistentFloatParam persistentNumber(number.get());
    Watch(persistentToggle);
    EXPECT_EQ(persistentChoice.GetValueName(1), "b");
    toggle.reset();
    choice.reset();
    number.reset();
    EXPECT_TRUE(persistentToggle.GetValue());
    EXPECT_EQ(persistentChoice.GetValue(), 0u);
    EXPECT_TRUE(persistentChoice.GetValueName(0).IsNull());
    EXPECT_EQ(persistentNumber.GetValue(), 0);
    EXPECT_EQ(persistentNumber.GetRange(), (Range{0, 1}));
    EXPECT_EQ(log, "");
}

TEST_F(PersistentParamTest, KeepsTheNamesOfAChoice) {
    EnumParamMemory live(1, {3, 4}, {"c", "d"});
    PersistentEnumParam param(0, {"a"});
    param.setParam(&live);
    live.Set(4);
    // Range and names are kept together: with the range 3 to 4, the value 4 is one step from the
    // minimum and finds "d". The initial name "a" is gone.
    param.setParam(nullptr);
    EXPECT_EQ(param.GetValue(), 4u);
    EXPECT_EQ(param.GetValueName(4), "d");
}

TEST_F(PersistentParamTest, EndsAGestureWhereItBegan) {
    LoggedFloat first("", 1.f, Range{0, 10});
    LoggedFloat second("", 2.f, Range{0, 10});
    PersistentFloatParam param(&first);
    auto drag = MakeSharedGrabbedParamHandle<float>(param);
    param.setParam(&second);
    // The handle was made while first was bound, so its end goes to first. Sending it to second
    // would leave one gesture open and close another that had not begun.
    drag.reset();
    EXPECT_EQ(first.TakeLog(), "[]");
    EXPECT_EQ(second.TakeLog(), "");
}

// After each announcement setParam has to expect that its own object is gone. The live parameter
// differs in both range and value, so binding it announces both; the third round connects after
// binding, so that the announcement of the default while unbinding destroys the parameter.
TEST_F(PersistentParamTest, MayBeDestroyedByAReceiver) {
    FloatParamMemory live("", 1, {0, 1});
    for (int announcement = 0; announcement < 3; ++announcement) {
        auto param = std::make_unique<PersistentFloatParam>("", 5.f, Range{0, 10});
        const auto destroy = [&](const auto&) { param.reset(); };
        if (announcement == 0)
            param->GetRangeSignal().Connect(tracker, destroy);
        else if (announcement == 1)
            param->GetValueSignal().Connect(tracker, destroy);
        param->setParam(&live);
        if (announcement == 2) {
            param->GetDefaultSignal().Connect(tracker, destroy);
            param->setParam(nullptr);
        }
        EXPECT_EQ(param, nullptr) << announcement;
    }
}

} // namespace

} // namespace Controller
