/*
 * Checks how parameter values travel between the UI side and the audio side of an element, which
 * hold separate values. While the host is processing, a UI change waits in the host's queue until
 * Process runs it; Process(0, nullptr) does so without any audio. Changes on the audio side reach
 * the UI side with SyncParamsFromDSP. The recording host logs what it is told, which shows whether
 * a change was reported, how often and in which order. Small elements declared along the way add
 * bindings to inner elements, a setter that throws and a callback for the UI side.
 */
#include "DSP/Element/Params/ElementDispatcherParamEnum.h"
#include "DSP/Element/Params/ParamDescriptor.h"
#include "support/GainElement.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

using DSP::ElementThreadID;
using DSP::ParamOrigin;
using TestSupport::GainElement;

namespace {

constexpr auto audio = ElementThreadID::Audio;
constexpr auto ui = ElementThreadID::UI;

// Shares its name with DSP::ElementDispatcher, so the elements below qualify their base class. In
// their initializer lists the plain name means the base again, because a class inherits its base's
// own name.
struct ElementDispatcher : testing::Test {
    using Notes = std::vector<std::string>;

    TestSupport::RecordingElementHost host;
    // Declared after the host whose address it takes, so the host is built first and destroyed
    // last.
    GainElement element{&host};

    // Empties the log while returning it, so a comparison covers what came since the previous
    // call.
    Notes TakeNotes() { return std::exchange(host.notifications, {}); }
};

TEST_F(ElementDispatcher, SendsEveryDefaultThroughItsSetter) {
    // A single entry means that the default ran through the setter once during construction. The
    // host gets no note of it.
    EXPECT_EQ(element.appliedLevels, std::vector<float>{1});
    EXPECT_EQ(element.GetParam<float>(audio, GainElement::Level), 1);
    EXPECT_EQ(element.GetParam<float>(ui, GainElement::Level), 1);
    EXPECT_TRUE(element.NotifiesHost());
    EXPECT_EQ(TakeNotes(), Notes{});
}

TEST_F(ElementDispatcher, ReadsZeroAndWritesNothingWhereThereIsNoSuchParameter) {
    EXPECT_EQ(element.GetParam<float>(ui, 3), 0);
    EXPECT_FALSE(element.GetParam<bool>(audio, GainElement::Level));
    // Four writes that must miss: a wrong type by index, an unknown index, a wrong type by name
    // and a name that differs in case.
    element.SetParam(ui, GainElement::Level, true);
    element.SetParam(ui, 3, 1.0f);
    element.SetParamByName(ui, "Level", true);
    element.SetParamByName(ui, "level", 0.5f);
    EXPECT_EQ(element.GetParam<float>(ui, GainElement::Level), 1);
    EXPECT_EQ(std::get<float>(element.GetParamByName(ui, "None")), 0);
    EXPECT_EQ(element.FindDispatcherParam<bool>("Level"), nullptr);
    // An unknown name still yields an info that can be written to. The write must not last: the
    // next lookup gives 25, not 3.
    element.GetParamInfo("None").hostNumber = 3;
    EXPECT_EQ(element.GetParamInfo("None").hostNumber, 25u);
    EXPECT_EQ(element.GetParamInfo("Level").label, "x");
}

TEST_F(ElementDispatcher, CarriesUIChangesToTheAudioSide) {
    host.processingActive = true;
    element.SetParam(ui, GainElement::Level, 5.0f); // above the maximum of 2
    EXPECT_EQ(element.GetParam<float>(ui, GainElement::Level), 2);
    EXPECT_EQ(element.GetParam<float>(audio, GainElement::Level), 1);
    EXPECT_EQ(TakeNotes(), Notes{"changed Level"});
    // The audio side still holds 1 because the command hasn't run yet. A sync that copied this
    // value now would undo the change made on the UI side.
    element.SyncParamsFromDSP();
    EXPECT_EQ(element.GetParam<float>(ui, GainElement::Level), 2) << "the older value doesn't come back";

    // 3 is limited to 2, which the UI side already holds, so no second command joins the queue.
    element.SetParam(ui, GainElement::Level, 3.0f);
    EXPECT_EQ(host.pendingCommands.size(), 1u) << "still the maximum";
    element.Process(0, nullptr);
    EXPECT_EQ(element.GetParam<float>(audio, GainElement::Level), 2);
    // The setter gets the limited value, not the 5 that was passed in.
    EXPECT_EQ(element.appliedLevels, (std::vector<float>{1, 2}));
    EXPECT_TRUE(element.GetPendingCount(GainElement::Level).IsZero());
}

TEST_F(ElementDispatcher, FetchesChangesOfTheAudioSideWithASync) {
    element.SetParam(audio, GainElement::Mode, 2u);
    element.SetParam(audio, GainElement::Level, 0.5f);
    EXPECT_EQ(element.GetParam<float>(ui, GainElement::Level), 1);
    EXPECT_EQ(TakeNotes(), Notes{});
    element.SyncParamsFromDSP();
    EXPECT_EQ(element.GetParam<float>(ui, GainElement::Level), 0.5f);
    // Level comes first although Mode was set first, so the order of the notes isn't that of the
    // changes.
    EXPECT_EQ(TakeNotes(), (Notes{"changed Level", "changed Mode"}));
    element.SyncParamsFromDSP();
    EXPECT_EQ(TakeNotes(), Notes{});
}

TEST_F(ElementDispatcher, DoesNotReportTheHostsOwnChanges) {
    const auto* const level = element.FindDispatcherParam<float>("Level");
    // The origin travels with the value: the change on the audio side stays unreported even when
    // the sync brings it over to the UI side. The grab further down is reported.
    level->Set(ui, 0.5f, {ParamOrigin::Host, ui});
    level->Set(audio, 0.25f, {ParamOrigin::Host, audio});
    element.SyncParamsFromDSP();
    EXPECT_EQ(level->Get(ui), 0.25f);
    EXPECT_EQ(TakeNotes(), Notes{});
    level->BeginGrab();
    level->EndGrab();
    EXPECT_EQ(TakeNotes(), (Notes{"begin Level", "end Level"}));
}

TEST_F(ElementDispatcher, CountsNaNAsAChange) {
    const float nan = std::numeric_limits<float>::quiet_NaN();
    element.SetParam(ui, GainElement::Level, nan);
    // NaN is unequal to itself, so comparing it with the stored value finds a difference the
    // second time as well.
    element.SetParam(ui, GainElement::Level, nan);
    EXPECT_EQ(TakeNotes().size(), 2u);
}

TEST_F(ElementDispatcher, CollectsWhatIsNotAtItsDefault) {
    element.SetParam(ui, GainElement::Mode, 1u);
    element.SetParam(ui, GainElement::Active, false);
    std::map<String, float> floats;
    std::map<String, bool> bools;
    std::map<String, String> choices;
    element.CollectChangedParams(floats, bools, choices);
    // Level still has its default of 1 and is left out. Choices are collected by the name of their
    // value, so 1 becomes "Rich".
    EXPECT_TRUE(floats.empty());
    EXPECT_EQ(bools, (std::map<String, bool>{{"Active", false}}));
    EXPECT_EQ(choices, (std::map<String, String>{{"Mode", "Rich"}}));
}

TEST_F(ElementDispatcher, DescribesItsParameters) {
    const auto mode = std::get<DSP::EnumParamDescriptor>(
        DSP::MakeParamDescriptor("Style", element.FindParamByName("Mode")));
    EXPECT_EQ(mode.name, "Style");
    EXPECT_EQ(mode.valueNames.size(), 3u);
    EXPECT_EQ(mode.valueNames.at(2), "Vast");
    // An empty parameter gives a float descriptor whose minimum lies above its maximum, a range
    // that contains no value.
    const auto none = std::get<DSP::FloatParamDescriptor>(DSP::MakeParamDescriptor("", {}));
    EXPECT_EQ(none.hostNumber, 25u);
    EXPECT_GT(none.range.minimum, none.range.maximum);
}

// Drives an inner gain in every way there is.
class Outer : public DSP::ElementDispatcher {
public:
    enum Param : std::uint32_t { Mirrored, Shifted, Scaled, Switch, Choice, Own };

