#include "DSP/Set/LazyLoadingDSPSet.h"

#include "Controller/FloatParam.h"
#include "support/GainElement.h"
#include "support/RealtimeGuard.h"
#include "support/RecordingElementHost.h"

#include <gmock/gmock.h>

#include <atomic>
#include <thread>

namespace DSP {
namespace {

using TestSupport::GainElement;

// Counts its instances and objects to being destroyed by the audio thread.
class CountedElement : public GainElement {
public:
    CountedElement(ElementHost* host, ChannelConfig config, String name, float sampleRate)
        : GainElement(host, config, std::move(name), sampleRate) {
        ++alive;
    }

    ~CountedElement() override {
        --alive;
        EXPECT_EQ(std::this_thread::get_id(), creator);
    }

    static inline std::atomic<int> alive = 0;

private:
    const std::thread::id creator = std::this_thread::get_id();
};

class LazyLoadingDSPSetTest : public testing::Test {
protected:
    LazyLoadingDSPSet::Description Describe() {
        LazyLoadingDSPSet::Description description;
        const auto make = [](const char* name) {
            return LazyLoadingDSPSet::makeElementFactoryFunction<CountedElement>(String(name));
        };
        description.elements = {{.name = "Tail", .factory = make("Tail"), .index = 3},
                                {.name = "Body",
                                 .factory = make("Body"),
                                 .index = 0,
                                 .loadCondition = [this](LazyLoadingDSPSet&) { return wantsPrimary.load(); },
                                 .alternateFactory = make("Body")}};
        return description;
    }

    TestSupport::RecordingElementHost host;
    std::atomic<bool> wantsPrimary = true;
    std::unique_ptr<LazyLoadingDSPSet> set = std::make_unique<LazyLoadingDSPSet>(&host, Describe());
};

TEST_F(LazyLoadingDSPSetTest, LoadsItsElementsOnceTheConfigurationIsKnown) {
    set->OnIdle();
    EXPECT_EQ(set->GetElement("Tail"), nullptr);
    set->Initialize(48000, ChannelConfig::Stereo);
    ASSERT_NE(set->GetElement("Tail"), nullptr);
    EXPECT_EQ(set->GetDSPElement("Tail"), set->GetElement("Tail").get());
    EXPECT_EQ(set->GetFixedElement(3), set->GetDSPElement("Tail"));
    EXPECT_EQ(set->GetFixedElement(1), nullptr);

    // An element that can't change its configuration is made anew, and the path to its parameter stays.
    auto* level = set->GetFloatParam("Tail.Level");
    level->Set(0.25f);
    set->Initialize(96000, ChannelConfig::Stereo);
    EXPECT_EQ(set->GetElement("Tail")->GetSampleRate(), 96000);
    EXPECT_EQ(set->GetFloatParam("Tail.Level"), level);
    level->Set(0.5f);
    EXPECT_EQ(std::get<float>(set->GetElement("Tail")->GetParamByName(ElementThreadID::UI, "Level")), 0.5f);
    EXPECT_EQ(CountedElement::alive, 2);
    set.reset();
    EXPECT_EQ(CountedElement::alive, 0);
}

TEST_F(LazyLoadingDSPSetTest, SwapsAnElementUnderRunningAudio) {
    set->Initialize(48000, ChannelConfig::Stereo);
    set->GetFloatParam("Body.Level")->Set(0.75f);
    const auto* former = set->GetFixedElement(0);
    host.processingActive = true;
    wantsPrimary = false;
    set->OnIdle();
    EXPECT_EQ(set->GetFixedElement(0), former);
    EXPECT_NE(set->GetElement("Body").get(), former);
    EXPECT_EQ(std::get<float>(set->GetElement("Body")->GetParamByName(ElementThreadID::UI, "Level")), 0.75f);

    const char* violation = nullptr;
    {
        const TestSupport::RealtimeGuard guard;
        set->RunAudioChannel();
        violation = guard.Violation();
    }
    EXPECT_EQ(violation, nullptr) << violation;
    EXPECT_EQ(set->GetFixedElement(0), set->GetElement("Body").get());
    EXPECT_EQ(CountedElement::alive, 3);
    set->OnIdle();
    EXPECT_EQ(CountedElement::alive, 2);
}

// One thread processes as a host does, the other edits and swaps: for the thread sanitizer.
TEST_F(LazyLoadingDSPSetTest, SurvivesEditingAndSwappingWhileProcessing) {
    set->Initialize(48000, ChannelConfig::Stereo);
    host.processingActive = true;
    std::atomic<bool> stop = false;
    std::thread audio([&] {
        TestSupport::Block block(2, 64, 1);
        while (!stop) {
            const std::lock_guard lock(*host.GetProcessingLock());
            set->RunAudioChannel();
            for (const auto& [name, element] : set->GetDSPElements())
                block.Process(*element);
        }
    });
    for (int i = 0; i < 300; ++i) {
        wantsPrimary = i % 2 != 0;
        set->OnIdle();
        set->SyncParamsFromDSP();
        set->GetFloatParam("Body.Level")->Set(static_cast<float>(i % 5) / 4);
    }
    stop = true;
    audio.join();
    host.processingActive = false;
    set->OnIdle();
    set->OnIdle();
    EXPECT_EQ(CountedElement::alive, 2);
}

} // namespace
} // namespace DSP
