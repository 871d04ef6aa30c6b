// The promises to the audio thread, over whole blocks: it allocates nothing, waits for nothing but the
// processing lock, and destroys nothing; and it shares no value with the UI thread unguarded.
#include "Controller/FloatParam.h"
#include "DSP/Element/State/ElementParamData.h"
#include "DSP/Element/State/ElementState.h"
#include "DSP/Set/LazyLoadingDSPSet.h"
#include "DSP/Set/PeriodicHousekeeping.h"
#include "VyxBase/Util/CriticalSection.h"
#include "support/GainElement.h"
#include "support/RealtimeGuard.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

#include <mutex>
#include <thread>

using DSP::LazyLoadingDSPSet;
using TestSupport::GainElement;

namespace {

constexpr auto audio = DSP::ElementThreadID::Audio;

// An equaliser-like element: an inner one, a dry path and a parameter for both.
class Nested : public DSP::ElementDispatcher {
public:
    // Parameters 0 and 1 have no values of their own here but forward to the inner element, so one
    // SetParam on the outer element has to reach both. The child is added first, and the
    // registrations are committed once they are complete.
    Nested(DSP::ElementHost* host, DSP::ChannelConfig config, String name, float sampleRate)
        : ElementDispatcher(host, std::move(name), config, {}, sampleRate),
          inner(host, config, "Inner", sampleRate) {
        AddChild(inner);
        RegisterForwardedParam(0, "Level", &inner, "Level");
        RegisterForwardedParam(1, "Active", &inner, "Active");
        CommitParamRegistrations();
        EnableDryPath(true);
    }

    // Elements are made on the test's own thread, so an element released by the audio thread shows
    // up here.
    ~Nested() override { EXPECT_EQ(std::this_thread::get_id(), maker) << "destroyed by another thread"; }

    bool IsActive(DSP::ElementThreadID side) const override { return GetParam<bool>(side, 1); }

protected:
    void ProcessImpl(std::uint32_t frames, float* const* channels) override {
        inner.Process(frames, channels);
    }

    // Depends on Active, so automation changes the latency between 5 and 9 in the middle of
    // processing, within the maximum of 10. The dry path has to follow that without allocating.
    std::uint32_t GetLatencyImpl(DSP::ElementThreadID side) const override { return IsActive(side) ? 5 : 9; }

    std::uint32_t GetMaxLatencyImpl() const override { return 10; }

private:
    GainElement inner;
    const std::thread::id maker = std::this_thread::get_id();
};

// Two slots of the same element: place 0 is swapped and automated, place 1 stays and is edited
// from the UI side. What the tests expect of the stable one at the end is therefore not disturbed
// by automation.
struct ProcessingThreads : testing::Test {
    ProcessingThreads() {
        set.Initialize(48000, DSP::ChannelConfig::Stereo);
        host.loading = false;
    }

    // What the plug-in core does for each block.
    void ProcessBlock(TestSupport::Block& block) {
        const std::lock_guard lock(*host.GetProcessingLock());
        // Has to come before the fixed elements are fetched, so that a swapped-in element
        // processes this very block.
        set.RunAudioChannel();
        RunPeriodicHousekeeping(housekeeping, 512, set.GetDSPElements());
        for (std::size_t i = 0; i < 2; ++i)
            set.GetFixedElement(i)->Process(512, block.GetChannels());
    }

    // Acts as the host's automation on the audio side. It takes the processing lock and lets go of
    // it again before ProcessBlock takes it. The cast holds because both factories of the slot
    // make a Nested.
    void Automate(float level, bool active) {
        const std::lock_guard lock(*host.GetProcessingLock());
        auto& element = static_cast<Nested&>(*set.GetFixedElement(0));
        element.SetParam(audio, 0, level);
        element.SetParam(audio, 1, active);
    }

    static LazyLoadingDSPSet::ElementFactory Make() {
        return LazyLoadingDSPSet::makeElementFactoryFunction<Nested>(String("Element"));
    }

