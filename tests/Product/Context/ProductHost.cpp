#include "Product/Context/ProductHost.h"

#include "DSP/Set/Transform/TransformBase.h"
#include "PluginCore/Editor/EditorWindow.h"
#include "PluginCore/PluginFactory.h"
#include "Product/DSP/Transform.h"
#include "VyxBase/Util/ResourceRegistry.h"

namespace OrvelReverb {

namespace {

class TestFactory final : public PluginFactory {
public:
    TestFactory() { Util::ResourceRegistry::Instance().SetOverrideFolder(REVERB_RESOURCES); }

    const PluginDefinition& GetDefinition() const override { return definition; }

    std::unique_ptr<Context::ContextBase>
    CreateContext(std::shared_ptr<UI::CanvasUICodeToken> token) override {
        return std::make_unique<OrvelReverbContext>(std::move(token));
    }

    std::unique_ptr<DSP::TransformBase> CreateTransform(Plugin& plugin) override {
        return std::make_unique<Transform>(&plugin, plugin.GetChannelConfig(), plugin.GetSampleRate());
    }

    std::unique_ptr<EditorWindow> CreateMainWindow(Plugin&, const EditorPlacement&) override {
        return nullptr;
    }

private:
    const PluginDefinition definition{.manufacturerName = "Maker",
                                      .bundleIdentifierPrefix = "test.maker",
                                      .productCode = "TEST",
                                      .idleInterval = 0};
};

const PluginFactory::Registration registration([]() -> std::unique_ptr<PluginFactory> {
    return std::make_unique<TestFactory>();
});

} // namespace

DSPSet& ProductHost::GetSet() { return static_cast<DSPSet&>(GetPlugin().GetTransform().GetDSPSet()); }

} // namespace OrvelReverb
