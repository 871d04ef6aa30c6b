/*
 * Brings the editor back to the size at which it was left and keeps that size in two parameters.
 * The constructor reads it, and Tick asks the host for as much of it as fits until the host
 * agrees; up to then, isResizePending keeps reported sizes from replacing it. Later sizes, from
 * the drag handle or OnSizeSet, go through RequestSize to StoreSize. A request can call back into
 * this object or end its life, hence isRequesting and the lifetime tokens.
 */
#include "PluginCore/Window/Kelvane/MainPluginWindow.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/OverlayWindow.h"
#include "Canvas/UI/Widgets/ResizeButton.h"
#include "Controller/FloatParam.h"
#include "Kelvane/Property/PropertyType.h"
#include "Kelvane/View.h"
#include "Kelvane/Window.h"
#include "PluginCore/Context/ContextBase.h"
#include "PluginCore/Plugin.h"
#include "PluginCore/Window/DSPFrame.h"
#include "VyxBase/Util/Types.h"

#include <algorithm>
#include <limits>

namespace Kelvane {

namespace {

constexpr const char *widthPath = "Global UI.PluginWidth", *heightPath = "Global UI.PluginHeight";
constexpr int aboveEditor = 80; // points, for a title, menus and controls of the host

} // namespace

MainPluginWindow::MainPluginWindow(std::shared_ptr<UI::Canvas> windowCanvas,
                                   const EditorPlacement& editorPlacement, Plugin& windowPlugin,
                                   UI::Native::SmoothAnimationMode animationMode)
    : UI::MainPluginWindow(std::move(windowCanvas), editorPlacement, windowPlugin, animationMode),
      isResizePending(CanResize()) {
    PropertyTypes::InstallInto(GetCanvas()->GetPropertySerializer());
    GetPlugin().GetContext().OnEditorOpened();
    UI::DSPFrame& frame = GetFrame();
    // The native state owns the host window, and the toolkit's window keeps that alive.
    const std::shared_ptr<void> state = GetPlacement().nativeState;
    toolkitWindow = std::make_shared<Window>(
        GetCanvas(), std::shared_ptr<UI::Native::HostWindow>(state, &GetHostWindow()));

    resizeOverlay = new UI::OverlayWindow(&frame, nullptr, "Resize Overlay");
    resizeHandle = new UI::ResizeButton(&frame, resizeOverlay, "Resize Indicator", "UI/png/resize_handle.png",
                                        "UI/png/resize_handle_hover.png");
    KeepHandleInCorner();
    // The flag still equals CanResize() here, so an editor of fixed size shows no handle.
    resizeHandle->SetVisible(isResizePending);
    frame.GetRectChangedSignal().Connect(*resizeOverlay, [this] {
        KeepHandleInCorner();
        // Until the stored size has been restored, the window manager's would replace it. Hosts report sizes
        // to OnSizeSet, without those that their windows only pass through.
        if (!isResizePending && GetHostWindow().OwnsTopLevelWindow())
            StoreSize(GetFrame().GetSize());
    });
    resizeHandle->GetDragSignal().Connect(*this, [this](const UI::Point& distance) {
        if (distance == UI::Point() || !CanResize())
            return;
        // Dragging by (10, -5) in a window of 800 by 600 asks for 810 by 595.
        const UI::Size present = GetHostWindow().GetWindowRect().GetSize();
        RequestSize({present.m_xWidth + distance.m_x, present.m_yHeight + distance.m_y});
    });
    resizeOverlay->SetLayerValue(std::numeric_limits<float>::max());

    auto* const width = GetCanvas()->GetFloatParam(widthPath);
    auto* const height = GetCanvas()->GetFloatParam(heightPath);
    if (width && height)
        size = {UI::RoundToInt(width->GetValue()), UI::RoundToInt(height->GetValue())};
}

MainPluginWindow::~MainPluginWindow() {
    // Writes the size once more, so that the parameters end with it even if something else has set
    // them since.
    StoreSize(size);
    GetPlugin().GetContext().OnEditorClosed();
    toolkitWindow.reset();
}

void MainPluginWindow::Tick() {
    if (!isResizePending)
        return;
    const UI::Size wanted = FitToMonitor();
    // Must be set before the request, whose StoreSize compares with it. With 1600 by 1000 stored
    // and 1440 by 820 wanted, the smaller size isn't written, and the parameters keep the larger
    // one.
    fitted = wanted == size ? std::nullopt : std::optional(wanted);
    const auto lifetime = GetToken();
    const bool isServed = RequestSize(wanted);
    // The window may be gone after the request, so members are touched only while the token lives.
    if (!lifetime.expired())
        isResizePending = !isServed;
}

// Hosts place their window only later, so the roomiest monitor counts. The first size always has room: the
// desktop's scale was chosen for it.
UI::Size MainPluginWindow::FitToMonitor() const {
    const auto& first = GetPlugin().GetDefinition().defaultEditorSize;
    UI::Size largest{0, 0};
    for (const UI::Rect& monitor : UI::Native::GetPlatformSupportFactory().GetDisplays()) {
        // For a stored 1600 by 1000, a first size of 800 by 600 and a monitor of 1440 by 900, this
        // gives 1440 by 820.
        const UI::Size room{
            std::min(size.m_xWidth, std::max(monitor.GetWidth(), first.width)),
            std::min(size.m_yHeight, std::max(monitor.GetHeight() - aboveEditor, first.height))};
        if (room.m_xWidth * room.m_yHeight > largest.m_xWidth * largest.m_yHeight)
            largest = room;
    }
    return largest.IsEmpty() ? size : largest;
}

// The host may answer by telling the editor its new size, which ends up in OnSizeSet.
bool MainPluginWindow::RequestSize(UI::Size newSize) {
    // A size that the host reports during a request ends here; the outer call stores the outcome.
    if (isRequesting)
        return false;
    const auto lifetime = GetToken();
    isRequesting = true;
    const bool isServed = GetPlugin().RequestEditorResize({newSize.m_xWidth, newSize.m_yHeight}) == 0;
    if (lifetime.expired())
        return false;
    isRequesting = false;
    // The host may grant a size other than the one asked for, so the frame's actual size is
    // stored.
    if (isServed)
        StoreSize(GetFrame().GetSize());
    return isServed;
}

void MainPluginWindow::OnSizeSet(UI::Size newSize) {
    if (!isResizePending)
        RequestSize(newSize);
}

void MainPluginWindow::StoreSize(UI::Size newSize) {
    if (newSize == fitted)
        return;
    // A different size ends the special treatment of the fitted one, which from then on is stored
    // like others if it comes up again.
    if (newSize != size)
        fitted.reset();
    size = newSize;
    if (!CanResize()) // the host couldn't be asked for it again
        return;
    auto* const width = GetCanvas()->GetFloatParam(widthPath);
    auto* const height = GetCanvas()->GetFloatParam(heightPath);
    if (!width || !height)
        return;
    // Only the parameters are clamped to their ranges; the member size keeps the value as given.
    width->Set(width->GetRange().Clamp(static_cast<float>(newSize.m_xWidth)));
    height->Set(height->GetRange().Clamp(static_cast<float>(newSize.m_yHeight)));
}

void MainPluginWindow::KeepHandleInCorner() {
    const UI::Size content = GetFrame().GetSize();
    const int width = resizeHandle->GetWidth(), height = resizeHandle->GetHeight();
    // A frame of 800 by 600 and a handle of 16 by 16 give the position (784, 584).
    resizeOverlay->SetWindowRect(content.m_xWidth - width, content.m_yHeight - height, width, height);
}

void MainPluginWindow::RaiseResizeHandle() {
    resizeOverlay->MoveInFrontOf(&toolkitWindow->GetContentView()->GetBackingWindow());
}

} // namespace Kelvane
