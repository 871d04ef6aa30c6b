/*
 * Checks the controllers through which an element's parameters are reached by name. Setting a
 * controller stores the value in the element and notifies the host, and changes made to the
 * element itself come back as announcements. The element creates its controller set on request,
 * which must not happen again while the creation is running.
 */
#include "DSP/Element/Binding/ElementDispatcherControllerSet.h"

#include "support/GainElement.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

using TestSupport::GainElement;

namespace {

constexpr auto ui = DSP::ElementThreadID::UI;

// The order of the members matters: the element takes the host's address, and the reference is
// taken from the element.
struct ElementControllers : testing::Test {
    TestSupport::RecordingElementHost host;
    GainElement element{&host};
    Controller::ControllerSet& controllers = *element.GetControllerSet();
};

TEST_F(ElementControllers, StandForTheElementsParameters) {
    auto* const level = controllers.GetFloatParam("Level");
    auto* const mode = controllers.GetEnumParam("Mode");
    ASSERT_TRUE(level && mode);
    // Asking again gives the same controller, so pointers to it can be compared and kept. Another
    // kind or an unknown name gives null.
    EXPECT_EQ(controllers.GetFloatParam("Level"), level);
    EXPECT_EQ(controllers.GetBoolParam("Level"), nullptr);
    EXPECT_EQ(controllers.GetFloatParam("None"), nullptr);
    EXPECT_EQ(level->GetLabel(), "x");
    EXPECT_EQ(mode->GetValueName(1), "Rich");
    EXPECT_TRUE(mode->GetValueName(3).IsNull());
    EXPECT_EQ(mode->GetRange(), (value_range<unsigned>{0, 2}));
    const auto tag = std::any_cast<Controller::ElementParamTag>(level->GetSourceTag());
    EXPECT_EQ(tag.first, &element);
    EXPECT_EQ(tag.second, "Level");

    // The element's default can't be replaced from here: after this call the reset still gives 1.
    // Setting 0 first makes that visible.
    level->SetDefault(0.1f);
    level->Set(0);
    level->ResetToDefault();
    EXPECT_EQ(level->GetValue(), 1);
}

TEST_F(ElementControllers, FollowChangesFromEverywhere) {
    auto* const level = controllers.GetFloatParam("Level");
    std::vector<float> heard;
    const Tracker tracker;
    level->GetValueSignal().Connect(tracker, [&](const float& value) { heard.push_back(value); });

    level->Set(5);
    EXPECT_EQ(element.GetParam<float>(ui, GainElement::Level), 2);
    EXPECT_EQ(host.notifications, (std::vector<std::string>{"begin Level", "changed Level", "end Level"}));
    // The 5 was clamped to 2, so this set changes nothing and adds no entry to heard.
    level->Set(2);
    element.SetParam(ui, GainElement::Level, 1.5f);
    element.SetParam(DSP::ElementThreadID::Audio, GainElement::Level, 0.5f);
    // Brings the change made on the audio thread over to the controllers, so 0.5 is the last value
    // heard.
    element.SyncParamsFromDSP();
    EXPECT_EQ(heard, (std::vector<float>{2, 1.5f, 0.5f}));
}

TEST_F(ElementControllers, MustNotBeAskedForWhileTheyAreMade) {
    class Recursive : public GainElement {
    public:
        using GainElement::GainElement;

    protected:
        std::unique_ptr<Controller::ControllerSet> CreateControllerSet() override {
            // Asks for the set in the middle of its own creation, which has to end in an exception
            // rather than in endless recursion.
            GetControllerSet();
            return GainElement::CreateControllerSet();
        }
    } recursive(&host);

    EXPECT_THROW(recursive.GetControllerSet(), std::logic_error);
    // The second attempt has to fail in the same way, so the first must leave neither a half-made
    // set nor a lasting lock behind.
    EXPECT_THROW(recursive.GetControllerSet(), std::logic_error);
}

} // namespace