    // Declared before the set, whose load condition reads it through the captured fixture.
    bool wantsPrimary = true;
    TestSupport::RecordingElementHost host;
    LazyLoadingDSPSet set{&host,
                          {.elements = {{.name = "Swapped",
                                         .factory = Make(),
                                         .index = 0,
                                         .loadCondition = [this](auto&) { return wantsPrimary; },
                                         .alternateFactory = Make()},
                                        {.name = "Stable", .factory = Make(), .index = 1}}}};
    DSP::HousekeepingState housekeeping;
};

TEST_F(ProcessingThreads, TheAudioThreadNeitherAllocatesNorWaitsNorDestroys) {
    host.processingActive = true;
    TestSupport::Block block(2, 512, 1);
    auto* const level = set.GetFloatParam("Stable.Level");
    for (int i = 0; i < 20; ++i) {
        level->Set(float(i % 5) * 0.25f);
        wantsPrimary = i % 4 < 2; // a new element every other block
        set.OnIdle();
        // Starts after OnIdle, because making and destroying elements on the UI side may allocate.
        // It gets the processing lock as the one lock that the steps below may take.
        const TestSupport::RealtimeGuard guard(*host.GetProcessingLock());
        Automate(float(i % 3) * 0.5f, i % 6 < 3);
        ProcessBlock(block);
        // Fetched before the assertion, so that the test framework's own work has no part in the
        // result.
        const char* const violation = guard.Violation();
        ASSERT_EQ(violation, nullptr) << "in block " << i;
    }
    // The last round has i = 19, and 19 % 5 * 0.25 is 1. Automation went to the other element
    // alone.
    EXPECT_EQ(std::dynamic_pointer_cast<Nested>(set.GetElement("Stable"))->GetParam<float>(audio, 0), 1);
}

TEST_F(ProcessingThreads, EditingSavingAndSwappingGoOnWhileAudioRuns) {
    std::atomic<bool> stop = false;
    std::atomic<unsigned> blocks = 0;
    std::thread audioThread([&] {
        TestSupport::Block block(2, 512, 1);
        for (unsigned i = 0; !stop; ++i, ++blocks) {
            host.processingActive = i % 16 < 12; // the UI thread then takes over the work of the audio side
            Automate(float(i % 3) * 0.5f, i % 8 < 4);
            ProcessBlock(block);
        }
    });

    auto* const level = set.GetFloatParam("Stable.Level");
    // Goes on until both sides have done 300 rounds, so a slow start of the audio thread can't
    // leave the edits without any processing beside them.
    for (unsigned i = 0; i < 300 || blocks < 300; ++i) {
        level->Set(float(i % 5) * 0.25f);
        wantsPrimary = i % 4 < 2;
        set.OnIdle();
        set.SyncParamsFromDSP();
        for (const auto& [name, element] : set.GetElements()) {
            // Captures the whole state and writes it straight back, as saving and loading would,
            // while the audio side may be changing the same parameters.
            DSP::ElementParamData record(CaptureElementState(*element));
            ApplyElementState(*element, record);
        }
    }
    stop = true;
    audioThread.join();

    // The audio thread has ended, so from here the UI side does the audio side's work too. That is
    // why 0.75 arrives on the audio side although no block follows.
    host.processingActive = false;
    level->Set(0.75f);
    set.OnIdle();
    // Destroying an element may leave more to do for the next call. The limit of 10 makes a queue
    // that never empties fail the check below instead of hanging the test.
    for (int i = 0; i < 10 && !host.pendingCommands.empty(); ++i)
        set.OnIdle(); // destroys what earlier ones have swapped out, with the commands that it still had
    EXPECT_EQ(std::dynamic_pointer_cast<Nested>(set.GetElement("Stable"))->GetParam<float>(audio, 0), 0.75f);
    EXPECT_TRUE(host.pendingCommands.empty());
}

} // namespace
