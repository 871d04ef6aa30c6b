/*
 * Checks a parameter that stands in front of one source and, while the link is on, passes sets,
 * resets and gestures on to the other source as well; the sources' logs show what arrived, with
 * brackets around each gesture.
 */
#include "Controller/AbsoluteLinkController.h"

#include "Controller/LoggedParam.h"

#include <gtest/gtest.h>

namespace Controller {

namespace {

class AbsoluteLinkControllerTest : public testing::Test {
protected:
    LoggedFloat a{"Hz", 1.f, value_range<float>{0, 10}};
    LoggedFloat b{"", 2.f, value_range<float>{0, 5}};
    BoolParamMemory link{false};
    AbsoluteLinkController controller{{&a, &b}, &link};
    FloatParam* linkedA = controller.GetLinkedParam(0);
    Tracker tracker;
    std::string log;
};

TEST_F(AbsoluteLinkControllerTest, SetsOneSourceOrAll) {
    LogValues(tracker, *linkedA, log);
    linkedA->Set(3);
    EXPECT_EQ(a.TakeLog(), "[3 ]");
    EXPECT_EQ(b.TakeLog(), "");
    link.Set(true);
    EXPECT_EQ(b.GetValue(), 2); // linking moves nothing
    // Each source stops at the end of its own range, 10 and 5.
    linkedA->Set(20);
    EXPECT_EQ(a.TakeLog(), "[10 ]");
    EXPECT_EQ(b.TakeLog(), "[5 ]");
    b.Set(2); // not through the link
    EXPECT_EQ(a.GetValue(), 10);
    // Only changes of the first source are announced; b.Set went unheard.
    EXPECT_EQ(log, "3 10 ");
    linkedA->ResetToDefault();
    EXPECT_EQ(b.GetValue(), 1);
    EXPECT_EQ(controller.GetLinkedParam(2), nullptr);
}

TEST_F(AbsoluteLinkControllerTest, PassesGesturesOn) {
    link.Set(true);
    const auto other = MakeSharedGrabbedParamHandle(b);
    {
        const auto drag = MakeSharedGrabbedParamHandle(*linkedA);
        link.Set(false); // what is held is released all the same
        linkedA->Set(4);
    }
    EXPECT_EQ(a.TakeLog(), "[4 ]");
    // Two gestures begin, one from each handle, but only the drag has ended; the value 4 came
    // after unlinking.
    EXPECT_EQ(b.TakeLog(), "[[]");
}

TEST_F(AbsoluteLinkControllerTest, AnswersForTheSource) {
    a.SetRange({0, 2});
    a.SetDefault(1.5f);
    EXPECT_EQ(linkedA->GetRange(), (value_range<float>{0, 2}));
    EXPECT_EQ(linkedA->GetDefault(), 1.5f);
    EXPECT_EQ(linkedA->GetLabel(), "Hz");
    // The third argument makes linking copy the first source's value, 1, to the others.
    AbsoluteLinkController syncing({&a, &b}, &link, true);
    link.Set(true);
    EXPECT_EQ(b.GetValue(), 1);
}

} // namespace

} // namespace Controller
