// Makes the product's parts for the plug-in core, which knows none of their classes.
#pragma once

#include "PluginCore/PluginDefinition.h"

#include <memory>

class EditorWindow;
class Plugin;
struct EditorPlacement;

namespace Context {
class ContextBase;
}

namespace DSP {
class TransformBase;
}

namespace UI {
class CanvasUICodeToken;
}

class PluginFactory {
public:
    virtual ~PluginFactory() = default;

    // The product's, made on the first call and kept until the process ends. [any thread]
    static PluginFactory& Instance();

    // An object of this kind, as a global of the product, names its factory.
    struct Registration {
        explicit Registration(std::unique_ptr<PluginFactory> (*create)());
    };

    virtual const PluginDefinition& GetDefinition() const = 0;
    virtual std::unique_ptr<Context::ContextBase>
    CreateContext(std::shared_ptr<UI::CanvasUICodeToken> token) = 0;
    // The transform has its elements and the host's parameter list. The plug-in is still being constructed:
    // process no audio yet, and use only its element host, audio configuration and context.
    virtual std::unique_ptr<DSP::TransformBase> CreateTransform(Plugin& plugin) = 0;

    // Null while the product has no editor.
    virtual std::unique_ptr<EditorWindow> CreateMainWindow(Plugin& plugin,
                                                           const EditorPlacement& placement) = 0;
};
