// The product's side of a plug-in instance, as the plug-in core calls it.
#pragma once

#include "VyxBase/Util/TypedDictionary.h"

#include <memory>

class Plugin;

namespace DSP {
class DSPSetBase;
}

namespace UI {
class Canvas;
class CanvasUICodeToken;
} // namespace UI

namespace Util {
class ConfigFile;
class HistoryDelegate;
} // namespace Util

namespace Context {

// Owns the product's parameters and UI state. Nothing here is called by audio processing. [main thread; while
// the audio configuration changes, any thread that holds all locks]
class ContextBase {
public:
    explicit ContextBase(std::shared_ptr<UI::CanvasUICodeToken> uiToken) : token(std::move(uiToken)) {}

    virtual ~ContextBase() = default;
    ContextBase(const ContextBase&) = delete;
    ContextBase& operator=(const ContextBase&) = delete;

    // The instance that owns this; null outside one.
    Plugin* GetPlugin() const { return plugin; }

    void SetPlugin(Plugin* owner) { plugin = owner; }

    virtual void SetHistoryDelegate(Util::HistoryDelegate&) {}

    // Called once, when the host has started the instance.
    virtual void OnPostInit(DSP::DSPSetBase&, Util::ConfigFile&) {}

    // Called once, when the first editor of the instance opens. The canvas lives as long as the instance.
    virtual void RegisterViews(UI::Canvas&) {}

    virtual void OnIdle() {}

    // Around a change of the audio configuration, which may rebuild elements.
    virtual void OnAudioConfigurationWillChange() {}

    virtual void OnAudioConfigurationChanged() {}

    virtual void OnEditorOpened() {}

    virtual void OnEditorClosed() {}

    // Around the restoring of a state, with SetState or SetAltState. If that fails, all is as before.
    virtual void OnStateWillChange() {}

    virtual void OnStateChanged(bool /* isRestored */) {}

    // The product's part of the saved state. The alternative one is that of an instance nobody has touched.
    virtual Util::TypedDictionary GetState() { return {}; }

    virtual Util::TypedDictionary GetAltState() { return {}; }

    virtual void SetState(const Util::TypedDictionary&) {}

    virtual void SetAltState(const Util::TypedDictionary& state) { SetState(state); }

protected:
    const std::shared_ptr<UI::CanvasUICodeToken>& GetUICodeToken() const { return token; }

private:
    const std::shared_ptr<UI::CanvasUICodeToken> token;
    Plugin* plugin = nullptr;
};

} // namespace Context
