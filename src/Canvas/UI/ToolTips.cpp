#include "Canvas/UI/ToolTips.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Cursor.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/DisplayGeometry.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "Canvas/UI/Widgets/Texts/ToolTip.h"
#include "Platform/Base/Clock.h"

#include <algorithm>

namespace UI {

namespace {

// Milliseconds.
constexpr std::int64_t showDelay = 750;        // the mouse rests before a tool tip shows
constexpr std::int64_t quickShowPeriod = 1000; // after one was hidden, the next shows without the delay
constexpr std::int64_t leaveCheckInterval = 1000;

// Points between the mouse and the tool tip.
constexpr int distanceBelow = 20, distanceAbove = 8;

constexpr const char* hostWindowName = "ToolTip HostWindow";

Rect GetRectInFrame(const Window& window) { return window.GetClientRect().Moved(window.GetPosition()); }

bool HasToolTip(const Window& window) {
    const Window* source = window.toolTipSource.Get();
    return (source ? source : &window)->toolTipMarker || !window.GetToolTip().IsEmpty();
}

// Whether a dialog in front of the window, or of one of its ancestors, lies over the point.
bool IsBehindDialog(const Window* window, Point point) {
    const auto covers = [point](const Window* sibling) {
        return sibling && sibling->IsDialog() && sibling->IsEffectivelyVisible() &&
               sibling->GetClippedFrameRect().Contains(point);
    };
    for (; window; window = window->GetParent()) {
        if (!window->GetParent() && !window->GetFrame())
            return false;
        const auto& siblings = window->GetParent() ? window->GetParent()->GetChildren()
                                                   : window->GetFrame()->GetTopLevelWindows();
        if (std::any_of(std::find(siblings.begin(), siblings.end(), window), siblings.end(),
                        [&](const Window* sibling) { return sibling != window && covers(sibling); }))
            return true;
    }
    return false;
}

// The window whose tool tip belongs to a point of the frame, whether or not it may show; null for none.
Window* FindAt(const Frame& frame, Point point, bool heedsBlockers = false) {
    return Canvas::FindWindow(frame, point, GetRectInFrame, [=](const Window& window) {
        return (heedsBlockers && window.suppressToolTip) ||
               (HasToolTip(window) && window.HasToolTipAt(point - window.GetPosition()) &&
                !IsBehindDialog(&window, point));
    });
}

// The window that the tool tip at the point explains; null for none.
Window* FindExplained(const Frame& frame, Point point) {
    Window* const found = FindAt(frame, point, true);
    return found && found->suppressToolTip ? nullptr : found;
}

} // namespace

ToolTips::ToolTips(Canvas& owner) : canvas(owner) {}

ToolTips::~ToolTips() = default;

Frame* ToolTips::GetHostFrame() {
    if (hostWindow)
        return hostWindow->GetFrame();
    hostWindow = Native::GetPlatformSupportFactory().CreateHostWindow(&canvas, hostWindowName);
    if (!hostWindow)
        return nullptr;
    Frame* frame = hostWindow->GetFrame();
    frame->contentReady = true;
    frame->SetDesignSuppressed(true);
    hostWindow->SetAccessible(false);
    if (!hostWindow->GetNativeView())
        hostWindow->Create(nullptr, hostWindowName, {}, false, false,
                           {.borderless = true, .ignoresInput = true, .resizable = false}, false);
    return frame;
}

void ToolTips::Close() {
    toolTip = nullptr;
    Reset();
    hostWindow.reset();
}

void ToolTips::SetWindow(ToolTip* newWindow) {
    if (!hostWindow)
        return;
    Hide();
    toolTip = newWindow;
    Reset();
    Frame* frame = hostWindow->GetFrame();
    if (newWindow && frame->GetRootWindow() && frame->GetRootWindow() != newWindow)
        return;
    frame->SetRootWindow(newWindow);
    if (newWindow)
        newWindow->SetWindowRect(0, 0, frame->GetSize().m_xWidth, frame->GetSize().m_yHeight);
}

void ToolTips::Reset() {
    target = suppressed = nullptr;
    pressedPlace.reset();
    hoverStart.reset();
    lastHide.reset();
    lastLeaveCheck.reset();
    lastPoint.reset();
}

void ToolTips::Hide() {
    hidden = true;
    if (IsReady() && hostWindow->IsVisible()) {
        hostWindow->Hide();
        lastHide = Platform::Clock::GetMilliseconds();
    }
    target = nullptr;
    hoverStart.reset();
    lastPoint.reset();
}

void ToolTips::OnMouseMessage(Frame* frame, MouseMessage message, Point point) {
    if (!hostWindow || frame == hostWindow->GetFrame())
        return;
    const bool moves = message == MouseMessage::Move;
    const bool releases = message == MouseMessage::LeftUp || message == MouseMessage::RightUp;
    const bool acts = !moves && !releases && message != MouseMessage::CursorUpdate;
    Window* const explained = target || acts ? FindExplained(*frame, point) : nullptr;
    const bool isDragging = moves && frame->GetCaptureWindow(); // a drag stays with the window it began at
    if (suppressed && !isDragging && suppressed != FindAt(*frame, point)) {
        suppressed = nullptr;
        if (wheelTurned)
            pressedPlace.reset(); // something else was scrolled there
    }
    wheelTurned = message == MouseMessage::Wheel;
    if (pressedPlace && !isDragging && !pressedPlace->Contains(point))
        pressedPlace.reset();
    if (target && !(moves && target == explained))
        Hide();
    if (target && hostWindow->IsVisible() &&
        hostWindow->GetWindowRect().Contains(Cursor::GetMouseScreenPosition()))
        Place();
    if (!moves)
        lastHide.reset(); // the next one waits again
    if (acts && explained)
        suppressed = explained; // or it would cover the value that is being set
    const bool stays = lastPoint == point && (moves || (releases && !hoverStart));
    if (acts && message != MouseMessage::Wheel) {
        pressedPlace = explained ? std::optional(explained->GetFrameRect()) : std::nullopt;
        hoverStart.reset(); // what a press brings under the mouse waits until it moves
    } else if (!target && !stays)
        hoverStart = Platform::Clock::GetMilliseconds();
    lastPoint = point;
}

void ToolTips::OnMouseLeft() {
    lastLeaveCheck.reset();
    suppressed = target;
    pressedPlace.reset();
}

void ToolTips::OnWindowRemoved(Window* window) {
    if (suppressed == window)
        suppressed = nullptr;
    if (target == window)
        Hide();
    if (window && toolTip == window && hostWindow) {
        Hide();
        toolTip = nullptr;
        Reset();
        hostWindow->GetFrame()->SetRootWindow(nullptr);
    }
}

void ToolTips::Tick() {
    if (!IsReady())
        return;
    const auto now = Platform::Clock::GetMilliseconds();
    const auto delay = lastHide && now <= *lastHide + quickShowPeriod ? 0 : showDelay;
    if (hoverStart && *hoverStart + delay <= now) {
        hoverStart.reset();
        if (!TryShow())
            return;
    }
    if (target &&
        (!lastLeaveCheck || *lastLeaveCheck + leaveCheckInterval <= now || !target->IsEffectivelyVisible()))
        CheckLeft(now);
}

bool ToolTips::TryShow() {
    Frame* frame = canvas.GetFrameUnderMouse();
    if (!frame)
        return false;
    auto& platform = Native::GetPlatformSupportFactory();
    if (frame->GetCaptureWindow()) {
        hoverStart = Platform::Clock::GetMilliseconds(); // the rest begins when the drag ends
        return true;
    }
    if (frame->IsDesignActive() || platform.IsAsking(frame->GetNativeView()))
        return true;
    Window* const found = FindExplained(*frame, platform.GetMousePosition(*frame));
    if (!found || found == suppressed || found->GetFrameRect() == pressedPlace)
        return true;

    const auto alive = found->GetToken();
    hidden = false;
    found->GetToolTipPendingSignal()(found); // a slot may write the text, or hide or delete something
    if (!std::exchange(hidden, false) && !alive.expired() && IsReady())
        Show(*found);
    return true;
}

void ToolTips::Show(Window& window) {
    target = suppressed = &window;
    const String text = window.GetToolTip();
    if (text.IsEmpty())
        return toolTip->Hide();
    toolTip->SetText(text);
    toolTip->Show();
    Place();
    hostWindow->BringToFront(true, false);
}

// Puts the tool tip below the mouse, or above it where the display ends: the pointer never covers it.
void ToolTips::Place() {
    const Point mouse = Cursor::GetMouseScreenPosition();
    Rect place = Rect::At(mouse + Point{0, distanceBelow}, {toolTip->GetWidth(), toolTip->GetHeight()});
    const Rect withMouse{mouse.m_x, place.right, mouse.m_y, place.bottom};
    if (place.bottom > Native::GetDisplayBoundsForRect(withMouse).bottom)
        place = place.Moved({0, -distanceBelow - distanceAbove - place.GetHeight()});
    place = Native::FitRectToScreens(place);
    hostWindow->SetWindowRect(place.left, place.top, place.GetWidth(), place.GetHeight());
}

// False also when the host's window is minimised or covered, or when the explained window has gone.
bool ToolTips::IsMouseAtTarget() const {
    const Frame* const frame = canvas.GetFrameUnderMouse();
    auto& platform = Native::GetPlatformSupportFactory();
    return frame && !platform.IsAsking(frame->GetNativeView()) &&
           FindExplained(*frame, platform.GetMousePosition(*frame)) == target;
}

void ToolTips::CheckLeft(std::int64_t now) {
    lastLeaveCheck = now;
    if (IsMouseAtTarget())
        return;
    Hide();
    hoverStart = now;
    suppressed = nullptr;
}

} // namespace UI
