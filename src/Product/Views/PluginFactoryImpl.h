// Makes the product's parts and says what the product is.
#pragma once

#include "PluginCore/PluginFactory.h"

namespace OrvelReverb {

class PluginFactoryImpl final : public PluginFactory {
public:
    const PluginDefinition& GetDefinition() const override;
    std::unique_ptr<Context::ContextBase>
    CreateContext(std::shared_ptr<UI::CanvasUICodeToken> token) override;
    std::unique_ptr<DSP::TransformBase> CreateTransform(Plugin& plugin) override;
    std::unique_ptr<EditorWindow> CreateMainWindow(Plugin& plugin, const EditorPlacement& placement) override;
};

} // namespace OrvelReverb
