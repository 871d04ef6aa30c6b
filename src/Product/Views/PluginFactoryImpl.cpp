#include "Product/Views/PluginFactoryImpl.h"

#include "Platform/Window/Desktop.h"
#include "Platform/Window/ScaleChoice.h"
#include "PluginCore/Editor/PluginEditor.h"
#include "PluginCore/Plugin.h"
#include "Product/Context/EditorLimits.h"
#include "Product/Context/OrvelReverbContext.h"
#include "Product/DSP/Transform.h"
#include "Product/Views/DebugEditorOpener.h"
#include "Product/Views/MainWindow.h"
#include "Product/Views/RegisterViews.h"

namespace OrvelReverb {

namespace {

static_assert(Platform::ScaleChoice::editor ==
              Platform::Size{defaultEditorSize.width, defaultEditorSize.height});

const PluginFactory::Registration registration([]() -> std::unique_ptr<PluginFactory> {
    return std::make_unique<PluginFactoryImpl>();
});

} // namespace

const PluginDefinition& PluginFactoryImpl::GetDefinition() const {
    static const PluginDefinition definition{
        .manufacturerName = "Quellmark",
        .companyName = "Quellmark, Inc.",
        .bundleIdentifierPrefix = "com.quellmark",
        .manufacturerNames = "Quellmark, Inc.\nQuellmark Inc\nQuellmark\nQmrk\nVyx",
        .manufacturerFourCC = PluginDefinition::FourCC("Qmrk"),
        .productCode = "VYHL",
        .productName = "Halvern",
        .productFullName = "Halvern",
        .productNames = "Halvern\nHalvern\nHalvern\nHalvern",
        .productFourCC = PluginDefinition::FourCC("VUV1"),
        .versionText = "1.0.0",
        .versionNumber = 10000,
        .buildNumber = 148,
        .buildIdentifier = 8971696,
        .isAnalyticsAvailable = true,
        .isEditorResizable = true,
        .canvasOption = false,
        .defaultEditorSize = defaultEditorSize,
        .minEditorSize = PluginDefinition::SizeLimit{smallestEditorSize.width, smallestEditorSize.height},
        .maxEditorSize = PluginDefinition::SizeLimit{largestEditorSize.width, largestEditorSize.height},
        .hostValues = {.numberD94 = 512, .number1DA0 = 8},
    };
    return definition;
}

std::unique_ptr<Context::ContextBase>
PluginFactoryImpl::CreateContext(std::shared_ptr<UI::CanvasUICodeToken> token) {
    return std::make_unique<OrvelReverbContext>(
        std::move(token),
        EditorFunctions{.registerViews = RegisterViews, .openDebugEditor = MakeDebugEditorOpener()});
}

std::unique_ptr<DSP::TransformBase> PluginFactoryImpl::CreateTransform(Plugin& plugin) {
    return std::make_unique<Transform>(&plugin, plugin.GetChannelConfig(), plugin.GetSampleRate());
}

std::unique_ptr<EditorWindow> PluginFactoryImpl::CreateMainWindow(Plugin& plugin,
                                                                  const EditorPlacement& placement) {
    if (!Platform::Desktop::Get())
        return nullptr;
    return std::make_unique<MainWindow>(plugin.GetEditor().GetCanvas(), placement, plugin);
}

} // namespace OrvelReverb
