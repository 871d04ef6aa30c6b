#include "PluginCore/PluginFactory.h"

#include "Canvas/UI/CanvasUICodeToken.h"
#include "DSP/Set/Transform/TransformBase.h"
#include "PluginCore/Context/ContextBase.h"
#include "PluginCore/Editor/EditorWindow.h"

namespace {

std::unique_ptr<PluginFactory> (*createFactory)() = nullptr;

} // namespace

PluginFactory& PluginFactory::Instance() {
    // Never destroyed: instances that a host forgets keep references into it.
    static PluginFactory& factory = *createFactory().release();
    return factory;
}

PluginFactory::Registration::Registration(std::unique_ptr<PluginFactory> (*create)()) {
    createFactory = create;
}