    // The members are constructed before this body runs, so their addresses can be bound here. Of
    // the four gains, inner and second become children, while scaled and derived are merely bound.
    explicit Outer(DSP::ElementHost* host)
        : ElementDispatcher(host, "Outer", DSP::ChannelConfig::Stereo, {}, 48000), inner(host), second(host) {
        AddChild(inner);
        AddChild(second);
        checked_value<float> initial(0.5f);
        // The range {1, 0} is empty, and Mirrored ends up with Level's own range, 0 to 2, and its
        // label. The initial value is passed on, so inner starts at 0.5 instead of 1.
        RegisterForwardedFloatParam(Mirrored, "Mirrored", &inner, "Level", {1, 0}, initial);
        // Moves -1 to 1 onto Level's range of 0 to 2, so -0.25 arrives as 0.75.
        RegisterParam(Shifted, "Shifted", {-1, 1}, 0, nullptr)
            .BindWithTranslation(&second, GainElement::Level, [](float value) { return value + 1; });
        RegisterParam(Scaled, "Scaled", {-50, 50}, 0, nullptr, [this](float value) {
            // A derived parameter: inherits where the change came from.
            SetParam(audio, Own, value);
        }).Bind(&scaled, GainElement::Level, 0, 1);
        RegisterForwardedParam(Switch, "Switch", &inner, "Active");
        RegisterForwardedParam(Choice, "Choice", &inner, "Mode");
        // Maps -50 to 50 linearly onto 0 to 1, so 25 arrives as 75 / 100 = 0.75.
        RegisterParam(Own, "Own", {-50, 50}, 0, nullptr).Bind(&derived, GainElement::Level, 0, 1);
        CommitParamRegistrations();
    }

