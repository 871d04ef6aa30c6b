// Saved, restored, upgraded and compared: an element's state in each of its stored forms.
#include "DSP/Element/State/ElementState.h"

#include "DSP/Element/ElementDispatcher.h"
#include "DSP/Element/State/ElementParamData.h"
#include "DSP/Element/State/ElementSettings.h"
#include "DSP/Element/State/ElementSnapshot.h"
#include "Platform/Base/Preferences.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/TypedJSON.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <thread>

using DSP::ParamPersistence;

namespace {

constexpr auto audio = DSP::ElementThreadID::Audio;
constexpr auto ui = DSP::ElementThreadID::UI;

// Three parameters in the state, one in the settings, one kept nowhere, and two bytes of its own.
class Saved : public DSP::ElementDispatcher {
public:
    enum Param : std::uint32_t { Gain, Switch, Kind, Window, Scratch };

    // The name goes into the record as "Element Name", and a record with another name is passed
    // over. A different one therefore gives an element that takes snapshots of this one but not
    // its records.
    explicit Saved(DSP::ElementHost* host, String name = "Saved")
        : ElementDispatcher(host, std::move(name), DSP::ChannelConfig::Mono, {}, 48000) {
        RegisterParam(Gain, "Gain", {-60, 12}, 0, nullptr);
        RegisterParam(Switch, "Switch", true, nullptr);
        RegisterParam(Kind, "Kind", {0, 2}, 1, {"A", "B", "C"}, nullptr);
        // The slash and the backslash are there for the settings, where the key of this parameter
        // ends in Mode-Left-Right.
        RegisterParam(Window, "Mode/Left\\Right", {0, 9}, 4, std::vector<String>(), nullptr)
            .GetInfo()
            .persistence = ParamPersistence::Settings;
        RegisterParam(Scratch, "Scratch", {0, 1}, 0, nullptr).GetInfo().persistence = ParamPersistence::None;
        CommitParamRegistrations();
    }

    std::uint32_t GetParamVersion() const override { return version; }

    // Runs for a record whose version is below GetParamVersion(). An old gain of -12 becomes a
    // gain of -6; without an old one, value_or(0) makes it 0.
    void UpgradeParamData(DSP::ElementParamData& data) override {
        data.SetFloat("Gain", data.GetFloat("Old gain").value_or(0) / 2);
        data.Remove("Old gain");
    }

    std::uint32_t GetExtraStateSize() const override { return static_cast<std::uint32_t>(extra.size()); }

    // Copies without a check, so out must hold at least GetExtraStateSize() bytes.
    void WriteExtraState(std::span<std::uint8_t> out) const override {
        std::copy(extra.begin(), extra.end(), out.begin());
    }

    // An empty span leaves extra empty, and that is what the upgrade test expects from a record
    // without extra bytes.
    void ApplyExtraState(std::span<const std::uint8_t> in) override { extra.assign(in.begin(), in.end()); }

    std::uint32_t version = 3;
    std::vector<std::uint8_t> extra{1, 255};
};

struct ElementState : testing::Test {
    // Declared before the element, which gets its address, so that it is built first and destroyed
    // last.
    TestSupport::RecordingElementHost host;
    Saved element{&host};

    // Moves each parameter away from its default, so that a value that wasn't saved or restored
    // shows up in a comparison.
    void ChangeAll() {
        element.SetParam(ui, Saved::Gain, -6.0f);
        element.SetParam(ui, Saved::Switch, false);
        element.SetParam(ui, Saved::Kind, 2u);
        element.SetParam(ui, Saved::Window, 7u);
        element.SetParam(ui, Saved::Scratch, 0.5f);
    }

    // What is in the element now, as text.
    static std::string Store(const DSP::Element& source) {
        return Util::TypedDictionaryToJSON(CaptureElementState(source));
    }

