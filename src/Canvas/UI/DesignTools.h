// What canvas and frames know of the design mode, which lives in a library of its own.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "Canvas/UI/InputMessages.h"

#include <memory>
#include <optional>

namespace Util {
class ConfigFile;
}

namespace UI {

class DesignAid;
class DrawContext;
class Frame;
class Window;

// The design mode of one frame. [main thread]
class FrameDesign {
public:
    virtual ~FrameDesign() = default;

    virtual bool IsActive() const = 0;
    // A suppressed design never becomes active; setting it takes effect at once.
    virtual bool IsSuppressed() const = 0;
    virtual void SetSuppressed(bool suppress) = 0;
    // Reads again whether the user allows design mode.
    virtual void ReadSettings() = 0;

    // Called at every tick of the canvas's update timer.
    virtual void Tick() = 0;
    // While active it takes the mouse, and all keys but Alt+Space, Alt+F4 and those that end it.
    virtual void HandleMouse(MouseMessage message, Point point) = 0;
    virtual void HandleKey(bool keyUp, unsigned keyCode, bool repeat) = 0;
    // Called for Alt+F while design mode isn't active; true when the key was taken.
    virtual bool HandleDesignAidShortcut() = 0;
    virtual void DrawOverlay(DrawContext& context) = 0;

    virtual void OnPointerEntered() = 0;
    virtual void OnWindowLeft(Window& window) = 0;
    // The frame is being destroyed, and has no windows any more.
    virtual void OnFrameGone() = 0;

    // The part of the frame that a screenshot takes; without one it takes all.
    virtual std::optional<Rect> GetCaptureRect() const = 0;
};

class DesignTools {
public:
    virtual ~DesignTools() = default;

    // Null in programs without design tools.
    static DesignTools* Get();
    static void Register(DesignTools* tools);

    // Called by the frame's constructor.
    virtual std::unique_ptr<FrameDesign> CreateFrameDesign(Frame& frame) = 0;
    // Both are built in the frame of a host window that the canvas has made for them.
    virtual std::shared_ptr<DesignAid> CreateDesignAid(Frame& host) = 0;
    // Null when there is none.
    virtual Window* CreatePaletteEditor(Frame& host, std::shared_ptr<Util::ConfigFile> settings) = 0;
};

} // namespace UI
