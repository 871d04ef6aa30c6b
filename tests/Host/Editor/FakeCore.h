// Stands in for the plug-in core: parameters without sound, and an empty window for an editor.
#pragma once

#include "Platform/Window/QuarterScale.h"
#include "PluginCore/HostRecords.h"

#include <array>
#include <functional>
#include <mutex>
#include <vector>

class FakeCore {
public:
    static constexpr HostRecords::EditorSize smallest{788, 561}, initial{788, 606}, largest{1000, 738};

    // Calls the host as an editor does, also on other threads.
    int CallHost(HostCall call, void* record) const {
        return hook(PluginCoreMagic, static_cast<unsigned>(call), 1, host, record);
    }

    void Notify(HostRecords::ParameterNotification::Kind kind, std::uint32_t parameter,
                float value = 0) const {
        HostRecords::ParameterNotification notification{kind, parameter, value};
        CallHost(HostCall::ParameterNotification, &notification);
    }

    HostRecords::EditorSize GetPixels(const HostRecords::EditorSize& points) const {
        return {scale.ToPixels(points.width), scale.ToPixels(points.height)};
    }

    HostHook hook = nullptr;
    PluginHookInstance* host = nullptr;
    bool hasEditor = true;                                // or opens without a window
    bool hasDeadWindow = false;                           // or with one that the server doesn't know
    Platform::QuarterScale scale;                         // of the desktop
    std::uint32_t window = 0;                             // while the editor is open
    HostRecords::EditorSize size{};                       // of the editor
    HostRecords::EditorSize stored{};                     // with which it would open again
    std::function<void()> beforeSize;                     // called before the next size that the host sets
    std::array<float, 3> values{};                        // of the parameters
    std::vector<std::pair<std::uint32_t, float>> written; // parameters that the ports have set
};
