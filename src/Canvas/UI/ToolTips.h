// Shows the tool tip of the window that the mouse rests on, in a native window above the editor.
#pragma once

#include "Canvas/UI/Geometry.h"
#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <memory>
#include <optional>

namespace UI {

class Canvas;
class Frame;
class ToolTip;
class Window;
enum class MouseMessage : std::uint32_t;

namespace Native {
class HostWindow;
}

// [main thread]
class ToolTips : noncopyable {
public:
    explicit ToolTips(Canvas& owner);
    ~ToolTips();

    // The frame for the window that shows the text, with its native window, made when first asked for.
    Frame* GetHostFrame();

    bool HasHostWindow() const { return hostWindow != nullptr; }

    // Called before the canvas is destroyed.
    void Close();

    // Null switches tool tips off.
    void SetWindow(ToolTip* newWindow);

    // Events in the frames.
    void OnMouseMessage(Frame* frame, MouseMessage message, Point point);

    // The mouse has left a frame's view: it has moved on, or the host's window was minimised.
    void OnMouseLeft();

    void OnWindowRemoved(Window* window);

    void Tick();

private:
    void Reset();

    bool IsReady() const { return toolTip && hostWindow; }

    void Hide();
    // False when the mouse is over no frame of the canvas.
    bool TryShow();
    void Show(Window& window);
    void Place();
    // Whether the tool tip still belongs where the mouse is.
    bool IsMouseAtTarget() const;
    void CheckLeft(std::int64_t now);

    Canvas& canvas;
    ToolTip* toolTip = nullptr;
    std::unique_ptr<Native::HostWindow> hostWindow;

    Window* target = nullptr;         // whose tool tip shows
    Window* suppressed = nullptr;     // shown or used last: not again until the mouse has left it
    std::optional<Rect> pressedPlace; // the same for what is made anew there

    // Milliseconds of the clock.
    std::optional<std::int64_t> hoverStart;
    std::optional<std::int64_t> lastHide;
    std::optional<std::int64_t> lastLeaveCheck;
    std::optional<Point> lastPoint;
    bool wheelTurned = false; // by the last event in a frame
    bool hidden = false;      // tells TryShow that a slot hid the tool tip
};

} // namespace UI
