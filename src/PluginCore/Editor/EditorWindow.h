// The product's editor as the plug-in core drives it.
#pragma once

#include "PluginCore/HostRecords.h"
#include "VyxBase/Util/Signal.h"
#include "VyxBase/Util/String.h"

#include <cstdint>
#include <memory>
#include <span>
#include <utility>
#include <vector>

namespace DSP {
class Element;
}

// Where and how an editor is opened; enough to open it again after a rebuild.
struct EditorPlacement {
    void* parentView = nullptr;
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

    // OnCreated follows the construction, OnOpened ends the opening. Drawing is allowed in between.
    virtual void OnCreated() {}

    virtual void AllowDrawing() {}

    virtual void OnOpened() {}

    // How often the canvas ticks, in milliseconds. Asked before its timer is made.
    virtual std::uint32_t GetUpdateInterval() const { return 33; }

    // Parameters may have changed other than through their controls. Also called when the editor opens.
    virtual void OnParametersRefreshed() {}

    // Around a state that the host restores.
    virtual void WillRestoreState() {}

    virtual void DidRestoreState() {}

    // Processing is switched on or off. If withReset, switching it on has reset the elements; always false
    // when the audio side switches.
    virtual void OnProcessingActiveChanged([[maybe_unused]] bool active, [[maybe_unused]] bool withReset) {}

    // The same, at once. [the audio thread, under the processing lock]
    virtual void OnProcessingActiveChangedImmediate([[maybe_unused]] bool active) {}

    // A line for the console.
    virtual void OnHostText([[maybe_unused]] const String& text) {}

    // A request that neither core nor transform serves; false when this doesn't either.
    virtual bool HandleHostMessage([[maybe_unused]] std::uint32_t selector,
                                   [[maybe_unused]] std::span<const std::uint8_t> data) {
        return false;
    }

    // Emitted when the window is about to appear.
    Signal<>& GetOpenedSignal() { return openedSignal; }

private:
    Signal<> openedSignal;
};
