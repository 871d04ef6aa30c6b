/*
 * Sets up a macro that drives a size parameter and carries a time along with it: the free time
 * while sync is off, the note while it is on. Setting the macro changes the size and scales the
 * partner by the same factor, and the tests read the result from the driven parameters and their
 * logs.
 */
#include "Controller/MacroFloatParam.h"

#include "Controller/LoggedParam.h"

#include <gtest/gtest.h>

namespace Controller {

namespace {

class MacroFloatParamTest : public testing::Test {
protected:
    LoggedFloat time{"", 2.f, value_range<float>{0, 9}};
    LoggedFloat size{"", 10.f, value_range<float>{0, 1000}};
    LoggedBool sync{false};
    LoggedEnum note{7u, value_range<unsigned>{0, 29}};
    // Takes the addresses of the four parameters above, so it has to be declared after them and is
    // destroyed before them.
    MacroFloatParam macro{"s", &time, &size, &sync, &note};
    Tracker tracker;
};

TEST_F(MacroFloatParamTest, CarriesTheFreeTimeInProportion) {
    std::string log;
    LogValues(tracker, macro, log);
    macro.Set(20);
    EXPECT_EQ(size.TakeLog(), "[20 ]");
    // The size doubles from 10 to 20, so the time doubles from 2 to 4.
    EXPECT_EQ(time.TakeLog(), "[4 ]");
    EXPECT_EQ(note.TakeLog(), "");
    EXPECT_EQ(log, "20 20 ");
    const auto drag = MakeSharedGrabbedParamHandle(macro);
    macro.Set(500); // the time stops at its maximum, the proportion stays
    EXPECT_EQ(time.GetValue(), 9);
    // The proportion is 4 to 20, so 30 gives 6. Scaling from the clamped time instead, 9 at 500,
    // would give 0.54.
    macro.Set(30);
    EXPECT_FLOAT_EQ(time.GetValue(), 6);
}

TEST_F(MacroFloatParamTest, CarriesTheNearestNoteWhileSynchronised) {
    sync.Set(true);

    const struct {
        unsigned note;
        float size;
        // Higher notes aren't simply longer: from 7, a factor of 1.3 gives 9 but 1.5 gives 8, and
        // 2 gives 10. The result stops at the ends of the range, 0 and 29.
        unsigned carried;
    } cases[] = {{7, 20, 10}, {7, 15, 8}, {7, 13, 9}, {29, 30, 29}, {0, 1, 0}, {1, 15, 2}, {28, 15, 29}};

    for (const auto& [start, newSize, carried] : cases) {
        size.Set(10);
        note.Set(start);
        macro.Set(newSize);
        EXPECT_EQ(note.GetValue(), carried) << start << ' ' << newSize;
    }
    EXPECT_EQ(time.GetValue(), 2);

    // Small steps add up, until somebody else sets the size or the note.
    size.Set(10);
    note.Set(7);
    for (const float newSize : {11.f, 12.f})
        macro.Set(newSize);
    // Measured from 10, the factor is 1.2, which is nearer to note 9 than to 7. Rounding after
    // each step would have stayed at 7, as 1.1 alone does.
    EXPECT_EQ(note.GetValue(), 9u);
    note.Set(7);
    // Setting the note started a new reference at size 12, and 13/12 is too little to leave note
    // 7.
    macro.Set(13);
    EXPECT_EQ(note.GetValue(), 7u);
}

// A size of zero gives no factor to scale by, so the partner keeps its value and the size is still
// set. The next change, from 10 to 20, has a factor again and moves the note.
TEST_F(MacroFloatParamTest, LeavesTheTimeAloneWhenItStartsAtZero) {
    size.Set(0);
    macro.Set(10);
    EXPECT_EQ(time.GetValue(), 2);
    EXPECT_EQ(size.GetValue(), 10);
    sync.Set(true);
    size.Set(0);
    macro.Set(10);
    EXPECT_EQ(note.GetValue(), 7u);
    macro.Set(20);
    EXPECT_EQ(note.GetValue(), 10u);
}

TEST_F(MacroFloatParamTest, PresentsTheDrivenValue) {
    EXPECT_EQ(macro.GetValue(), 10);
    EXPECT_EQ(macro.GetDefault(), 10);
    EXPECT_EQ(macro.GetRange(), size.GetRange());
    EXPECT_EQ(macro.GetLabel(), "s");
    std::string log;
    LogValues(tracker, macro, log);
    note.Set(3); // doesn't matter while free
    EXPECT_EQ(log, "");
    sync.Set(true);
    time.Set(1); // nor this while synchronised
    EXPECT_EQ(log, "10 ");
    note.Set(4);
    EXPECT_EQ(log, "10 10 ");
    EXPECT_EQ(macro.GetLabel(), ""); // notes have no unit
    // Without sync and note the macro carries the free time, which was set to 1 above and doubles
    // to 2.
    MacroFloatParam plain("ms", &time, &size);
    plain.Set(20);
    EXPECT_EQ(time.GetValue(), 2);
}

} // namespace

} // namespace Controller
