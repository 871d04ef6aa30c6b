/*
 * Checks a set that builds its elements from a description of slots when it is initialized, and
 * later replaces them as their load conditions change. The UI side makes the new element and sees
 * it at once, while the audio side keeps the old one until RunAudioChannel takes over the new one.
 * The old element then travels back and is released by OnIdle on the UI side. Parameters,
 * published objects and the preset interface are reached through the set, and have to follow
 * whichever element a slot holds.
 */
#include "DSP/Set/LazyLoadingDSPSet.h"

#include "Controller/FloatParam.h"
#include "DSP/Set/Preset/PresetDSPInterfaceBase.h"
#include "DSP/Set/Preset/PresetFilter.h"
#include "support/GainElement.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

using DSP::LazyLoadingDSPSet;
using TestSupport::GainElement;

namespace {

constexpr auto audio = DSP::ElementThreadID::Audio;
constexpr auto ui = DSP::ElementThreadID::UI;
constexpr auto stereo = DSP::ChannelConfig::Stereo;

// Offers an object by name, and counts its instances.
class Counted : public GainElement, public Controller::KVCObject {
public:
    // Registers the element itself under the key "Meter", which the set publishes behind the
    // element's name, as in "Plain.Meter".
    Counted(DSP::ElementHost* host, DSP::ChannelConfig config, String name, float sampleRate)
        : GainElement(host, config, std::move(name), sampleRate) {
        ++alive;
        nameMap["Meter"] = this;
    }

    ~Counted() override { --alive; }

    static inline int alive = 0;
};

// Says that it can take a new sample rate and channel configuration, so Initialize keeps the
// instance where it would rebuild a GainElement that doesn't.
class Adaptable : public GainElement {
public:
    using GainElement::GainElement;

    bool CanChangeAudioConfiguration() const override { return true; }
};

// Stands in for the "Meter" of the Conditional slot, so that whoever holds it isn't left with a
// pointer into an element that gets swapped out. The target is static because the set owns the
// proxy and the tests look at it from outside.
class Proxy : public DSP::ElementObjectProxy, public Controller::KVCObject {
public:
    KVCObject* GetObject() override { return this; }

    void AttachTo(KVCObject* object) override { target = object; }

    String GetName() const override { return "Meter"; }

    void Detach(float, DSP::ChannelConfig) override { target = nullptr; }

    static inline KVCObject* target = nullptr;
};

class EverythingButMode : public Preset::PresetFilter {
public:
    bool IsInPresets(const String&, const String& paramID) const override { return !(paramID == "Mode"); }
};

// The fixture's set is constructed but not initialized, so each test decides when elements come
// into being. Slot Plain is rebuilt by a new configuration, Adaptable is kept, and Conditional
// switches between two kinds of element.
struct LazyLoadingDSPSetTest : testing::Test {
    static std::shared_ptr<GainElement> As(const std::shared_ptr<DSP::Element>& element) {
        return std::dynamic_pointer_cast<GainElement>(element);
    }

    // The load condition captures the fixture and reads wantsPrimary at each call, so a test flips
    // the flag and then calls the set. The alternate of Conditional is a bare GainElement, which
    // neither counts itself nor offers a "Meter".
    LazyLoadingDSPSet::Description Describe() {
        using Set = LazyLoadingDSPSet;
        return {
            .elements =
                {{.name = "Plain",
                  .factory = Set::makeElementFactoryFunction<Counted>(String("Plain")),
                  .index = 3},
                 {.name = "Adaptable",
                  .factory = Set::makeElementFactoryFunction<Adaptable>(String("Adaptable"))},
                 {.name = "Conditional",
                  .factory = Set::makeElementFactoryFunction<Counted>(String("Conditional")),
                  .index = 4,
                  .loadCondition = [this](Set&) { return wantsPrimary; },
                  .alternateFactory = Set::makeElementFactoryFunction<GainElement>(String("Conditional")),
                  .proxyFactories = {[](float, DSP::ChannelConfig) { return std::make_unique<Proxy>(); }}}},
            .presetFilterFactory = [](Set&) { return std::make_unique<EverythingButMode>(); },
        };
    }

