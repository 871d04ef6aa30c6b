/*
 * Runs a processing loop on one thread while the test's own thread swaps an element, syncs and
 * sets a parameter 300 times. RunAudioChannel comes first in each block and picks up what OnIdle
 * has prepared, then the elements process. The audio thread stops by itself at the first violation
 * of the realtime rules, and the elements check in their destructor which thread destroys them.
 */
#include "Controller/FloatParam.h"
#include "DSP/Set/LazyLoadingDSPSet.h"
#include "support/GainElement.h"
#include "support/RealtimeGuard.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

namespace DSP {
namespace {

// Objects to being destroyed by the audio thread.
class OwnedElement : public TestSupport::GainElement {
public:
    using GainElement::GainElement;

    // The id is stored at construction, so the check holds for elements that the test's thread
    // makes and the set destroys there.
    ~OwnedElement() override { EXPECT_EQ(std::this_thread::get_id(), creator); }

private:
    const std::thread::id creator = std::this_thread::get_id();
};

// One thread processes as a host does, the other edits and swaps elements.
TEST(LazyLoadingDSPSetThreadTest, EditsAndSwapsWhileProcessing) {
    std::atomic<bool> wantsPrimary = true;
    const auto make = LazyLoadingDSPSet::makeElementFactoryFunction<OwnedElement>(String("Body"));
    LazyLoadingDSPSet::Description description;
    description.elements = {{.name = "Body",
                             .factory = make,
                             .loadCondition = [&](LazyLoadingDSPSet&) { return wantsPrimary.load(); },
                             .alternateFactory = make}};
    TestSupport::RecordingElementHost host;
    LazyLoadingDSPSet set(&host, std::move(description));
    set.Initialize(48000, ChannelConfig::Stereo);
    host.processingActive = true;

    std::atomic<bool> started = false, stop = false;
    // A plain pointer will do: the audio thread alone touches it until join, after which the test
    // reads it.
    const char* violation = nullptr;
    std::thread audio([&] {
        TestSupport::Block block(2, 64, 1);
        while (!stop && !violation) {
            // Taken before the guard, so that waiting for this lock lies outside of the guarded
            // stretch.
            const std::lock_guard lock(*host.GetProcessingLock());
            const TestSupport::RealtimeGuard guard(true);
            set.RunAudioChannel();
            for (const auto& [name, element] : set.GetDSPElements())
                block.Process(*element);
            violation = guard.Violation();
            started = true;
        }
    });
    // Without this the 300 swaps might be over before the first block. The flag is set even after
    // a violation, so the wait ends in that case too.
    while (!started)
        std::this_thread::yield();
    for (int i = 0; i < 300; ++i) {
        // Starts with false, against the initial true, and then alternates, so the condition has
        // changed before each OnIdle.
        wantsPrimary = i % 2 != 0;
        set.OnIdle();
        set.SyncParamsFromDSP();
        set.GetFloatParam("Body.Level")->Set(static_cast<float>(i % 5) / 4);
    }
    stop = true;
    audio.join();
    EXPECT_EQ(violation, nullptr) << violation;
}

} // namespace
} // namespace DSP
