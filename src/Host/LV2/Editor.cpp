#include "Host/LV2/Editor.h"

#include <cstdlib>
#include <stdexcept>
#include <utility>

namespace {

using HostRecords::ParameterNotification;

// A Qt program that runs on Wayland itself has no windows that others could draw into.
const char* GetWindowlessReason() {
    return std::getenv("WAYLAND_DISPLAY")
               ? "The editor has no window. Under Wayland, start this program with "
                 "QT_QPA_PLATFORM=xcb in its environment"
               : "The editor has no window";
}

} // namespace

Editor::Editor(std::shared_ptr<LV2Plugin::EditorLink> pluginLink, void* parentWindow,
               const EditorFeatures& hostFeatures)
    : link(std::move(pluginLink)),
      features(hostFeatures),
      place(parentWindow ? std::make_unique<EditorPlace>(features.resize) : nullptr) {
    const std::lock_guard lock(link->mutex);
    if (!link->plugin || link->editor)
        throw std::runtime_error("The editor is open already");
    auto& core = link->plugin->GetCore();
    core.SetEditorListener(this);
    view = core.OpenEditor(parentWindow);
    if (view)
        window.emplace(static_cast<std::uint32_t>(reinterpret_cast<std::uintptr_t>(view)));
    // GTK hosts exit over a window that the server has refused.
    const auto pixels = window ? window->GetSize() : std::nullopt;
    if (!pixels) {
        if (view)
            core.CloseEditor();
        core.SetEditorListener(nullptr);
        throw std::runtime_error(GetWindowlessReason());
    }
    link->editor = this;
    if (!place)
        return;
    isCallingHost = true;
    place->Open(core, *window, *pixels);
    isCallingHost = false;
}

Editor::~Editor() {
    const std::lock_guard lock(link->mutex);
    if (!link->editor)
        return;
    Close();
    SendParameters(); // a drag may just have ended
}

void Editor::Close() {
    link->editor = nullptr;
    auto& core = link->plugin->GetCore();
    core.CloseEditor();
    core.SetEditorListener(nullptr);
    link->plugin->EndGestures();
}

bool Editor::Idle() {
    if (isCallingHost)
        return true;
    const std::lock_guard lock(link->mutex);
    if (!link->editor)
        return true;
    SendParameters();
    if (!link->plugin->IsRunning() && hostValue && link->plugin->GetCore().TakeStateChange())
        SendUnchangedValue();
    if (!place)
        return !window->IsGone();
    isCallingHost = true;
    place->Follow();
    isCallingHost = false;
    return true;
}

void Editor::OnPortValue(std::uint32_t port, float value) {
    constexpr std::chrono::seconds patience(1);
    if (isCallingHost)
        return;
    if (port >= LV2Ports::FirstParameter && port != LV2Ports::Enabled)
        hostValue = {port, value};
    const std::lock_guard lock(link->mutex);
    if (link->editor)
        link->plugin->TakePortValue(port, value, Clock::now() - lastWritten > patience);
}

void Editor::OnParameter(const ParameterNotification& notification) {
    // The audio side has to know at once; the link's plug-in exists while its core calls.
    if (const auto port = link->plugin->FindPort(notification.index)) {
        if (notification.kind == ParameterNotification::GestureBegins)
            port->echo.BeginGesture();
        else if (notification.kind == ParameterNotification::GestureEnds)
            port->echo.EndGesture();
        else
            port->echo.Expect(notification.value);
    }
    const std::lock_guard lock(mutex);
    // A drag makes many values between two idle calls: the last one counts.
    if (notification.kind == ParameterNotification::ValueChanged && !notifications.empty() &&
        notifications.back().kind == notification.kind && notifications.back().index == notification.index)
        notifications.back() = notification;
    else
        notifications.push_back(notification);
}

void Editor::SendParameters() {
    std::vector<ParameterNotification> waiting;
    {
        const std::lock_guard lock(mutex);
        waiting.swap(notifications);
    }
    isCallingHost = true;
    for (const auto& [kind, index, value] : waiting) {
        const auto port = link->plugin->FindPort(index);
        if (!port)
            continue;
        if (kind == ParameterNotification::ValueChanged) {
            features.write(features.controller, port->index, sizeof(value), 0, &value);
            hostValue = {port->index, value};
            port->echo.HandOver(value);
            lastWritten = Clock::now();
        } else if (features.touch)
            features.touch->touch(features.touch->handle, port->index,
                                  kind == ParameterNotification::GestureBegins);
    }
    isCallingHost = false;
}

// A host that runs no audio, such as Qtractor 0.9 until it plays, gets no events, but any value tells it that
// there is something to save. The core might not know yet what the host has changed.
void Editor::SendUnchangedValue() {
    isCallingHost = true;
    features.write(features.controller, hostValue->port, sizeof(hostValue->value), 0, &hostValue->value);
    isCallingHost = false;
}