    // The set comes last because it takes the host's address and its conditions read wantsPrimary;
    // so it is also destroyed before them.
    TestSupport::RecordingElementHost host;
    bool wantsPrimary = true;
    LazyLoadingDSPSet set{&host, Describe()};
};

TEST_F(LazyLoadingDSPSetTest, LoadsNothingBeforeItIsInitialized) {
    set.OnIdle();
    set.SyncParamsFromDSP();
    EXPECT_TRUE(set.GetElements().empty());
    EXPECT_EQ(set.GetElement("Plain"), nullptr);
    EXPECT_EQ(set.GetFixedElement(3), nullptr);

    set.Initialize(48000, stereo);
    EXPECT_EQ(set.GetElements(), set.GetDSPElements());
    EXPECT_EQ(set.GetElements().size(), 3u);
    EXPECT_EQ(set.GetFixedElement(3), set.GetElement("Plain").get());
}

TEST_F(LazyLoadingDSPSetTest, RefusesAnIndexThatItHasNoPlaceFor) {
    auto description = Describe();
    description.elements[0].index = 40;
    // The place is checked by the constructor already, not when the element is loaded.
    EXPECT_THROW(LazyLoadingDSPSet(&host, std::move(description)), std::out_of_range);
}

TEST_F(LazyLoadingDSPSetTest, HoldsElementsBesideItsSlots) {
    std::string log;
    const Tracker tracker;
    set.GetInitializeStartedSignal().Connect(tracker, [&log] { log += "started "; });
    set.GetInitializeFinishedSignal().Connect(tracker, [&log] { log += "finished "; });
    // Added before Initialize, the guest has to be visible to both sides at once, and is then
    // adapted to 96000 along with the slots.
    set.AddElement(std::make_shared<Adaptable>(&host, "Guest"));
    set.AddElement(std::make_shared<Counted>(&host, stereo, "Stranger", 48000.0f));
    EXPECT_EQ(set.GetDSPElement("Guest"), set.GetElement("Guest").get());
    set.Initialize(96000, stereo);
    EXPECT_EQ(log, "started finished ");
    EXPECT_EQ(set.GetElement("Guest")->GetSampleRate(), 96000);
    EXPECT_EQ(set.GetElement("Stranger"), nullptr); // can't change its configuration
    EXPECT_EQ(set.GetDSPElement("Stranger"), nullptr);
}

TEST_F(LazyLoadingDSPSetTest, KeepsElementsThatAdaptAndRebuildsTheOthers) {
    set.Initialize(48000, stereo);
    const auto adaptable = set.GetElement("Adaptable");
    const auto plain = set.GetElement("Plain");
    As(adaptable)->SetParam(ui, GainElement::Level, 0.5f);
    As(plain)->SetParam(ui, GainElement::Level, 0.5f);
    set.Initialize(96000, stereo);
    EXPECT_EQ(set.GetElement("Adaptable"), adaptable);
    EXPECT_EQ(adaptable->GetSampleRate(), 96000);
    EXPECT_NE(set.GetElement("Plain"), plain);
    // A rebuilt element starts at its defaults: the 0.5 set on the old one is not carried over by
    // Initialize, unlike in a swap by OnIdle.
    EXPECT_EQ(As(set.GetElement("Plain"))->GetParam<float>(ui, GainElement::Level), 1);
}

TEST_F(LazyLoadingDSPSetTest, SwapsElementsWhileAudioRuns) {
    set.Initialize(48000, stereo);
    const auto old = As(set.GetElement("Conditional"));
    auto* const level = set.GetFloatParam("Conditional.Level");
    ASSERT_TRUE(level);
    std::vector<float> heard;
    const Tracker tracker;
    level->GetValueSignal().Connect(tracker, [&](const float& value) { heard.push_back(value); });
    EXPECT_EQ(Proxy::target, dynamic_cast<Controller::KVCObject*>(old.get()));

    host.processingActive = true;
    level->Set(0.5f);
    // A block without frames lets the audio side take in the Level of 0.5 that waits while
    // processing is active.
    old->Process(0, nullptr);
    old->SetParam(audio, GainElement::Mode, 2u); // automation that the UI side has not heard of
    // Leaves a change open, so that the depth of 1 must be passed on to the new element as well as
    // the values.
    old->BeginParamChanges();
    wantsPrimary = false;
    // Builds the alternate and copies the state to it, including the Mode of 2 that was set on the
    // audio side alone.
    set.OnIdle();
    const auto loaded = As(set.GetElement("Conditional"));
    EXPECT_NE(loaded, old);
    EXPECT_EQ(set.GetFixedElement(4), old.get()) << "until the next block";
    EXPECT_EQ(loaded->GetParam<float>(ui, GainElement::Level), 0.5f);
    EXPECT_EQ(loaded->GetParam<unsigned>(ui, GainElement::Mode), 2u);
    EXPECT_EQ(loaded->GetParamChangeDepth(), 1u);
    // The alternate offers no object, so after the detachment there is nothing to attach the proxy
    // to.
    EXPECT_EQ(Proxy::target, nullptr);

    // This is the handover: from here on the audio side uses the new element, and the set holds
    // the old one just to bring it back.
    set.RunAudioChannel();
    EXPECT_EQ(set.GetFixedElement(4), loaded.get());
    EXPECT_EQ(set.GetDSPElement("Conditional"), loaded.get());
    EXPECT_EQ(old.use_count(), 2) << "it comes back to the UI side to be destroyed";
    set.OnIdle();
    EXPECT_EQ(old.use_count(), 1);

    loaded->SetParam(ui, GainElement::Level, 0.25f);
    // Copying 0.5 to the new element must not be reported as another change, hence two values and
    // not three.
    EXPECT_EQ(heard, (std::vector<float>{0.5f, 0.25f})) << "the same parameter follows the new element";
}

TEST_F(LazyLoadingDSPSetTest, KeepsTheOldElementWhenNoNewOneCanBeMade) {
    auto description = Describe();
    bool fails = false;
    for (auto& slot : description.elements)
        slot.factory = [&fails, make = slot.factory](float rate, DSP::ChannelConfig config, auto& owner) {
            if (fails)
                throw std::bad_alloc();
            return make(rate, config, owner);
        };
    LazyLoadingDSPSet other(&host, std::move(description));
    other.Initialize(48000, stereo);
    auto* const level = other.GetFloatParam("Plain.Level");
    ASSERT_TRUE(level);
    fails = true;
    EXPECT_THROW(other.Initialize(96000, stereo), std::bad_alloc);
    // The failed Initialize must leave the parameter tied to the old element, and the later one
    // has to move the same parameter object to the new element.
    level->Set(0.5f);
    EXPECT_EQ(As(other.GetElement("Plain"))->GetParam<float>(ui, GainElement::Level), 0.5f);
    fails = false;
    other.Initialize(96000, stereo);
    level->Set(0.25f);
    EXPECT_EQ(As(other.GetElement("Plain"))->GetParam<float>(ui, GainElement::Level), 0.25f);
}

TEST_F(LazyLoadingDSPSetTest, KnowsParametersThatNobodyHasAskedForYet) {
    set.Initialize(48000, stereo);
    As(set.GetElement("Plain"))->SetParam(ui, GainElement::Level, 0.5f);
    auto* const params = set.GetNestedKeyValueCoding("Plain");
    ASSERT_TRUE(params);
    EXPECT_TRUE(params->GetKeys().contains("Level"));
    set.Initialize(96000, stereo); // rebuilds the element
    auto* const level = set.GetFloatParam("Plain.Level");
    ASSERT_TRUE(level);
    // The parameter is first asked for after the rebuild, so it must show the new element's
    // default of 1 and not the 0.5 of the destroyed one.
    EXPECT_EQ(level->GetValue(), 1);
    level->Set(0.25f);
    EXPECT_EQ(As(set.GetElement("Plain"))->GetParam<float>(ui, GainElement::Level), 0.25f);
}

TEST_F(LazyLoadingDSPSetTest, PublishesTheObjectsOfItsElements) {
    set.Initialize(48000, stereo);
    auto& objects = set.GetElementObjects();
    const auto get = [&](const char* key) {
        return Controller::GetKVCObject<Controller::KVCObject>(objects.ValueForKeyPath(key));
    };
    EXPECT_EQ(get("Plain.Meter"), dynamic_cast<Controller::KVCObject*>(set.GetElement("Plain").get()));
    // For Conditional the proxy is published in place of the element's own object; Adaptable
    // offers none and so has no key.
    EXPECT_TRUE(dynamic_cast<Proxy*>(get("Conditional.Meter")));
    EXPECT_EQ(get("Plain.Meter.Level"), nullptr) << "a path is one key";
    EXPECT_EQ(objects.GetKeys(), (std::set<String>{"Conditional.Meter", "Plain.Meter"}));
    EXPECT_EQ(set.GetKeys(), (std::set<String>{"Adaptable", "Conditional", "Plain"}));
}

TEST_F(LazyLoadingDSPSetTest, DestroysItsElements) {
    {
        LazyLoadingDSPSet other(&host, Describe());
        other.Initialize(48000, stereo);
        // Plain and Conditional are the two. The fixture's own set is never initialized here, so
        // it adds none to this static count.
        EXPECT_EQ(Counted::alive, 2);
        host.processingActive = true;
        wantsPrimary = false;
        // RunAudioChannel is not called, so the destructor finds the swap half done, with the old
        // element still in use on the audio side and the new one waiting.
        other.OnIdle(); // leaves a new element on its way
    }
    EXPECT_EQ(Counted::alive, 0);
}

TEST_F(LazyLoadingDSPSetTest, TellsPresetsOfChanges) {
    EXPECT_EQ(set.GetPresetInterface(), nullptr);
    set.Initialize(48000, stereo);
    auto* const presets = set.GetPresetInterface();
    ASSERT_TRUE(presets);
    int changes = 0;
    const Tracker tracker;
    {
        Signal<> changed;
        changed.Connect(tracker, [&] { ++changes; });
        presets->ConnectParameterChangesToSignal(changed);
        // The filter leaves out Mode, so this change must not reach the signal.
        As(set.GetElement("Plain"))->SetParam(ui, GainElement::Mode, 1u); // not in presets
        EXPECT_EQ(changes, 0);
        wantsPrimary = false;
        // The condition has flipped before this call, so whichever element the slot holds
        // afterwards has to report its Level.
        presets->OnAfterApply();
        As(set.GetElement("Conditional"))->SetParam(ui, GainElement::Level, 0.5f);
        EXPECT_EQ(changes, 1);
    }
    // The signal is gone by now while the preset interface lives on; a change must neither reach
    // it nor be counted.
    As(set.GetElement("Plain"))->SetParam(ui, GainElement::Level, 0.5f);
    EXPECT_EQ(changes, 1);
}

} // namespace