    // The text must parse, because the result is dereferenced unchecked.
    static DSP::ElementParamData Read(const std::string& text) {
        return DSP::ElementParamData(*Util::TypedDictionaryFromJSON(text));
    }
};

TEST_F(ElementState, ComesBackFromItsStoredForm) {
    const std::string defaults = Store(element);
    ChangeAll();
    const std::string stored = Store(element);
    // Window and Scratch have changed too but are absent here, since neither persists in the
    // state. Af8= is Base64 for the bytes 1 and 255.
    EXPECT_EQ(stored, R"({
   "Element Name" : {
      "Type" : "String",
      "Value" : "Saved"
   },
   "Extra Bytes" : {
      "Type" : "Base64",
      "Value" : "Af8="
   },
   "Gain" : {
      "Type" : "Float",
      "Value" : -6
   },
   "Kind" : {
      "Type" : "UInt",
      "Value" : 2
   },
   "Param Version" : {
      "Type" : "UInt",
      "Value" : 3
   },
   "Switch" : {
      "Type" : "Bool",
      "Value" : false
   }
}
)");

    Saved other(&host);
    // Emptied so that the two bytes can only come from the record.
    other.extra.clear();
    auto record = Read(stored);
    ApplyElementState(other, record);
    EXPECT_EQ(Store(other), stored);
    EXPECT_EQ(other.GetParam<unsigned>(ui, Saved::Window), 4u) << "kept elsewhere";
    EXPECT_EQ(other.GetParamChangeDepth(), 0u);

    auto initial = Read(defaults);
    ApplyElementState(element, initial);
    EXPECT_EQ(Store(element), defaults);
}

TEST_F(ElementState, UpgradesWhatAnOlderVersionHasSaved) {
    Util::TypedDictionary old;
    old["Element Name"] = "Saved";
    old["Param Version"] = 2u;
    old["Old gain"] = -12.0f;
    old["Switch"] = 0u; // was a number then
    DSP::ElementParamData record(old);
    ApplyElementState(element, record);
    EXPECT_EQ(element.GetParam<float>(ui, Saved::Gain), -6);
    // An unsigned 0 isn't taken for a Bool, so the switch stays true instead of turning false.
    EXPECT_TRUE(element.GetParam<bool>(ui, Saved::Switch));
    EXPECT_TRUE(element.extra.empty()) << "there were none in the record";
}

TEST_F(ElementState, PassesOverRecordsOfOthers) {
    const std::string before = Store(element);
    for (const auto& [key, value] : {std::pair<const char*, Util::TypedValue>("Element Name", "Other"),
                                     {"Param Version", 3}, // a signed number isn't a version
                                     {"Element Name", String()}}) {
        auto state = CaptureElementState(element);
        // A gain of 5 marks the record: had it been applied, the text would differ from before. In
        // the comparison 5 lies within the tolerance of 100, so the result must be false because
        // of the name or the version.
        state["Gain"] = 5.0f;
        state[key] = value;
        DSP::ElementParamData record(state);
        ApplyElementState(element, record);
        EXPECT_EQ(Store(element), before);
        EXPECT_FALSE(CompareElementState(element, record, 100));
    }
}

// A host may restore the instances of a project in several threads.
TEST_F(ElementState, ComesBackInSeveralThreadsAtOnce) {
    // Each thread has a host, an element and a record of its own, so anything shared lies behind
    // the functions they call. There are no expectations; the test passes if both threads get
    // through.
    const auto restore = [] {
        TestSupport::RecordingElementHost ownHost;
        Saved instance(&ownHost);
        auto state = CaptureElementState(instance);
        state["Of a newer version"] = 1.0f;
        DSP::ElementParamData record(state);
        for (int i = 0; i < 500; ++i)
            ApplyElementState(instance, record);
    };
    std::thread other(restore);
    restore();
    other.join();
}

