/*
 * Turns the calls of a desktop view into deliveries to the host window and its frame. Deliveries
 * run under a HeldFrame, which keeps this object alive and is asked for the frame again after a
 * call that may have destroyed it. Input goes to an open key wait first, then down the mouse or
 * key path; a key can pass the owner's handlers, the frame and finally another view. A list shared
 * by all views, guarded by a mutex, turns bare pointers back into owned views until Detach removes
 * them.
 */
#include "Canvas/UI/Native/Desktop/FrameView.h"

#include "Canvas/UI/CanvasUICodeToken.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DIBSection.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Native/Desktop/HostWindowNative.h"
#include "Canvas/UI/Native/Desktop/KeyCodes.h"
#include "Canvas/UI/Native/KeyboardMessageHandler.h"
#include "Canvas/UI/UICodeGuard.h"
#include "Platform/Base/RunLoop.h"
#include "Platform/Window/Desktop.h"

#include <algorithm>
#include <cmath>
#include <mutex>
#include <utility>

namespace UI::Native {

namespace {

// The views with a native part, in the order of their creation.
struct LiveViews {
    // Guards the list alone; the hovered view is left to the main thread.
    std::mutex mutex;
    std::vector<FrameView*> views;
    std::weak_ptr<FrameView> hovered; // [main thread]
};

LiveViews& GetLiveViews() {
    // Never destroyed, so a view that ends during the program's static destruction can still take
    // itself off the list.
    static auto& live = *new LiveViews;
    return live;
}

template <typename Condition>
std::shared_ptr<FrameView> FindLiveView(const Condition& condition) {
    auto& live = GetLiveViews();
    const std::lock_guard lock(live.mutex);
    const auto found = std::ranges::find_if(live.views, condition);
    // Gives null for a view whose last owner has let go but whose destructor still waits for the
    // mutex in Detach.
    return found == live.views.end() ? nullptr : (*found)->weak_from_this().lock();
}

constexpr unsigned buttons = InputFlag::LeftButton | InputFlag::RightButton;
constexpr unsigned modifiers = Platform::InputFlags::Modifiers;

} // namespace

// The one question that a view can have open.
struct FrameView::KeyWait {
    // Lives on the stack of WaitForKey, so the pointer to it is valid only while that call runs.
    std::optional<PressedKey> key{};
    bool over = false;
};

// Own references to view and token let the destructor end the stretch even if a delivery dropped
// every other owner. The token is asked whether the UI is gone only after the stretch has begun.
FrameView::HeldFrame::HeldFrame(FrameView& view) : self(view.shared_from_this()), token(view.token) {
    if (!token)
        return;
    token->BeginStretch();
    usable = !token->IsUIGone();
}

FrameView::HeldFrame::~HeldFrame() {
    if (token)
        token->EndStretch();
}

// Looks the frame up afresh each time, so a result must not be kept across a delivery.
Frame* FrameView::HeldFrame::Get() const {
    return usable && self->hostWindow ? self->hostWindow->GetFrame() : nullptr;
}

// Life.
FrameView::FrameView(HostWindowNative& owner) : hostWindow(&owner), token(owner.GetCodeToken()) {
    auto& live = GetLiveViews();
    const std::lock_guard lock(live.mutex);
    live.views.push_back(this);
}

FrameView::~FrameView() { Detach(); }

// Leaves the list first, so that no new search finds a view being taken apart. Running it again
// from the destructor does no harm.
void FrameView::Detach() {
    {
        auto& live = GetLiveViews();
        const std::lock_guard lock(live.mutex);
        std::erase(live.views, this);
    }
    hostWindow = nullptr;
    view.reset();
}

std::shared_ptr<FrameView> FrameView::Find(const void* nativeView) {
    // Compares addresses without following the given pointer, which may therefore be stale.
    return FindLiveView([=](const FrameView* live) { return live == nativeView; });
}

std::shared_ptr<FrameView> FrameView::FindOwner(const Platform::View* view) {
    // Without the null check, null would match a view whose native part is not attached.
    return FindLiveView([=](const FrameView* live) { return view && live->view.get() == view; });
}

std::shared_ptr<FrameView> FrameView::FindHovered() { return GetLiveViews().hovered.lock(); }

// Painting.
Platform::Pixels FrameView::Paint(std::span<const Platform::Rect>) {
    const HeldFrame held(*this);
    Frame* frame = held.Get();
    if (!frame)
        return {}; // what was there stays until the editor is back
    if (!frame->contentReady)
        return PaintBackground(frame->backgroundColor.value_or(0));
    backgroundPixels = {};
    frame->RenderInvalidRegions(true);
    frame = held.Get();
    if (frame && hostWindow->swirlentOnView)
        return {}; // the engine has the pixels
    // The result carries bare pointers into this buffer, so the member must own it after the
    // return.
    shownPixels = frame && frame->GetDrawContext() ? frame->GetDrawContext()->GetPixelBuffer() : nullptr;
    if (!shownPixels || !shownPixels->HasPixels())
        return {};
    return {shownPixels->GetPixels(), shownPixels->GetWidth(), shownPixels->GetHeight(),
            shownPixels->GetStride(), shownPixels->GetScale()};
}

Platform::Pixels FrameView::PaintBackground(std::uint32_t colour) {
    if (!view)
        return {};
    const auto rect = view->GetRectOnScreen();
    const float scale = view->GetScale();
    const Size size = Size{rect.width, rect.height}.Scaled(scale);
    if (size.IsEmpty())
        return {};
    // One value per scaled pixel, with the top byte filled: 0x336699 becomes 0xFF336699. Rows have
    // no gaps, so the width serves as the stride too.
    backgroundPixels.assign(static_cast<std::size_t>(size.m_xWidth) *
                                static_cast<std::size_t>(size.m_yHeight),
                            0xFF000000 | colour);
    return {backgroundPixels.data(), size.m_xWidth, size.m_yHeight, size.m_xWidth, scale};
}

// Input.
bool FrameView::OnInput(const Platform::Input& input) {
    using Kind = Platform::Input::Kind;
    if (keyWait && AnswerKeyWait(input))
        return true;
    // The key that ended a wait is still held down: its repeats and its release are swallowed
    // here. If the release never arrived, the next fresh press clears the mark and is delivered
    // normally.
    if (answer && answer == input.character && (input.kind == Kind::KeyDown || input.kind == Kind::KeyUp)) {
        const bool released = input.kind == Kind::KeyUp;
        if (released || !input.repeat)
            answer = 0;
        if (released || input.repeat)
            return true;
    }
    switch (input.kind) {
    case Kind::KeyDown:
    case Kind::KeyUp: return OnKey(input);
    case Kind::Enter: OnMouseEntered(input); return true;
    case Kind::Leave: OnMouseLeft(input); return true;
    default: return OnMouse(input);
    }
}

bool FrameView::OnMouse(const Platform::Input& input) {
    using Kind = Platform::Input::Kind;
    GetLiveViews().hovered = weak_from_this();
    unsigned flags = input.flags & (buttons | InputFlag::MiddleButton | modifiers);
    bool right = flags & InputFlag::RightButton;
    if (input.kind == Kind::Down || input.kind == Kind::Up) {
        // A press with Control held stands for the right button until it ends.
        if (input.kind == Kind::Down && !right)
            leftIsRight = flags & InputFlag::Control;
        flags &= ~InputFlag::LeftButton;
        // Control with a left press sets the mark and reports the right button. The release then
        // counts as right even if Control was let go earlier, and clears the mark.
        if (!right && leftIsRight) {
            right = true;
            flags |= InputFlag::RightButton;
            leftIsRight = input.kind == Kind::Down;
        }
    }

    const auto message = [&] {
        switch (input.kind) {
        case Kind::Down:
            // Every second click of a series is a double click: clicks 1 to 4 give down, double,
            // down, double.
            if (input.clicks > 0 && input.clicks % 2 == 0)
                return right ? MouseMessage::RightDoubleClick : MouseMessage::LeftDoubleClick;
            return right ? MouseMessage::RightDown : MouseMessage::LeftDown;
        case Kind::Up: return right ? MouseMessage::RightUp : MouseMessage::LeftUp;
        case Kind::Wheel: return MouseMessage::Wheel;
        default: return MouseMessage::Move;
        }
    }();
    const HeldFrame held(*this);
    if (Frame* const frame = held.Get())
        frame->deliverMouseMessageToPoint(message, {input.at.x, input.at.y}, flags, input.dx, input.dy);
    return true;
}

void FrameView::OnMouseEntered(const Platform::Input& input) {
    GetLiveViews().hovered = weak_from_this();
    const HeldFrame held(*this);
    // Until a first leave the mouse counts as inside, so an entry before that skips this delivery
    // but still updates cursor and hover.
    if (!IsMouseInside()) {
        mouseInside = true;
        if (Frame* const frame = held.Get())
            frame->deliverMouseEntered();
    }
    if (Frame* const frame = held.Get())
        frame->deliverMouseMessageToPoint(MouseMessage::CursorUpdate, {input.at.x, input.at.y},
                                          input.flags & modifiers);
    // No move follows when the editor opens under the mouse, or what covered it goes. A drag lights nothing.
    if (Frame* const frame = held.Get(); frame && !(input.flags & buttons))
        frame->UpdateHover(Point{input.at.x, input.at.y} - frame->GetContentOffset());
}

void FrameView::OnMouseLeft(const Platform::Input& input) {
    if (!IsMouseInside())
        return;
    mouseInside = false;
    const HeldFrame held(*this);
    if (Frame* const frame = held.Get())
        frame->OnMouseLeftView({input.at.x, input.at.y}, 0);
}

bool FrameView::OnKey(const Platform::Input& input) {
    const HeldFrame held(*this);
    const bool up = input.kind == Platform::Input::Kind::KeyUp;
    const unsigned code = TranslateKeyCode(input.character);
    const char character = static_cast<char>(code);
    const unsigned flags = input.flags & modifiers;
    bool stop = false;
    // Fetches the owner on each call, since the handler before the frame, or the frame itself, may
    // have removed it. A handler that sets stop without taking the key skips the remaining steps
    // here, but not the forwarding to another view.
    const auto ask = [&](bool afterFrame) {
        auto* const owner = held.GetHostWindow();
        auto* const handler = !owner       ? nullptr
                              : afterFrame ? owner->postFrameKeyHandler
                                           : owner->preFrameKeyHandler;
        return handler &&
               handler->HandleKeyboardMessage(afterFrame, up, code, character, flags, input.repeat, stop);
    };
    if (ask(false))
        return true;
    if (Frame* const frame = held.Get();
        !stop && frame && frame->deliverKeyMessage(up, code, character, flags, input.repeat))
        return true;
    if (!stop && ask(true))
        return true;

    // A window of our own may leave the keys that it has no use for to another one.
    const auto* const owner = held.GetHostWindow();
    const auto other = owner && owner->ownsTopLevelWindow ? Find(owner->keyForwardView) : nullptr;
    if (!other || other.get() == this || !other->view)
        return false;
    if (other->OnInput(input))
        return true;
    // Both native views are checked again, because the other view's handling may have detached
    // either one.
    if (view && other->view)
        view->LeaveKeyTo(*other->view);
    return false;
}

std::optional<PressedKey> FrameView::WaitForKey() {
    // A second wait inside the first returns no key at once, since only one answer can be pending.
    if (keyWait || !view)
        return {};
    // Keeps the members valid after the wait, during which the last outside owner may let go.
    const auto self = shared_from_this();
    KeyWait wait;
    keyWait = &wait;
    view->Wait([&] { return wait.over; });
    keyWait = nullptr;
    return wait.key;
}

bool FrameView::AnswerKeyWait(const Platform::Input& input) {
    using Kind = Platform::Input::Kind;
    // The wait may be answered before WaitForKey has resumed; input in between takes its normal
    // path.
    if (keyWait->over)
        return false;
    if (input.kind == Kind::KeyDown) {
        // A key that translates to 0 is swallowed and the wait goes on.
        if (const unsigned code = TranslateKeyCode(input.character)) {
            *keyWait = {.key = PressedKey{code, input.flags & modifiers}, .over = true};
            answer = input.character;
        }
    } else if (input.kind == Kind::Down) {
        keyWait->over = true;
        // The press is delivered where it fell, once the caller has gone on.
        Platform::RunLoop::Get().Post([self = shared_from_this(), input] {
            if (self->view)
                self->OnInput(input);
        });
    }
    return true;
}

std::uint64_t FrameView::DeliverCustomEvent(std::uint32_t id, void* payload) {
    const HeldFrame held(*this);
    if (!hostWindow)
        return 0;
    // Copied before the call, because the handler may destroy the host window that stores it.
    const auto handler = hostWindow->customEventHandler;
    return handler ? handler(id, payload) : 0;
}

// What others do to the view.
void FrameView::OnResized(Platform::Size size) {
    const HeldFrame held(*this);
    if (hostWindow)
        hostWindow->OnViewResized({size.width, size.height});
}

void FrameView::OnChanged(Platform::Change change) {
    const HeldFrame held(*this);
    if (change == Platform::Change::GainedKeys) {
        if (Frame* const frame = held.Get())
            frame->OnBecameKey();
    } else if (change == Platform::Change::LostKeys) {
        if (Frame* const frame = held.Get())
            frame->OnResignedKey();
    } else if (change == Platform::Change::Scale) {
        if (Frame* const frame = held.Get())
            frame->CancelCapture(); // the release that follows is nobody's click
        auto& desktop = *Platform::Desktop::Get();
        const auto mouse = desktop.GetMouse();
        if (view && desktop.FindView(mouse) == view.get()) { // at another point now
            // Screen position less the view's corner: a mouse at (500, 300) over a view at (450,
            // 280) enters at (50, 20).
            const auto rect = view->GetRectOnScreen();
            OnMouseEntered({.at = {mouse.x - rect.x, mouse.y - rect.y}});
        }
    }
    // Tested only now, as the frame's reactions above may have detached the host window.
    if (hostWindow)
        hostWindow->OnViewChanged(change);
}

bool FrameView::MayClose() {
    const HeldFrame held(*this);
    // Without a host window the answer is no.
    return hostWindow && hostWindow->CloseAfterAsking();
}

} // namespace UI::Native
