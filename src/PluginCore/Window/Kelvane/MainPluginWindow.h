// The editor's root for products made of toolkit views: a window for them, and a corner to drag.
#pragma once

#include "Kelvane/Geometry.h"
#include "PluginCore/Window/MainPluginWindow.h"

#include <memory>
#include <optional>

namespace Controller {
class FloatParam;
}

namespace UI {
class OverlayWindow;
class ResizeButton;
} // namespace UI

namespace Kelvane {

class Window;

// The editor opens at the size at which it was left, which two parameters keep, or as much of it as the
// monitor has room for. [main thread]
class MainPluginWindow : public UI::MainPluginWindow {
public:
    MainPluginWindow(std::shared_ptr<UI::Canvas> windowCanvas, const EditorPlacement& editorPlacement,
                     Plugin& windowPlugin, UI::Native::SmoothAnimationMode animationMode);
    ~MainPluginWindow() override;

    const std::shared_ptr<Window>& GetToolkitWindow() const { return toolkitWindow; }

protected:
    void Tick() override;
    void OnSizeSet(UI::Size newSize) override;

    // Puts the corner above the content again, after that has changed.
    void RaiseResizeHandle();

private:
    // As much of the stored size as the monitor has room for, below what hosts put above the editor.
    UI::Size FitToMonitor() const;
    void StoreSize(UI::Size newSize);
    // Asks the host for a size and stores the one that it gives. False if it is still busy with its window.
    bool RequestSize(UI::Size newSize);
    void KeepHandleInCorner();

    std::shared_ptr<Window> toolkitWindow;
    UI::OverlayWindow* resizeOverlay; // the frame's
    UI::ResizeButton* resizeHandle;   // the overlay's
    UI::Size size{0, 0};
    std::optional<UI::Size> fitted; // opened at this size for lack of room; isn't stored
    bool isResizePending;           // the host has yet to hear of the size at which the editor was left
    bool isRequesting = false;
};

} // namespace Kelvane