    GainElement inner, second, scaled{GetElementHost()}, derived{GetElementHost()};
};

TEST_F(ElementDispatcher, DrivesBoundParameters) {
    Outer outer(&host);
    EXPECT_EQ(outer.inner.GetParam<float>(ui, GainElement::Level), 0.5f);
    EXPECT_EQ(outer.FindDispatcherParam<float>("Mirrored")->GetRange(), (value_range<float>{0, 2}));
    EXPECT_EQ(outer.GetParamInfo("Mirrored").label, "x");
    EXPECT_EQ(outer.FindDispatcherParam<unsigned>("Choice")->GetValueName(1), "Rich");

    host.processingActive = true;
    TakeNotes();
    outer.SetParam(ui, Outer::Mirrored, 1.5f);
    // The inner element reports before the outer one.
    EXPECT_EQ(TakeNotes(), (Notes{"changed Level", "changed Mirrored"}));
    EXPECT_EQ(outer.inner.GetParam<float>(ui, GainElement::Level), 1.5f);
    outer.Process(0, nullptr);
    // 1 is the default of inner, 0.5 the initial value from Outer and 1.5 the change.
    EXPECT_EQ(outer.inner.appliedLevels, (std::vector<float>{1, 0.5f, 1.5f})) << "reached it once";

    outer.SetParam(audio, Outer::Shifted, -0.25f);
    EXPECT_EQ(outer.second.GetParam<float>(audio, GainElement::Level), 0.75f);
    for (const auto& [value, expected] : {std::pair(-50.0f, 0.0f), {0.0f, 0.5f}, {50.0f, 1.0f}}) {
        outer.SetParam(audio, Outer::Scaled, value);
        EXPECT_EQ(outer.scaled.GetParam<float>(audio, GainElement::Level), expected);
    }
}

TEST_F(ElementDispatcher, LetsDerivedChangesInheritTheirSource) {
    Outer outer(&host);
    // The setter of Scaled writes 7 to Own without naming an origin, so Own has to take over Host
    // from the change that is being applied.
    outer.FindDispatcherParam<float>("Scaled")->Set(audio, 7, {ParamOrigin::Host, audio});
    TakeNotes();
    outer.SyncParamsFromDSP();
    EXPECT_EQ(outer.GetParam<float>(ui, Outer::Own), 7);
    EXPECT_EQ(TakeNotes(), Notes{}) << "both come from the host";
}

TEST_F(ElementDispatcher, DrivesWhatIsBoundToADerivedParameter) {
    Outer outer(&host);
    host.processingActive = true;
    outer.SetParam(ui, Outer::Scaled, 50.0f);
    // Runs the setter of Scaled, which writes 50 to Own on the audio side. Own's binding takes it
    // on to derived as (50 + 50) / 100 = 1.
    outer.Process(0, nullptr);
    EXPECT_EQ(outer.GetParam<float>(audio, Outer::Own), 50);
    EXPECT_EQ(outer.derived.GetParam<float>(audio, GainElement::Level), 1);
    // But a value that was set on the UI side since then wins.
    outer.SetParam(ui, Outer::Scaled, -50.0f);
    outer.SetParam(ui, Outer::Own, 25.0f);
    // derived is no child of outer and gets its own call, here ahead of outer's. Outer then runs
    // the setter of Scaled, which writes -50 to Own. The 25 that was set later must still be the
    // final value, which leaves derived at 0.75 and not at 0.
    outer.derived.Process(0, nullptr);
    outer.Process(0, nullptr);
    EXPECT_EQ(outer.GetParam<float>(audio, Outer::Own), 25);
    EXPECT_EQ(outer.derived.GetParam<float>(audio, GainElement::Level), 0.75f);
}

TEST_F(ElementDispatcher, FetchesAValueWhoseSetterHasFailed) {
    struct Failing : DSP::ElementDispatcher {
        explicit Failing(DSP::ElementHost* host)
            : ElementDispatcher(host, "Failing", DSP::ChannelConfig::Mono, {}, 48000) {
            RegisterParam(0, "Level", {0, 1}, 0, nullptr, [this](float) {
                if (fails)
                    throw std::runtime_error("No");
            });
            RegisterParam(1, "Other", {0, 1}, 0, nullptr);
            CommitParamRegistrations();
        }

        // Initialized before the constructor body, so the setter can already read it when the
        // default is sent through.
        bool fails = false;
    };

    Failing failing(&host);
    host.processingActive = true;
    for (const std::uint32_t param : {0, 1})
        failing.SetParam(ui, param, 0.5f);
    failing.fails = true;
    // The exception leaves Process at the first command. The one for index 1 must survive this and
    // run with the next call.
    EXPECT_THROW(failing.Process(0, nullptr), std::runtime_error);
    failing.fails = false;
    // The failed command must not count as pending any longer, or the sync would keep the 0.5 of
    // the UI side.
    failing.SetParam(audio, 0, 0.75f);
    failing.SyncParamsFromDSP();
    EXPECT_EQ(failing.GetParam<float>(ui, 0), 0.75f);
    failing.Process(0, nullptr);
    EXPECT_EQ(failing.GetParam<float>(audio, 1), 0.5f);
}

// Hands its level to the audio side itself.
class SelfDriven : public DSP::ElementDispatcher {
public:
    explicit SelfDriven(DSP::ElementHost* host)
        : ElementDispatcher(host, "SelfDriven", DSP::ChannelConfig::Mono, {}, 48000) {
        // The last argument is called for changes on the UI side. With it in place no command is
        // queued, so the audio side stays at 0 until the element itself passes the value on.
        RegisterParam(0, "Level", {0, 1}, 0, &level, {}, [this](float value) { uiLevels.push_back(value); });
        RegisterParam(2, "Late", {0, 1}, 0, nullptr); // index 1 is missing
        RegisterParam(3, "Level", true, nullptr);     // the ID is taken
        CommitParamRegistrations();
    }

    float level = 0;
    std::vector<float> uiLevels;
};

TEST_F(ElementDispatcher, LeavesTheWayToTheAudioSideToAnElementThatWantsSo) {
    SelfDriven driven(&host);
    host.processingActive = true;
    driven.SetParam(ui, 0, 0.5f);
    EXPECT_EQ(driven.uiLevels, std::vector<float>{0.5f});
    EXPECT_TRUE(host.pendingCommands.empty());
    EXPECT_EQ(driven.level, 0);

    // Reports to the host without running the callback, and does so again for an unchanged value.
    driven.SetUIValueAndNotify(0, 0.75f);
    driven.SetUIValueAndNotify(0, 0.75f);
    EXPECT_EQ(TakeNotes(), (Notes{"changed Level", "changed Level"}));
    EXPECT_EQ(driven.uiLevels.size(), 1u);

    // Late moves from 2 down to 1, which closes the gap, and the switch that reused "Level" is
    // dropped. That leaves two parameters.
    EXPECT_EQ(driven.GetParamCount(), 2u);
    EXPECT_EQ(driven.GetParamIndexForID("Level"), 0u);
    EXPECT_EQ(driven.GetParamIndexForID("Late"), 1u);
}

} // namespace
