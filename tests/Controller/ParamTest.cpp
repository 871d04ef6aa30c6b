/*
 * Pins down what setting a parameter does: it opens a gesture, clamps the value to the range,
 * stores and announces it if it differs, and closes the gesture. Further tests cover names,
 * strings and lists as values, receivers that interfere with the parameter, and handles that keep
 * a gesture open over several sets. Most of them read the order of events from a text log.
 */
#include "Controller/Param.h"

#include "Controller/GrabbedParamHandle.h"
#include "Controller/LoggedParam.h"
#include "Controller/ParamMemoryStorage.h"
#include "Controller/StringParam.h"
#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Controller {

namespace {

TEST(Param, ClampsThenStoresThenAnnouncesWithinAGesture) {
    LoggedFloat param("dB", 0.5f, value_range<float>{0, 1});

    const struct {
        float set, stored;
        // Clamping comes before the comparison: 7 becomes 1, which is already stored, so the
        // gesture opens and closes with nothing announced.
        const char* log;
    } cases[] = {{0.5f, 0.5f, "[]"}, {2, 1, "[1 ]"}, {7, 1, "[]"}, {-3, 0, "[0 ]"}};

    for (const auto& [set, stored, log] : cases) {
        param.Set(set);
        EXPECT_EQ(param.GetValue(), stored);
        EXPECT_EQ(param.TakeLog(), log) << set;
    }
    param.Set(NAN); // never equals what is stored
    param.Set(NAN);
    EXPECT_EQ(param.TakeLog(), "[nan ][nan ]");
    EXPECT_EQ(param.GetLabel(), "dB");
}

// Ranges and defaults are announced even when they are set to what they already are, hence two of
// each after two rounds. The value 0.8 may stay outside the new range, but the reset is a set like
// another and clamps the default 0.7 to 0.5.
TEST(Param, RangeAndDefaultAreAnnouncedAndLeaveTheValue) {
    FloatParamMemory param("", 0.8f, {0, 1});
    Tracker tracker;
    int ranges = 0;
    int defaults = 0;
    param.GetRangeSignal().Connect(tracker, [&](const auto&) { ++ranges; });
    param.GetDefaultSignal().Connect(tracker, [&](const auto&) { ++defaults; });
    for (int i = 0; i < 2; ++i) {
        param.SetRange({0, 0.5f});
        param.SetDefault(0.7f);
    }
    EXPECT_EQ(ranges, 2);
    EXPECT_EQ(defaults, 2);
    EXPECT_EQ(param.GetValue(), 0.8f);
    param.ResetToDefault();
    EXPECT_EQ(param.GetValue(), 0.5f);
}

// The results are those of a range with minimum 1 above maximum 0: 0 lies below the minimum and
// gives 1, while 3 lies above the maximum and gives 0. A value without a name shows its number.
TEST(Param, WithoutARangeGivesOneOfItsEnds) {
    EnumParam param(MakeParamMemoryStorage(5u));
    param.Set(0);
    EXPECT_EQ(param.GetValue(), 1u);
    param.Set(3);
    EXPECT_EQ(param.GetValue(), 0u);
    EXPECT_EQ(param.GetValueName(7), "7");
    BoolParam toggle(MakeParamMemoryStorage(false));
    toggle.Set(true);
    EXPECT_TRUE(toggle.GetValue());
}

TEST(Param, EveryReceiverGetsEveryValueInOrder) {
    FloatParamMemory param("", 0, {0, 10});
    Tracker tracker;
    std::string log;
    // Sets the parameter again from inside the announcement. The log is connected after this
    // receiver, so announcing the nested values at once would have put 3 ahead of 1.
    param.GetValueSignal().Connect(tracker, [&](const float& value) {
        if (value < 3)
            param.Set(value + 1);
    });
    LogValues(tracker, param, log);
    param.Set(1);
    EXPECT_EQ(log, "1 2 3 ");
}

TEST(Param, AReceiverMayThrowOrDestroyTheParameter) {
    auto param = std::make_unique<LoggedFloat>("", 0, value_range<float>{0, 10});
    Tracker tracker;
    std::string log;
    param->GetValueSignal().Connect(tracker, [&](const float& value) {
        if (value == 1)
            throw std::runtime_error("receiver");
        param.reset();
    });
    LogValues(tracker, *param, log);
    // The exception reaches the caller, but the gesture still ends. The parameter's own log was
    // connected first and has the 1, while the log connected after the throwing receiver misses
    // it.
    EXPECT_THROW(param->Set(1), std::runtime_error);
    EXPECT_FALSE(param->IsGrabbed());
    EXPECT_EQ(param->TakeLog(), "[1 ]");
    // The receiver destroys the parameter during this call, and the one connected after it still
    // gets its 2.
    param->Set(2);
    EXPECT_EQ(param, nullptr);
    EXPECT_EQ(log, "2 ");
}

TEST(Param, SettingAllocatesNothing) {
    FloatParamMemory param("", 0, {0, 10});
    BoolParamMemory toggle(false);
    Tracker tracker;
    float last = 0;
    for (int i = 0; i < 3; ++i)
        param.GetValueSignal().Connect(tracker, [&](const float& value) { last = value; });
    // Starts after the connections are made, so that just the sets and the reset are watched.
    TestSupport::RealtimeGuard guard;
    param.Set(4);
    toggle.Set(true);
    param.ResetToDefault();
    param.Set(5);
    EXPECT_EQ(guard.Violation(), nullptr);
    EXPECT_EQ(last, 5);
}

TEST(EnumParamMemory, TakesTheNamesOnlyWhenTheyFitTheRange) {
    const char* const texts[] = {"a", "b", "c"};
    const auto names = MakeStringList(texts);
    // Three names fit the three values 2 to 4, and a name is found by its distance from the
    // minimum, so 3 gives the second. Four values with three names, as below, leave the parameter
    // without names.
    EnumParamMemory fitting(0, {2, 4}, names);
    EXPECT_EQ(fitting.GetValueName(3), "b");
    EXPECT_TRUE(fitting.GetValueName(1).IsNull());
    EXPECT_TRUE(fitting.GetValueName(5).IsNull());
    EXPECT_TRUE(EnumParamMemory(0, {0, 3}, names).GetValueName(1).IsNull());
    EnumParamMemory derived(1, names);
    EXPECT_EQ(derived.GetRange(), (value_range<unsigned>{0, 2}));
    EXPECT_EQ(derived.GetDefault(), 1u);
    // No names give an empty range, with the minimum above the maximum.
    EXPECT_EQ(EnumParamMemory(0, std::vector<String>()).GetRange(), (value_range<unsigned>{1, 0}));
}

// Text is compared up to its first zero character, so "b" followed by a zero and "x" is no change.
// Null and empty text count as equal too, so the null stays when "" is set after it.
TEST(StringParam, ChangesWhenTheCharactersDo) {
    StringParam param(MakeParamMemoryStorage(String("a")));
    Tracker tracker;
    std::string log;
    param.GetValueSignal().Connect(tracker, [&](const String& text) { log += text.GetBytes() + ','; });
    for (const String& text :
         {String("a"), String("b"), String(std::string("b\0x", 3)), String(), String("")})
        param.Set(text);
    EXPECT_EQ(log, "b,,");
    EXPECT_TRUE(param.GetValue().IsNull());
    param.SetDefault("c");
    param.ResetToDefault();
    EXPECT_EQ(param.GetValue(), "c");
}

// Lists are equal when they hold the same elements in the same order, so swapping "a" and "b" is a
// change.
TEST(Param, HoldsLists) {
    Param<std::vector<String>> param(MakeParamMemoryStorage(std::vector<String>()));
    Tracker tracker;
    int changes = 0;
    param.GetValueSignal().Connect(tracker, [&](const auto&) { ++changes; });
    param.Set({});
    EXPECT_EQ(changes, 0);
    param.Set({"a", "b"});
    param.Set({"a", "b"});
    param.Set({"b", "a"});
    EXPECT_EQ(changes, 2);
}

TEST(GrabbedParamHandle, HoldsOneGestureOpen) {
    LoggedFloat param("", 0, value_range<float>{0, 10});
    auto handle = MakeSharedGrabbedParamHandle(param);
    const auto sharer = handle;
    param.Set(1);
    param.ResetToDefault();
    // The copy in sharer keeps the gesture open. Sets and resets inside it add no brackets of
    // their own.
    handle.reset();
    EXPECT_TRUE(param.IsGrabbed());
    EXPECT_EQ(param.TakeLog(), "[1 0 ");
    // A handle that is made anew rather than copied begins its own gesture, even while sharer
    // holds one.
    const auto second = MakeSharedGrabbedParamHandle(param);
    EXPECT_EQ(param.TakeLog(), "[");
}

TEST(GrabbedParamHandle, OutlivesItsParameter) {
    auto param = std::make_unique<LoggedFloat>("", 0, value_range<float>{0, 10});
    const auto handle = MakeSharedGrabbedParamHandle(*param);
    // The handle is destroyed after this and must not try to end the gesture on the dead
    // parameter.
    param.reset();
}

} // namespace

} // namespace Controller
