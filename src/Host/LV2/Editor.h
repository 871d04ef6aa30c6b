// The plug-in's editor in the window of an LV2 host.
#pragma once

#include "Host/LV2/EditorListener.h"
#include "Host/LV2/EditorPlace.h"
#include "Host/LV2/LV2Plugin.h"
#include "Host/LV2/ToolkitScale.h"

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
    using Size = HostRecords::EditorSize;

    // Throws when there is no window.
    Editor(std::shared_ptr<LV2Plugin::EditorLink> pluginLink, void* parentWindow,
           const EditorFeatures& hostFeatures);
    ~Editor();
    Editor(const Editor&) = delete;
    Editor& operator=(const Editor&) = delete;

    LV2UI_Widget GetWidget() const { return view; }

    // False once the user has closed a window of the editor's own.
    bool Idle();

    // What the host has at a port.
    void OnPortValue(std::uint32_t port, float value);

    // The plug-in goes away. [holds the link's mutex]
    void Close();

    // [any thread]
    bool CanResize() const override { return !isInHost || features.resize; }

    bool OnResizeRequested(const Size& wanted) override;
    void OnParameter(const HostRecords::ParameterNotification& notification) override;

private:
    using Clock = std::chrono::steady_clock;

    void SendParameters();
    void SendUnchangedValue();
    Size GetSize();
    void ResizeHost();
    Size ToHost(const Size& points) const;
    void FindPlace();
    void FollowToolkit();
    bool TakeScale();
    void FollowHost();

    const std::shared_ptr<LV2Plugin::EditorLink> link;
    const EditorFeatures features;
    const bool isInHost; // else the window is the editor's own, which needs nobody to follow a host
    std::optional<Clock::time_point> firstIdle;
    void* view = nullptr;
    std::optional<EditorPlace> place;
    Size smallest{}, largest{};
    std::int32_t scale = 1; // pixels a point
    std::optional<double> toolkitScale = GetToolkitScale();
    double hostScale = toolkitScale.value_or(1); // pixels that the host makes of 1
    bool isHostScaleSure = false;                // it has shown another one than its toolkit
    bool isHostRescaled = false;                 // by its toolkit, just now
    Size asked{};                                // of the host, in its own unit
    Clock::time_point lastAsked{};
    bool isPlaceParent = false; // which has had the size that was asked for
    bool isPlaceNew = false;    // the host may have changed it
    Clock::time_point lastConfigured{};
    bool isCallingHost = false; // which may call back

    struct PortValue {
        std::uint32_t port;
        float value;
    };

    std::optional<PortValue> hostValue; // that either side has told the other last
    Clock::time_point lastWritten{};

    std::mutex mutex; // never held while host or core are called
    Size size{};      // in points, as all sizes of the core
    bool isResizePending = false;
    bool hasPlace = false; // before, only the first size is right
    std::vector<HostRecords::ParameterNotification> notifications;
};
