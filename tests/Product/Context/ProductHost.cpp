/*
 * Registers a minimal product with the plug-in factory, so that the fake host can create real
 * contexts and transforms without a window, and drives them from tests. Audio blocks go through
 * the host's call interface under a realtime guard, while idle work runs when a test asks for it.
 * The factory is registered during static initialisation, before a test can create its first host.
 */
#include "Product/Context/ProductHost.h"

#include "DSP/Set/Transform/TransformBase.h"
#include "PluginCore/Editor/EditorWindow.h"
#include "PluginCore/PluginFactory.h"
#include "Product/DSP/Transform.h"
#include "VyxBase/Util/ConfigFile.h"
#include "VyxBase/Util/ResourceRegistry.h"
#include "support/RealtimeGuard.h"

#include <array>
#include <random>
#include <thread>

namespace OrvelReverb {

namespace {

// Shared by the product definition and Idle(), which has to sleep longer than this.
constexpr std::uint32_t idleInterval = 1; // in ms

class TestFactory final : public PluginFactory {
public:
    TestFactory() {
        Util::ResourceRegistry::Instance().SetOverrideFolder(REVERB_RESOURCES);
        // Editors set the folder themselves, from this setting.
        Util::ConfigFile("com.quellmark").SetString("ResourceOverridePath.TEST", REVERB_RESOURCES);
    }

    const PluginDefinition& GetDefinition() const override { return definition; }

    std::unique_ptr<Context::ContextBase>
    CreateContext(std::shared_ptr<UI::CanvasUICodeToken> token) override {
        return std::make_unique<OrvelReverbContext>(std::move(token));
    }

    std::unique_ptr<DSP::TransformBase> CreateTransform(Plugin& plugin) override {
        return std::make_unique<Transform>(&plugin, plugin.GetChannelConfig(), plugin.GetSampleRate());
    }

    // There is no window. Tests call OnEditorOpened() and OnEditorClosed() on the context instead.
    std::unique_ptr<EditorWindow> CreateMainWindow(Plugin&, const EditorPlacement&) override {
        return nullptr;
    }

private:
    const PluginDefinition definition{.manufacturerName = "Maker",
                                      .bundleIdentifierPrefix = "test.maker",
                                      .productCode = "TEST",
                                      .idleInterval = idleInterval};
};

const PluginFactory::Registration registration([]() -> std::unique_ptr<PluginFactory> {
    return std::make_unique<TestFactory>();
});

} // namespace

// The cast is unchecked. It relies on the factory above, whose transforms are the product's own.
DSPSet& ProductHost::GetSet() { return static_cast<DSPSet&>(GetPlugin().GetTransform().GetDSPSet()); }

void ProductHost::Play(std::int64_t position) {
    std::array<std::array<float, 512>, 2> samples;
    // The position is the seed, so two instances or processes that play the same stretch get the
    // same noise. Position 0 gives seed 1, position 512 gives seed 513.
    std::minstd_rand random(static_cast<unsigned>(position + 1));
    for (auto& channel : samples)
        for (float& sample : channel)
            sample = std::uniform_real_distribution<float>(-0.5f, 0.5f)(random);
    float* channels[] = {samples[0].data(), samples[1].data()};
    HookMusicalContext context{};
    context.samplePosition = static_cast<double>(position);
    context.samplePositionValid = 1;
    HostRecords::Process block{};
    block.frames = samples[0].size();
    block.channels = channels;
    block.context = &context;
    // Made after the buffers and the random numbers, so that it watches little more than the call
    // itself.
    const TestSupport::RealtimeGuard guard(*GetPlugin().GetProcessingLock());
    const unsigned status = Call(23, audio, &block);
    // Read before the expectations, whose own work, such as building a failure message, must not
    // count as a violation.
    const char* const violation = guard.Violation();
    EXPECT_EQ(violation, nullptr) << violation;
    EXPECT_EQ(status, HostStatusOk);
}

void ProductHost::Idle() {
    // One millisecond more than the interval, 2 in all, so that the idle work is due when the run
    // loop takes its step.
    std::this_thread::sleep_for(std::chrono::milliseconds(idleInterval + 1));
    PluginRunLoopStep();
}

} // namespace OrvelReverb
