// The product's editor as the plug-in core drives it.
#pragma once

#include "PluginCore/HostRecords.h"
#include "VyxBase/Util/String.h"

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

namespace DSP {
class Element;
}

// Where and how an editor is opened; enough to open it again after a rebuild.
struct EditorPlacement {
    void* parentView = nullptr;
    std::int32_t width = 0; // wanted; 0 for the default
    std::int32_t height = 0;
    std::uint32_t hostValue = 0; // kept for the host
    bool hostFlag = false;
    std::shared_ptr<void> nativeState{}; // what the native layer keeps over a rebuild
};

// [main thread]
class EditorWindow {
public:
    struct Control {
        DSP::Element* element;
        String paramID;
    };

    virtual ~EditorWindow() = default;

    virtual EditorPlacement GetPlacement() const = 0;
    virtual void* GetNativeView() const = 0;

    virtual void RenderNow() = 0;
    virtual void SetOrigin(std::int32_t x, std::int32_t y) = 0;
    virtual void SetSize(std::int32_t width, std::int32_t height) = 0;

    // True when the editor has used the event.
    virtual bool DeliverKey(const HostRecords::KeyEvent& event) = 0;
    virtual bool DeliverMouse(const HostRecords::MouseEvent& event) = 0;
    virtual std::vector<Control> GetControlsAt(std::int32_t x, std::int32_t y) const = 0;

    // The host has changed parameters, or switched processing on or off.
    virtual void OnParametersRefreshed() {}

    virtual void OnProcessingActiveChanged([[maybe_unused]] bool active) {}

    virtual void OnHostText([[maybe_unused]] const String& text) {}
};
