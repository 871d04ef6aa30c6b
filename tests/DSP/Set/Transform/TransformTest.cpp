/*
 * Checks the layer between a plug-in host and a set of elements. Tables in text files map the
 * host's parameters, by the order of their rows, to parameters of elements, and SetupParameters
 * reads them and initializes the set. Later calls address a parameter by that row index and by
 * side, audio or UI. The remaining tests follow processing, resets, delay buffers and the two
 * processors through their life.
 */
#include "DSP/Set/LazyLoadingDSPSet.h"
#include "DSP/Set/Transform/StudioTransformBase.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "support/GainElement.h"
#include "support/RealtimeGuard.h"
#include "support/RecordingElementHost.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <fstream>
#include <limits>

using DSP::LazyLoadingDSPSet;
using TestSupport::GainElement;

namespace {

constexpr auto audio = DSP::ElementThreadID::Audio;
constexpr auto ui = DSP::ElementThreadID::UI;

// Takes the place of the gain element under the same name "A", so that the listed parameters
// suddenly lead nowhere.
class WithoutParams : public DSP::ElementDispatcher {
public:
    WithoutParams(DSP::ElementHost* host, DSP::ChannelConfig config, String name, float sampleRate)
        : ElementDispatcher(host, std::move(name), config, {}, sampleRate) {
        CommitParamRegistrations();
    }
};

class Transform : public DSP::StudioTransformBase {
public:
    // Without a maximum the base gets no delay and keeps no delay buffers. The set is a member and
    // so doesn't exist yet while the base is constructed.
    explicit Transform(DSP::ElementHost* host, std::optional<std::uint32_t> maxMilliseconds = {})
        : StudioTransformBase({"broken.txt", "params.txt", "more.txt"},
                              maxMilliseconds ? std::optional(Delay{host, *maxMilliseconds}) : std::nullopt),
          set(host, {.elements = {
                         {.name = "A",
                          .factory = LazyLoadingDSPSet::makeElementFactoryFunction<GainElement>(String("A")),
                          .index = 0,
                          .loadCondition = [this](auto&) { return hasGain; },
                          .alternateFactory =
                              LazyLoadingDSPSet::makeElementFactoryFunction<WithoutParams>(String("A"))}}}) {}

    DSP::DSPSetBase& GetDSPSet() const override { return const_cast<LazyLoadingDSPSet&>(set); }

    bool hasGain = true;

    // Writes its life into the log: "+A" when made, "-A" when destroyed and "i" for an idle call.
    // It shares ownership of the string because the transform's members are destroyed before its
    // base class, so a processor held there would otherwise write to a dead string.
    struct Processor : DSP::TransformProcessor {
        Processor(std::shared_ptr<std::string> callLog, std::string processorName)
            : log(std::move(callLog)), name(std::move(processorName)) {
            *log += "+" + name;
        }

        ~Processor() override { *log += "-" + name; }

        void OnIdle() override { *log += "i"; }

        const std::shared_ptr<std::string> log;
        const std::string name;
    };

    std::unique_ptr<DSP::TransformProcessor> MakeProcessorA() override {
        return std::make_unique<Processor>(log, "A");
    }

    std::unique_ptr<DSP::TransformProcessor> MakeProcessorB() override {
        return std::make_unique<Processor>(log, "B");
    }

    using StudioTransformBase::GetDelayBuffers;
    using StudioTransformBase::GetProcessingMode;
    using StudioTransformBase::ProcessingMode;
    using StudioTransformBase::resetBuffers;
    using StudioTransformBase::TakeReset;

    const std::shared_ptr<std::string> log = std::make_shared<std::string>(); // of the processors

    // Throws std::bad_cast while the slot holds the element without parameters.
    GainElement& GetGain() { return dynamic_cast<GainElement&>(*set.GetFixedElement(0)); }

protected:
    void ProcessAudio(std::uint32_t frames, float* const* channels) override {
        set.GetFixedElement(0)->Process(frames, channels);
    }

private:
    LazyLoadingDSPSet set;
};

struct TransformTest : testing::Test {
    // The first file has rows of two columns and adds no parameter. In the second, one row names
    // an element that isn't there and one a parameter that isn't there; both are skipped. That
    // leaves Gain, On and Style as 0, 1 and 2, the indices that the tests use. The transform is
    // constructed before this body runs, so the tables can't be read before SetupParameters.
    TransformTest() {
        std::ofstream(folder / "broken.txt") << "Only\ttwo\nA\tLevel\n";
        std::ofstream(folder / "params.txt")
            << "Gain\tA\tLevel\nNothing\tB\tLevel\nNothing\tA\tNone\nOn\tA\tActive\n";
        std::ofstream(folder / "more.txt") << "Style\tA\tMode\n";
        Util::ResourceRegistry::Instance().SetOverrideFolder(String(folder.GetPath()));
        transform.SetupParameters(DSP::ChannelConfig::Stereo, 48000);
    }

