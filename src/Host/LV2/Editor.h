// The plug-in's editor in an LV2 host.
#pragma once

#include "Host/LV2/EditorListener.h"
#include "Host/LV2/EditorPlace.h"
#include "Host/LV2/LV2Plugin.h"
#include "Host/LV2/ServerWindow.h"

#include <lv2/ui/ui.h>

#include <chrono>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

// What a host offers to an editor.
struct EditorFeatures {
    LV2UI_Write_Function write;
    LV2UI_Controller controller;
    const LV2UI_Resize* resize; // null when the host can't
    const LV2UI_Touch* touch;   // the same
};

// The editor draws and ticks on the core's own thread. What has to happen on the host's waits for its next
// idle call. [the host's UI thread, but where marked]
class Editor final : public EditorListener {
public:
    // Throws when there is no window, or another editor is open.
    Editor(std::shared_ptr<LV2Plugin::EditorLink> pluginLink, void* parentWindow,
           const EditorFeatures& hostFeatures);
    ~Editor();
    Editor(const Editor&) = delete;
    Editor& operator=(const Editor&) = delete;

    LV2UI_Widget GetWidget() const { return view; }

    // False once the user has closed a window of the editor's own.
    bool Idle();

    // Takes the value that the host has at a port.
    void OnPortValue(std::uint32_t port, float value);

    // Also called by a plug-in that is destroyed before the editor. [holds the link's mutex]
    void Close();

    // [any thread]
    bool CanResize() const override { return !place || place->CanResize(); }

    bool OnResizeRequested(const HostRecords::EditorSize& wanted) override {
        return !place || place->Request(wanted);
    }

    void OnParameter(const HostRecords::ParameterNotification& notification) override;

private:
    using Clock = std::chrono::steady_clock;

    void SendParameters();
    void SendUnchangedValue();

    const std::shared_ptr<LV2Plugin::EditorLink> link;
    const EditorFeatures features;
    const std::unique_ptr<EditorPlace> place; // in the host's window; null when the editor has one of its own
    void* view = nullptr;
    std::optional<ServerWindow> window;
    bool isCallingHost = false; // which may call back

    struct PortValue {
        std::uint32_t port;
        float value;
    };

    std::optional<PortValue> hostValue; // the last one that either side has told the other
    Clock::time_point lastWritten{};

    std::mutex mutex; // never held while host or core are called
    std::vector<HostRecords::ParameterNotification> notifications;
};
