/*
 * Answers the editor's questions about windows, mouse, keys and screen by passing them on to
 * Platform::Desktop or to the view of a FrameView. The void* handles stand for FrameViews:
 * FrameView::Find turns one into a shared pointer, or null if there is none, and then the call
 * does nothing or gives an empty answer. Custom events take two ways: posted ones wait for the run
 * loop, sent ones are delivered within the call under the main lock. A static initializer hands
 * the factory over while the program loads.
 */
#include "Canvas/UI/Native/Desktop/PlatformSupportNative.h"

#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Native/Desktop/FrameView.h"
#include "Canvas/UI/Native/Desktop/HostWindowNative.h"
#include "Canvas/UI/UICodeGuard.h"
#include "Platform/Base/MainLock.h"
#include "Platform/Base/RunLoop.h"
#include "Platform/Window/Desktop.h"

#include <algorithm>
#include <mutex>
#include <utility>

namespace UI::Native {

namespace {

// Out of 255, so SetWindowAlpha doesn't go below an opacity of 0.2: an alpha of 0 becomes 51 /
// 255.
constexpr std::uint8_t smallestAlpha = 51;

// May be null, so callers in this file test it and fall back to an empty, zero or inherited
// answer.
Platform::Desktop* GetDesktop() { return Platform::Desktop::Get(); }

Platform::Point GetMouse() { return GetDesktop() ? GetDesktop()->GetMouse() : Platform::Point(); }

// The value isn't read; the initializer counts for its side effect.
[[maybe_unused]] const bool isRegistered = [] {
    SetPlatformSupportFactory(std::make_unique<PlatformSupportFactoryNative>());
    return true;
}();

Platform::CursorShape ToPlatform(Cursor::SystemCursor cursor) {
    using enum Cursor::SystemCursor;
    switch (cursor) {
    case PointingHand: return Platform::CursorShape::PointingHand;
    case OpenHand: return Platform::CursorShape::OpenHand;
    case ClosedHand: return Platform::CursorShape::ClosedHand;
    case ResizeUpDown: return Platform::CursorShape::ResizeUpDown;
    case ResizeLeftRight: return Platform::CursorShape::ResizeLeftRight;
    case IBeam: return Platform::CursorShape::IBeam;
    case VerticalIBeam: return Platform::CursorShape::VerticalIBeam;
    case Crosshair: return Platform::CursorShape::Crosshair;
    // Cursors not listed above show as the arrow.
    default: return Platform::CursorShape::Arrow;
    }
}

} // namespace

std::unique_ptr<HostWindow> PlatformSupportFactoryNative::CreateHostWindow(Canvas* canvas, const String& name,
                                                                           std::unique_ptr<Frame> frame,
                                                                           Util::ConfigFile* settings) {
    return std::make_unique<HostWindowNative>(canvas, name, std::move(frame), settings);
}

// Windows.
void PlatformSupportFactoryNative::SetupPopupWindow(HostWindow& window) {
    if (const auto view = FrameView::Find(window.GetNativeView()))
        view->GetView()->MakePopup();
}

bool PlatformSupportFactoryNative::IsKeyWindow(void* view) const {
    const auto found = FrameView::Find(view);
    return found && found->GetView()->HasKeys();
}

void PlatformSupportFactoryNative::MakeKeyWindow(void* view) {
    if (const auto found = FrameView::Find(view)) {
        found->GetView()->Raise();
        found->GetView()->TakeKeys();
    }
}

void PlatformSupportFactoryNative::SetWindowAlpha(void* view, std::uint8_t alpha) {
    if (const auto found = FrameView::Find(view))
        found->GetView()->SetOpacity(static_cast<float>(std::max(alpha, smallestAlpha)) / 255);
}

void* PlatformSupportFactoryNative::GetMainWindowView() const {
    // Goes from the view that has the keys to the FrameView owning it. A frame whose host window
    // doesn't own its top-level window gives null, even while it has the keys.
    const auto view = GetDesktop() ? FrameView::FindOwner(GetDesktop()->GetKeyView()) : nullptr;
    return view && view->GetHostWindow()->OwnsTopLevelWindow() ? view.get() : nullptr;
}

// Mouse and keys.
void PlatformSupportFactoryNative::SetCursor(const Cursor& cursor) {
    // The cursor goes to the view under the mouse, whichever frame asked for it. The frame may be
    // there without a platform view, hence the second test.
    const auto view = FrameView::FindHovered();
    if (!view || !view->GetView())
        return;
    Platform::Cursor shown{.shape = ToPlatform(cursor.GetSystemCursor())};
    if (const auto& resource = cursor.GetResource()) {
        // The first use of a resource adds an empty entry and fills it; later uses find the same
        // image and so the same address. The key shares ownership of the resource, so its address
        // can't be taken by another one while the entry exists.
        auto& image = cursorImages[resource];
        if (!image)
            image = std::make_shared<Platform::CursorImage>(
                Platform::CursorImage{resource->width,
                                      resource->height,
                                      resource->pixels,
                                      {resource->hotSpot.m_x, resource->hotSpot.m_y}});
        shown.image = image;
    }
    view->GetView()->SetCursor(shown);
}

std::vector<Rect> PlatformSupportFactoryNative::GetDisplays() const {
    std::vector<Rect> displays;
    // Takes the usable part of each monitor, not its bounds, since windows are fitted into these
    // rectangles. Without a desktop the list is empty.
    if (GetDesktop())
        for (const auto& [bounds, usable] : GetDesktop()->GetMonitors())
            displays.push_back(Rect::At(usable.x, usable.y, usable.width, usable.height));
    return displays;
}

Point PlatformSupportFactoryNative::GetMouseScreenPosition() const {
    const auto mouse = GetMouse();
    return {mouse.x, mouse.y};
}

Point PlatformSupportFactoryNative::GetMousePosition(const Frame& frame) const {
    // Both positions are on the screen: with the mouse at (500, 300) and the frame at (400, 250)
    // the result is (100, 50).
    return GetMouseScreenPosition() - GetScreenPosition(frame);
}

Point PlatformSupportFactoryNative::GetScreenPosition(const Frame& frame) const {
    return GetViewScreenRect(frame.GetNativeView()).GetPosition();
}

Rect PlatformSupportFactoryNative::GetViewScreenRect(void* view) const {
    const auto found = FrameView::Find(view);
    if (!found)
        return {};
    const auto rect = found->GetView()->GetRectOnScreen();
    return Rect::At(rect.x, rect.y, rect.width, rect.height);
}

void* PlatformSupportFactoryNative::FindViewAtScreenPoint(Point point) const {
    return GetDesktop() ? FrameView::FindOwner(GetDesktop()->FindView({point.m_x, point.m_y})).get()
                        : nullptr;
}

std::uint32_t PlatformSupportFactoryNative::GetScreenPixelColor(Point point) const {
    const auto colour = GetDesktop() ? GetDesktop()->GetPixel({point.m_x, point.m_y}) : std::nullopt;
    // The top byte is set in any case, so a pixel that can't be read comes back as 0xFF000000.
    return 0xFF000000 | colour.value_or(0);
}

unsigned PlatformSupportFactoryNative::GetModifiers() const {
    // The desktop's flags hold more than modifiers, such as caps lock, which IsCapsLockOn reads
    // from the same value; the mask keeps those out.
    return GetDesktop() ? GetDesktop()->GetModifiers() & Platform::InputFlags::Modifiers : 0;
}

bool PlatformSupportFactoryNative::IsCapsLockOn() const {
    return GetDesktop() && (GetDesktop()->GetModifiers() & Platform::InputFlags::CapsLock);
}

std::uint32_t PlatformSupportFactoryNative::GetInputTime() const {
    return GetDesktop() ? GetDesktop()->GetInputTime() : PlatformSupportFactoryImpl::GetInputTime();
}

std::optional<PressedKey> PlatformSupportFactoryNative::WaitForKey(Frame& frame) {
    const auto view = FrameView::Find(frame.GetNativeView());
    return view ? view->WaitForKey() : std::nullopt;
}

// Custom events.
void PlatformSupportFactoryNative::PostCustomEvent(void* view, std::uint32_t id, void* payload) {
    const auto found = FrameView::Find(view);
    if (!found)
        return;
    const auto& token = found->GetCodeToken();
    // The task holds only a weak pointer, so an event for a view that has gone by then is dropped
    // and the queue doesn't prolong the view's life. The payload travels as a bare pointer and
    // must stay valid until delivery. The guard is made from the view's code token, if it has one,
    // and goes along with the task.
    Platform::RunLoop::Get().Post(
        [target = std::weak_ptr(found), id, payload] {
            if (const auto live = target.lock())
                live->DeliverCustomEvent(id, payload);
        },
        token ? std::make_shared<UICodeGuard>(token) : nullptr);
}

std::uint64_t PlatformSupportFactoryNative::SendCustomEvent(void* view, std::uint32_t id, void* payload) {
    // Taken before the lookup and held until the handler has returned, so both happen under one
    // lock. A result of 0 can also mean that there was no view.
    const std::lock_guard main(Platform::MainLock::Get());
    const auto found = FrameView::Find(view);
    return found ? found->DeliverCustomEvent(id, payload) : 0;
}

} // namespace UI::Native