    // The registry is shared by the whole process, so the folder must not stay set for later
    // tests.
    ~TransformTest() override { Util::ResourceRegistry::Instance().SetOverrideFolder({}); }

    const TemporaryFolder folder;
    TestSupport::RecordingElementHost host;
    Transform transform{&host};
};

TEST_F(TransformTest, ListsTheHostsParametersInTheOrderOfTheRows) {
    const auto names = [&] {
        std::string list;
        for (const auto& entry : transform.GetHostParams())
            list += std::visit([](const auto& param) { return param.name; }, entry.descriptor) + " ";
        return list;
    };
    EXPECT_EQ(names(), "Gain On Style ");
    // Setting up again must not list the rows a second time.
    transform.SetupParameters(DSP::ChannelConfig::Stereo, 96000);
    EXPECT_EQ(names(), "Gain On Style ");
}

TEST_F(TransformTest, SetsParametersOnBothSides) {
    for (const auto side : {audio, ui}) {
        EXPECT_TRUE(transform.SetParameterValue(side, 0, side == ui ? 0.5f : 0.25f));
        // The result tells whether the value has changed, so setting the same value again gives
        // false.
        EXPECT_FALSE(transform.SetParameterValue(side, 0, side == ui ? 0.5f : 0.25f));
        EXPECT_FALSE(transform.SetParameterValue(side, 0, true)) << "another kind";
        EXPECT_EQ(transform.GetParameterValue(side, 0), DSP::ParamValueVariant(side == ui ? 0.5f : 0.25f));
    }
    EXPECT_TRUE(transform.SetParameterValue(ui, 2, 2u));
    // Processing isn't active, so a value set on the UI side reaches the audio side without a
    // block.
    EXPECT_EQ(transform.GetParameterValue(audio, 2), DSP::ParamValueVariant(2u));
    EXPECT_TRUE(host.notifications.empty()) << "the host knows what it sets";
    // NaN doesn't equal itself, so a comparison with the current value sees a change each time.
    const float nan = std::numeric_limits<float>::quiet_NaN();
    EXPECT_TRUE(transform.SetParameterValue(ui, 0, nan));
    EXPECT_TRUE(transform.SetParameterValue(ui, 0, nan));
}

TEST_F(TransformTest, TakesAutomationInRealtime) {
    host.processingActive = true;
    transform.SetParameterValue(ui, 2, 1u); // a command that waits
    const char* violation = nullptr;
    {
        // Guards just the audio-side calls; the scope ends before the checks, which may allocate.
        const TestSupport::RealtimeGuard guard(*host.GetProcessingLock());
        transform.SetParameterValue(audio, 0, 0.5f);
        transform.GetParameterValue(audio, 2);
        violation = guard.Violation();
    }
    EXPECT_EQ(violation, nullptr) << violation;
    // No block has been processed since the UI side set Mode, so the audio-side calls themselves
    // must have taken in the waiting command.
    EXPECT_EQ(transform.GetParameterValue(audio, 2), DSP::ParamValueVariant(1u));
}

TEST_F(TransformTest, TakesNoHarmFromAnElementWithoutTheParameter) {
    transform.hasGain = false;
    for (const auto side : {ui, audio}) {
        EXPECT_FALSE(transform.SetParameterValue(side, 0, 0.5f));
        // What is read for a missing parameter is a zero of the row's kind, not the default of 1
        // that Level has.
        EXPECT_EQ(transform.GetParameterValue(side, 0), DSP::ParamValueVariant(0.0f));
    }
    // The host's list doesn't shrink with the element, so the indices that the host knows stay
    // valid.
    EXPECT_EQ(transform.GetHostParams().size(), 3u);
}

TEST_F(TransformTest, CountsTheFramesThatItProcesses) {
    TestSupport::Block block(2, 64, 1);
    transform.Process(64, block.GetChannels());
    transform.SetBlockOffset(3);
    // A call without frames adds nothing to the 64 samples, but still uses up the block offset.
    transform.Process(0, block.GetChannels());
    EXPECT_EQ(transform.GetProcessedSamples(), 64u);
    EXPECT_EQ(transform.GetBlockOffset(), 0u);

    std::string log;
    DSP::TransformBase::ElementResetCallback callback;
    // Captures nothing and gets the log through the context pointer. It runs before and after the
    // reset of an element, which gives "A+A-" for each of the two resets.
    callback.function = [](void* context, void* element, int isBefore) {
        *static_cast<std::string*>(context) +=
            static_cast<DSP::Element*>(element)->GetName().GetBytes() + (isBefore ? "+" : "-");
    };
    callback.context = &log;
    callback.forcesReset = true;
    transform.SetElementResetCallback(callback);
    transform.Reset();
    transform.Reset();
    EXPECT_EQ(log, "A+A-A+A-");
    EXPECT_EQ(transform.GetGain().resets, 2u);
    EXPECT_EQ(transform.GetProcessedSamples(), 0u);
}

TEST_F(TransformTest, KeepsDelayedSoundOnlyWhereItIsAskedTo) {
    EXPECT_EQ(transform.GetDelayBuffers(), nullptr);
    host.maxBlockSize = 256;
    Transform delaying(&host, 100);
    // 100 ms at 48000 are 4800 frames and the latency buffer holds one more; at 44100 it is 4410
    // and 4411. A second set-up must resize the buffers to match.
    for (const auto& [rate, frames] : {std::pair(48000.f, 4801u), {44100.f, 4411u}}) {
        delaying.SetupParameters(DSP::ChannelConfig{20}, rate);
        const auto& buffers = *delaying.GetDelayBuffers();
        EXPECT_EQ(buffers.latencyBuffer.GetChannelCount(), 8u);
        EXPECT_EQ(buffers.latencyBuffer.GetFrames(), frames);
        EXPECT_EQ(buffers.delayLines.size(), 8u);
        EXPECT_EQ(buffers.delayLines[7].GetLength(), frames - 1);
        // The tails are as long as the host's largest block, which is why that is set before the
        // set-up.
        EXPECT_EQ(buffers.tails[1].GetLength(), 256u);
    }
}

TEST_F(TransformTest, MakesItsSecondProcessorAnewForEachConfiguration) {
    transform.OnIdle();
    EXPECT_EQ(*transform.log, "") << "not constructed yet";
    transform.OnConstructed();
    transform.OnIdle();
    transform.SetupParameters(DSP::ChannelConfig::Mono, 48000);
    // The new B is made before the old one is destroyed, and A stays. The single "i" shows that
    // one of the two processors gets the idle call.
    EXPECT_EQ(*transform.log, "+A+Bi+B-B");

    using Mode = Transform::ProcessingMode;
    EXPECT_EQ(transform.GetProcessingMode(), Mode::Two);
    transform.SetModeFlag(true);
    EXPECT_EQ(transform.GetProcessingMode(), Mode::Two) << "until the next set-up";
    transform.SetupParameters(DSP::ChannelConfig::Mono, 48000);
    EXPECT_EQ(transform.GetProcessingMode(), Mode::Zero);
}

TEST_F(TransformTest, SilencesItsBuffersWithAReset) {
    const auto silenced = std::make_shared<DSP::SampleBuffer>(DSP::SampleBuffer{{1, 2}, true, 5});
    const auto kept = std::make_shared<DSP::SampleBuffer>(DSP::SampleBuffer{{1, 2}, false, 5});
    transform.resetBuffers = {silenced, kept};
    // The set-up in the fixture has left a reset pending. Taking it clears the request, so the
    // next call gives false until Reset asks again.
    EXPECT_TRUE(transform.TakeReset());
    EXPECT_FALSE(transform.TakeReset());
    transform.Reset();
    EXPECT_TRUE(transform.TakeReset());
    // The flag in the middle decides: with true the samples become zeros and the position returns
    // to 0, with false both stay as they were.
    EXPECT_EQ(silenced->samples, std::vector<float>(2));
    EXPECT_EQ(silenced->position, 0u);
    EXPECT_EQ(kept->samples, std::vector<float>({1, 2}));
    EXPECT_EQ(kept->position, 5u);
}

} // namespace