TEST_F(ElementState, ComparesWithinATolerance) {
    // The element holds its defaults. With a tolerance of 0.5 a gain of 0.5 against 0 still counts
    // as equal and 0.51 doesn't. A value of the wrong type, NaN, or bytes of other content or
    // length make the states differ, while keys outside the state are ignored.
    const struct {
        const char* key;
        Util::TypedValue value;
        bool isEqual;
    } cases[] = {
        {"Gain", 0.5f, true},
        {"Gain", 0.51f, false},
        {"Gain", std::numeric_limits<float>::quiet_NaN(), false},
        {"Gain", true, false},
        {"Kind", 2u, false},
        {"Switch", false, false},
        {"Mode/Left\\Right", 8u, true}, // not part of the state
        {"Unknown", 1.0f, true},
        {"Extra Bytes", Util::TypedValue::Bytes{1, 254}, false},
        {"Extra Bytes", Util::TypedValue::Bytes{1}, false},
    };

    for (const auto& [key, value, isEqual] : cases) {
        auto state = CaptureElementState(element);
        state[key] = value;
        EXPECT_EQ(CompareElementState(element, DSP::ElementParamData(state), 0.5f), isEqual) << key;
    }
}

TEST_F(ElementState, KnowsOfAutomationThatTheUISideHasNotHeardOf) {
    const auto snapshot = CaptureElementSnapshot(element);
    DSP::ElementParamData record(CaptureElementState(element));
    // Sets the gain from the audio side. The UI side may still hold 0 then, so a restore that
    // compared with its value and skipped equal ones would leave -6 in place.
    const auto automate = [this](float gain) { element.SetParam(audio, Saved::Gain, gain); };
    automate(-6);
    ApplyElementSnapshot(element, snapshot);
    EXPECT_EQ(element.GetParam<float>(audio, Saved::Gain), 0);
    automate(-6);
    ApplyElementState(element, record);
    EXPECT_EQ(element.GetParam<float>(audio, Saved::Gain), 0);

    automate(-9);
    // The capture has to see -9 although it was set on the audio side; otherwise applying it after
    // the first snapshot would leave 0.
    const auto automated = CaptureElementSnapshot(element);
    ApplyElementSnapshot(element, snapshot);
    ApplyElementSnapshot(element, automated);
    EXPECT_EQ(element.GetParam<float>(audio, Saved::Gain), -9);
}

TEST_F(ElementState, KeepsSomeParametersInTheSettings) {
    Util::ConfigFile settings("app", std::make_shared<Platform::Preferences>(":memory:"));
    ChangeAll();
    SaveElementSettings("Main", element, settings);
    EXPECT_EQ(settings.GetInt("Params.Main.Enum.Mode-Left-Right", 0), 7);
    // Window is the one value written. The changed gain isn't among the settings, so the other
    // element still has 0 at the end.
    EXPECT_EQ(settings.GetValueNames("").size(), 1u);

    Saved other(&host);
    LoadElementSettings("Main", other, settings);
    EXPECT_EQ(other.GetParam<unsigned>(ui, Saved::Window), 7u);
    LoadElementSettings("Another", other, settings);
    EXPECT_EQ(other.GetParam<unsigned>(ui, Saved::Window), 4u) << "the default, where nothing is stored";
    EXPECT_EQ(other.GetParam<float>(ui, Saved::Gain), 0);
}

TEST_F(ElementState, TakesSnapshots) {
    ChangeAll();
    const auto snapshot = CaptureElementSnapshot(element);
    // Unlike a record, a snapshot applies to an element of another name. It also carries Window,
    // which a record leaves to the settings, but not Scratch.
    Saved other(&host, "Other");
    other.extra.clear();
    ApplyElementSnapshot(other, snapshot);
    EXPECT_EQ(other.GetParam<float>(ui, Saved::Gain), -6);
    EXPECT_EQ(other.GetParam<unsigned>(ui, Saved::Window), 7u);
    EXPECT_EQ(other.GetParam<float>(ui, Saved::Scratch), 0) << "saved nowhere";
    EXPECT_EQ(other.extra, element.extra);
}

} // namespace
