/*
 * Checks a boolean view of an enum parameter that is true while the enum holds one given value,
 * writes that value for true, and passes its gestures on to the enum.
 */
#include "Controller/EnumToBool.h"

#include "Controller/LoggedParam.h"

#include <gtest/gtest.h>

namespace Controller {

namespace {

class EnumToBoolTest : public testing::Test {
protected:
    LoggedEnum choice{2u, value_range<unsigned>{0, 3}};
    Tracker tracker;
    std::string log;
};

TEST_F(EnumToBoolTest, StandsForOneValue) {
    EnumToBool param(&choice, 1);
    LogValues(tracker, param, log);
    EXPECT_FALSE(param.GetValue());
    param.Set(true);
    EXPECT_EQ(choice.TakeLog(), "[1 ]");
    param.Set(false); // there is no value for false
    EXPECT_TRUE(param.GetValue());
    // The gesture is still made, but no value is set within it.
    EXPECT_EQ(choice.TakeLog(), "[]");
    choice.Set(3);
    choice.Set(0);
    // The step from 3 to 0 is announced too, though the result stays false.
    EXPECT_EQ(log, "1 0 0 ");
}

TEST_F(EnumToBoolTest, TakesAValueForFalseAndTheDefault) {
    EnumToBool param(&choice, 2, 0);
    EXPECT_TRUE(param.GetDefault());
    param.Set(false);
    EXPECT_EQ(choice.GetValue(), 0u);
    param.ResetToDefault();
    EXPECT_EQ(choice.GetValue(), 2u);
    EnumToBool beyond(&choice, 9);
    beyond.Set(true);
    // The enum limits 9 to its maximum of 3, which isn't the value asked for, so the view remains
    // false.
    EXPECT_EQ(choice.GetValue(), 3u);
    EXPECT_FALSE(beyond.GetValue());
}

TEST_F(EnumToBoolTest, EndsItsGestureWhenItDies) {
    struct Grabbed : EnumToBool {
        using EnumToBool::BeginGrab;
        using EnumToBool::EnumToBool;
    };

    {
        Grabbed param(&choice, 1);
        param.BeginGrab();
        EXPECT_TRUE(choice.IsGrabbed());
    }
    // The destructor supplied the closing bracket.
    EXPECT_EQ(choice.TakeLog(), "[]");
}

} // namespace

} // namespace Controller
