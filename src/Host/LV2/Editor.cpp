#include "Host/LV2/Editor.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <stdexcept>
#include <utility>

namespace {

using HostRecords::EditorSize;
using HostRecords::ParameterNotification;

constexpr std::int32_t unlimited = 1 << 15;
constexpr std::chrono::seconds opening(2); // hosts have settled by then, and no user makes the window smaller
constexpr std::chrono::milliseconds
    settling(200); // while the editor resizes itself, its own sizes arrive late

EditorSize Multiply(const EditorSize& size, std::int32_t factor) {
    return {size.width * factor, size.height * factor};
}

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
    : link(std::move(pluginLink)), features(hostFeatures), isInHost(parentWindow) {
    const std::lock_guard lock(link->mutex);
    if (!link->plugin || link->editor)
        throw std::runtime_error("The editor is open already");
    auto& core = link->plugin->GetCore();
    core.SetEditorListener(this);
    view = core.OpenEditor(parentWindow);
    if (view)
        place.emplace(static_cast<std::uint32_t>(reinterpret_cast<std::uintptr_t>(view)));
    // Hosts end over a window that the server has refused.
    const auto pixels = place ? place->GetSize() : std::nullopt;
    if (!pixels) {
        if (view)
            core.CloseEditor();
        core.SetEditorListener(nullptr);
        throw std::runtime_error(GetWindowlessReason());
    }
    link->editor = this;
    if (!isInHost)
        return;
    scale = std::max(pixels->width / std::max(core.GetDefaultEditorSize().width, 1), 1);
    smallest = core.ConstrainEditorSize({});
    largest = core.ConstrainEditorSize({unlimited, unlimited});
    {
        const std::lock_guard sizeLock(mutex);
        size = {pixels->width / scale, pixels->height / scale};
        isResizePending = true;
        // Some scaled hosts take the first size from the window, in their own unit. It stays until they have.
        hasPlace = hostScale == 1;
        if (!hasPlace)
            place->SetSize(ToHost(size));
    }
    ResizeHost();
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
    if (!isInHost)
        return !place->IsGone();
    if (!firstIdle)
        firstIdle = Clock::now(); // a busy host has only now begun to make the place
    FindPlace();
    FollowHost();
    ResizeHost();
    return true;
}

void Editor::OnPortValue(std::uint32_t port, float value) {
    constexpr std::chrono::seconds patience(1);
    if (isCallingHost)
        return;
    if (port >= LV2Ports::FirstParameter)
        hostValue = {port, value};
    const std::lock_guard lock(link->mutex);
    if (link->editor)
        link->plugin->TakePortValue(port, value, Clock::now() - lastWritten > patience);
}

void Editor::OnParameter(const ParameterNotification& notification) {
    // The audio side has to know at once; the link holds the plug-in as long as its core calls.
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

// A host that runs no audio gets no events, but any value tells it that there is something to save. The core
// may not have heard yet of what the host has changed.
void Editor::SendUnchangedValue() {
    isCallingHost = true;
    features.write(features.controller, hostValue->port, sizeof(hostValue->value), 0, &hostValue->value);
    isCallingHost = false;
}

bool Editor::OnResizeRequested(const Size& wanted) {
    const std::lock_guard lock(mutex);
    if (!isInHost)
        return true;
    if (hasPlace && wanted != size) {
        size = wanted;
        isResizePending = true;
    }
    return hasPlace;
}

Editor::Size Editor::GetSize() {
    const std::lock_guard lock(mutex);
    return size;
}

void Editor::ResizeHost() {
    Size points{};
    {
        const std::lock_guard lock(mutex);
        if (!std::exchange(isResizePending, false))
            return;
        points = size;
    }
    asked = ToHost(points);
    lastAsked = Clock::now();
    place->SetHints(asked, ToHost(largest));
    if (!features.resize)
        return;
    isCallingHost = true;
    features.resize->ui_resize(features.resize->handle, asked.width, asked.height);
    isCallingHost = false;
}

Editor::Size Editor::ToHost(const Size& points) const {
    const auto convert = [this](std::int32_t extent) {
        return static_cast<std::int32_t>(std::ceil(extent * scale / hostScale));
    };
    return {convert(points.width), convert(points.height)};
}

// Some hosts take pixels whatever their toolkit does, and some scale without one. Their first answer tells.
// Scaled ones give no answer when their window is maximised, or cut by the screen: then any place will do in
// which an editor could be.
void Editor::FindPlace() {
    if (isPlaceParent)
        return;
    const auto found = place->GetParentSize();
    const auto isAsked = [&](double factor) {
        constexpr double tolerance = 2; // hosts round
        return found && std::abs(found->width - asked.width * factor) <= tolerance &&
               std::abs(found->height - asked.height * factor) <= tolerance;
    };
    isPlaceParent = isAsked(hostScale);
    if (!isPlaceParent) {
        if (isHostScaleSure)
            return;
        if (isAsked(1))
            hostScale = 1;
        else if (!toolkitScale && isAsked(scale))
            hostScale = scale;
        else if (hostScale != 1 && Clock::now() - *firstIdle > opening && found &&
                 found->width >= smallest.width && found->height >= smallest.height)
            isPlaceParent = true;
        else
            return;
        isHostScaleSure = true;
    }
    isPlaceNew = true;
    const std::lock_guard lock(mutex);
    hasPlace = true;
    place->SetSize(Multiply(size, scale));
    isResizePending |= !isPlaceParent;
}

// Some toolkits scale anew when the desktop does.
void Editor::FollowToolkit() {
    const auto present = GetToolkitScale();
    if (!isPlaceParent || !present || toolkitScale != hostScale || present == toolkitScale)
        return;
    toolkitScale = present;
    hostScale = *present;
    isHostRescaled = isPlaceNew = true;
    lastAsked = Clock::now(); // the editor's own scale changes at about the same time
}

// The editor keeps its size in points: when the desktop's scale changes, its window gets another one by
// itself, and needs the room. A host may also have resized it, together with its place or, when that is
// scaled, without.
bool Editor::TakeScale() {
    if (!isPlaceParent || (hostScale != 1 && !isHostRescaled))
        return false;
    const auto pixels = place->GetSize();
    if (pixels == place->GetParentSize() && !isHostRescaled)
        return false;
    const std::lock_guard lock(mutex);
    const auto found = pixels ? pixels->width / size.width : 0;
    const bool isNew = found > 0 && found != scale && *pixels == Multiply(size, found);
    if (isNew)
        scale = found;
    const bool needsRoom = std::exchange(isHostRescaled, false) || isNew;
    isResizePending |= needsRoom;
    return needsRoom;
}

// Hosts resize the editor's window without asking.
void Editor::FollowHost() {
    if (place->HasBeenConfigured()) {
        isPlaceNew = true;
        lastConfigured = Clock::now();
    }
    FollowToolkit();
    if (!isPlaceNew || Clock::now() - lastAsked < settling || TakeScale())
        return;
    // Scaled hosts may give the window itself too few pixels, or too many.
    const auto pixels = isPlaceParent ? place->GetParentSize() : place->GetSize();
    if (!pixels)
        return;
    auto& core = link->plugin->GetCore();
    // What differs by less than one of the host's units has only been rounded.
    const auto toPoints = [this](std::int32_t extent, std::int32_t present) {
        return std::abs(extent - present * scale) < hostScale ? present : extent / scale;
    };
    const Size present = GetSize();
    const Size offered{toPoints(pixels->width, present.width), toPoints(pixels->height, present.height)};
    const auto found = core.ConstrainEditorSize(offered);
    // A host that opens its window may pass through sizes too small for the editor. An answer to one of them
    // could come after the size that it stays at.
    const bool isTooSmall = offered.width < found.width || offered.height < found.height;
    if (isTooSmall && Clock::now() - lastConfigured < settling)
        return;
    {
        const std::lock_guard lock(mutex);
        if (isResizePending)
            return;
        // On a busy machine it may even stay at one until it is asked again.
        if (isTooSmall && Clock::now() - *firstIdle < opening) {
            isResizePending = true;
            return;
        }
        if (!hasPlace)
            return;
        isPlaceNew = false;
        if (isPlaceParent)
            place->SetSize(Multiply(found, scale));
        if (found == size)
            return;
        size = found;
    }
    place->SetHints(ToHost(found), ToHost(largest));
    core.SetEditorSize(found);
}
