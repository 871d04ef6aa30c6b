/*
 * Runs a window or a child view of a host on the desktop by keeping one FrameView and passing the
 * editor's requests to its platform view. create opens the view, then sets limits, owner, client
 * rectangle and draw context; destroy undoes this, and without a view most calls do nothing.
 * Changes come back through OnViewResized and OnViewChanged, which bring windowRect, clientRect
 * and the frame into line. ownsTopLevelWindow separates the two kinds: own windows send key and
 * closing signals, while views in a host leave these to it. Handlers may delete the window, hence
 * the life tokens.
 */
#include "Canvas/UI/Native/Desktop/HostWindowNative.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/MemoryDrawContext.h"
#include "Canvas/UI/Native/Desktop/AccessibilityRoot.h"
#include "Canvas/UI/Native/Desktop/FrameView.h"
#include "Canvas/UI/Native/Desktop/SwirlentOnView.h"
#include "Canvas/UI/Native/SwirlentFallbackImpl.h"
#include "Canvas/UI/UICodeGuard.h"
#include "Platform/Base/RunLoop.h"
#include "Platform/Window/Desktop.h"
#include "VyxBase/Util/ConfigFile.h"

#include <algorithm>
#include <utility>

namespace UI::Native {

namespace {

constexpr float timerFrameRate = 30;

Platform::Rect ToPlatform(const Rect& rect) {
    return {rect.left, rect.top, rect.GetWidth(), rect.GetHeight()};
}

Rect FromPlatform(const Platform::Rect& rect) { return Rect::At(rect.x, rect.y, rect.width, rect.height); }

} // namespace

HostWindowNative::HostWindowNative(Canvas* windowCanvas, const String& windowName,
                                   std::unique_ptr<Frame> windowFrame, Util::ConfigFile* windowSettings)
    : HostWindow(windowCanvas, windowName, std::move(windowFrame), windowSettings) {
    // Limits that change before there is a view do no harm: applySizeLimits returns at once, and
    // create applies them later.
    SizeLimitsChanged.Connect(*this, [this] { applySizeLimits(); });
}

// The class is final, so this virtual call reaches the right destroy even from a destructor. After
// an earlier destroy it finds no view and does nothing.
HostWindowNative::~HostWindowNative() { destroy(true); }

Platform::View* HostWindowNative::GetView() const { return frameView ? frameView->GetView() : nullptr; }

// The native part.
void HostWindowNative::create(void* parentView, const String& newTitle) {
    auto* const desktop = Platform::Desktop::Get();
    if (!desktop)
        return;
    title = newTitle;
    ownsTopLevelWindow = !parentView;
    // The view exists before its platform window because opening takes it as an argument. It
    // becomes a member once opening has worked, so a failure leaves this object without a view.
    const auto newView = std::make_shared<FrameView>(*this);
    if (parentView) {
        newView->Attach(desktop->OpenChild(reinterpret_cast<std::uintptr_t>(parentView),
                                           ToPlatform(windowRect), *newView));
    } else {
        newView->Attach(desktop->OpenWindow({.rect = ToPlatform(windowRect),
                                             .title = title.GetBytes(),
                                             .borderless = style.borderless,
                                             .ignoresInput = style.ignoresInput,
                                             .utility = style.utility,
                                             .resizable = style.resizable,
                                             .minimizeButton = style.minimizeButton,
                                             .maximizeButton = style.maximizeButton,
                                             .closeButton = style.closeButton},
                                            *newView));
    }
    if (!newView->GetView()) {
        ownsTopLevelWindow = false;
        return;
    }
    // From here on GetView works, which the steps below rely on: limits and client rectangle would
    // be skipped without it, and createDrawContext dereferences it.
    frameView = newView;
    nativeView = newView.get();
    applySizeLimits();
    applyOwner();
    frame->SetContentOffset({});
    updateClientRect();
    createDrawContext();
    if (accessible)
        frame->SetAccessibilityRoot(MakeAccessibilityRoot(*frame));
}

// Tries OpenGL first if it is asked for. Should that fail, the code falls through to the memory
// context, and as the mode isn't Off either, animations then run on the fallback at
// timerFrameRate.
void HostWindowNative::createDrawContext() {
    const String contextName = GetName() + " Memory DrawContext";
    if (smoothAnimationMode == SmoothAnimationMode::OpenGL) {
        if (auto engine = Swirlent::InitializeSwirlentOnView(*GetView(), codeToken)) {
            // Ownership moves to swirlent in the next line, so the plain pointer has to be taken
            // before.
            swirlentOnView = engine.get();
            swirlent = std::move(engine);
            drawContext = std::make_unique<OffscreenMemoryDrawContext>(contextName);
            return;
        }
    }
    drawContext = std::make_unique<MemoryDrawContext>(contextName);
    if (smoothAnimationMode != SmoothAnimationMode::Off)
        swirlent = std::make_unique<SwirlentFallbackImpl>(*drawContext, *this, timerFrameRate);
}

void HostWindowNative::updateSwirlentView() {
    if (swirlentOnView)
        swirlentOnView->UpdateView();
}

void HostWindowNative::destroy(bool) {
    if (!frameView)
        return;
    // handleNativeDestroy can lead to the deletion of this object or to a nested destroy, so both
    // are checked before members are touched again.
    const auto life = GetToken();
    handleNativeDestroy();
    if (life.expired() || !frameView)
        return;
    ownsTopLevelWindow = false;
    nativeView = nullptr;
    // This points at the object that swirlent owns and would dangle after the reset below.
    swirlentOnView = nullptr;
    swirlent.reset();
    // The member is empty before Detach runs, so a call that comes back from there finds no view
    // and returns.
    std::exchange(frameView, nullptr)->Detach();
}

// An own window goes through CloseNow, so that Closed is sent. A view in a host is just taken down
// without that signal.
void HostWindowNative::DetachNativeWindow() {
    if (ownsTopLevelWindow)
        CloseNow();
    else
        destroy(true);
}

// Closing.
void HostWindowNative::Close() {
    // The order matters: a view in a host returns before closing is set. For an own window the
    // flag turns a second Close into nothing while the first is still waiting.
    if (!GetOwnWindow() || std::exchange(closing, true))
        return;
    const auto guard = codeToken ? std::make_shared<UICodeGuard>(codeToken) : nullptr;
    // Posted rather than done here, so that the view isn't torn down beneath a caller that may be
    // in the middle of its own event. The closure captures this, which is why the life token goes
    // with it.
    Platform::RunLoop::Get().Post([this] { CloseNow(); }, guard, GetToken());
}

// Returns true if the window was closed here. False means a veto, or that a handler has deleted
// the window or taken its view away already.
bool HostWindowNative::CloseAfterAsking() {
    const auto life = GetToken();
    // Reset for each request, so that an earlier veto doesn't count again.
    closeVetoed = false;
    CloseRequested();
    if (life.expired() || closeVetoed)
        return false;
    closing = true;
    Closing(this);
    if (life.expired() || !frameView)
        return false;
    CloseNow();
    return true;
}

// Closes without asking. The check for a view keeps a later call from sending Closed again, and
// Closed comes last because its handlers may delete the window.
void HostWindowNative::CloseNow() {
    if (!frameView)
        return;
    const auto life = GetToken();
    closing = true;
    destroy(false);
    if (!life.expired())
        Closed(this);
}

// What others do to the view.
void HostWindowNative::OnViewResized(Size size) {
    // Limits are applied here for resizable views in a host, while an own window has given its
    // limits to the platform. With limits of 400 to 800, a host's width of 1000 is set back to
    // 800. A width of 300 gives a windowRect of 400, but the view stays at 300.
    const Size allowed = !ownsTopLevelWindow && style.resizable ? ApplySizeLimits(size) : size;
    if (ownsTopLevelWindow)
        windowRect = GetNativeWindowRect();
    else
        windowRect = Rect::At(FromPlatform(GetView()->GetRect()).GetPosition(), allowed);
    // A view too small is cut off and stays as it is: hosts that open their window pass through such sizes,
    // and an answer would come after the size that they stay at.
    if (size.m_xWidth > allowed.m_xWidth || size.m_yHeight > allowed.m_yHeight)
        GetView()->SetRect(ToPlatform(windowRect));
    updateClientRect();
}

void HostWindowNative::OnViewChanged(Platform::Change change) {
    using Platform::Change;
    switch (change) {
    case Change::Moved:
        updateSwirlentView();
        if (!ownsTopLevelWindow) { // hosts put views in the middle of their place
            // The size is kept, not read from the view, because a view that is cut off is smaller
            // than windowRect.
            windowRect = Rect::At(FromPlatform(GetView()->GetRect()).GetPosition(), windowRect.GetSize());
            break;
        }
        windowRect = GetNativeWindowRect();
        updateClientRect();
        Moved();
        break;
    case Change::Scale:
        if (ownsTopLevelWindow) // it hasn't moved, but its place in points has changed
            clientRect = windowRect = GetNativeWindowRect();
        updateSwirlentView();
        // At a new scale everything drawn so far has the wrong resolution, so the whole frame is
        // invalidated, even at an unchanged size in points.
        frame->InvalidateRect(nullptr, Rect::At({}, frame->GetSize()), true);
        break;
    case Change::GainedKeys:
        if (ownsTopLevelWindow)
            BecameKey();
        break;
    case Change::LostKeys:
        if (ownsTopLevelWindow)
            ResignedKey();
        break;
    case Change::FullScreen:
        // Asked after the change, so this is the case of entering full screen. Leaving it just
        // sends the signal.
        if (IsFullScreen())
            frame->deliverMouseEntered();
        FullScreenChanged();
        break;
    case Change::Destroyed:
        // The platform view has gone by itself. An own window still tells others through Closed; a
        // view in a host is cleaned up silently.
        if (ownsTopLevelWindow)
            CloseNow();
        else
            destroy(false);
        break;
    }
}

// Place and size.
void HostWindowNative::updateClientRect() {
    if (!frameView)
        return;
    clientRect = windowRect;
    updateSwirlentView();
    // The frame lies at its own origin, so a mere move needs no new layout. Setting its size can
    // run other code, and callers that go on afterwards check their life token.
    if (frame->GetSize() != clientRect.GetSize())
        frame->SetFrameRectFromHost(Rect::At({}, clientRect.GetSize()));
}

// For own windows. Empty sizes and an unchanged rectangle are ignored.
void HostWindowNative::SetWindowRect(int x, int y, int width, int height) {
    auto* const window = GetOwnWindow();
    if (!window || width < 1 || height < 1 || windowRect == Rect::At(x, y, width, height))
        return;
    if (const auto monitors = Platform::Desktop::Get()->GetMonitors(); !monitors.empty()) {
        const auto& usable = monitors.front().usable;
        // Each axis is fitted alone to the first monitor. If 1920 by 1040 is usable at 0, 0, a
        // request for 2500 by 900 at 100, 50 becomes 1920 by 900 at 0, 50.
        if (width > usable.width) {
            width = usable.width;
            x = usable.x;
        }
        if (height > usable.height) {
            height = usable.height;
            y = usable.y;
        }
    }
    windowRect = Rect::At(x, y, width, height);
    window->SetRect(ToPlatform(windowRect));
    const auto life = GetToken();
    updateClientRect();
    if (!life.expired())
        applyMinimumSize();
}

// The counterpart of SetWindowRect for views in a host: there is no fitting to a monitor, but a
// resizable view is held to the size limits.
void HostWindowNative::SetViewRect(const Rect& rect) {
    auto* const view = GetView();
    if (!view || ownsTopLevelWindow)
        return;
    const Size size = style.resizable ? ApplySizeLimits(rect.GetSize()) : rect.GetSize();
    windowRect = Rect::At(rect.GetPosition(), size);
    view->SetRect(ToPlatform(windowRect));
    updateClientRect();
}

// In screen coordinates for both kinds of window, and empty without a view.
Rect HostWindowNative::GetNativeWindowRect() const {
    const auto* const view = GetView();
    return view ? FromPlatform(view->GetRectOnScreen()) : Rect();
}

Point HostWindowNative::GetPosition() const {
    return GetView() ? GetNativeWindowRect().GetPosition() : Point();
}

void HostWindowNative::applySizeLimits() {
    auto* const view = GetView();
    if (!view)
        return;
    // Equal lower and upper limits pin an own window to its present size. In a host nothing is
    // pinned, as the host decides.
    if (!style.resizable) {
        const Platform::Size size{windowRect.GetWidth(), windowRect.GetHeight()};
        if (ownsTopLevelWindow)
            view->SetLimits(size, size);
        return;
    }
    // A limit needs both dimensions: a minimum width of 400 without a minimum height sets no
    // minimum at all.
    const auto combine = [](checked_value<int> width, checked_value<int> height) {
        return width && height ? std::optional(Platform::Size{*width, *height}) : std::nullopt;
    };
    view->SetLimits(combine(minimumWidth, minimumHeight), combine(maximumWidth, maximumHeight));
}

// With force, the limits are applied again even if the flag stays the same. A borderless window
// just stores the flag here.
void HostWindowNative::SetResizable(bool resizable, bool force) {
    if (style.resizable == resizable && !force)
        return;
    style.resizable = resizable;
    if (!style.borderless)
        applySizeLimits();
}

// State.
void HostWindowNative::applyOwner() {
    auto* const window = GetOwnWindow();
    if (const auto below = window ? FrameView::Find(ownerView) : nullptr)
        window->SetOwner(below->GetView());
}

void HostWindowNative::SetOwnerView(void* newOwner) {
    ownerView = newOwner;
    applyOwner();
}

// Does nothing for a view in a host or a window that is already visible.
void HostWindowNative::Show(bool activate) {
    auto* const window = GetOwnWindow();
    if (!window || visible)
        return;
    applyOwner();
    visible = true;
    const auto life = GetToken();
    window->Show(true);
    OrderFront();
    if (activate && frameView)
        GetView()->TakeKeys();
    // Brings back the full screen state that was saved. As this toggles, a window that is already
    // full screen has to be left out.
    if (!life.expired() && GetView() && WasFullScreen() && !IsFullScreen())
        ToggleFullScreen();
}

void HostWindowNative::Hide() {
    if (!GetView() || !std::exchange(visible, false))
        return;
    GetView()->Show(false);
}

// Show does nothing for a visible window, so raising and taking the keys are done here as well.
void HostWindowNative::BringToFront(bool show, bool activate) {
    const auto life = GetToken();
    if (show)
        Show(activate);
    if (life.expired())
        return;
    OrderFront();
    if (activate && GetView())
        GetView()->TakeKeys();
}

void HostWindowNative::SendToBack(bool show, bool makeKey) {
    const auto life = GetToken();
    if (show)
        Show(makeKey);
    if (!life.expired() && makeKey && GetView())
        GetView()->TakeKeys();
    // Lowering has to come last, because Show raises the window.
    if (!life.expired() && GetView())
        GetView()->Lower();
}

void HostWindowNative::OrderFront() {
    if (auto* const view = GetView())
        view->Raise();
}

bool HostWindowNative::IsMaximized() const { return GetView() && GetView()->IsMaximized(); }

void HostWindowNative::SetMaximized(bool maximize) {
    if (GetView() && IsMaximized() != maximize)
        GetView()->Maximize(maximize);
}

void HostWindowNative::Minimize() {
    if (auto* const window = GetOwnWindow())
        window->Minimize(true);
}

void HostWindowNative::Unminimize() {
    if (auto* const window = GetOwnWindow())
        window->Minimize(false);
}

bool HostWindowNative::IsFullScreen() const { return GetView() && GetView()->IsFullScreen(); }

void HostWindowNative::ToggleFullScreen() {
    if (!GetView())
        return;
    // Handlers of the change may delete the window, so the new state is saved only if it is still
    // there.
    const auto life = GetToken();
    GetView()->SetFullScreen(!IsFullScreen());
    if (!life.expired())
        SaveFullScreen();
}

bool HostWindowNative::IsMainWindow() const { return GetView() && GetView()->HasKeys(); }

// The title is stored at creation even in a host, but is given out just for own windows.
String HostWindowNative::GetTitle() const { return GetOwnWindow() ? title : String(""); }

void HostWindowNative::SetTitle(const String& newTitle, bool) {
    if (auto* const window = GetOwnWindow()) {
        title = newTitle;
        window->SetTitle(title.GetBytes());
    }
}

// The desktop's windows show no file.
void HostWindowNative::SetRepresentedFile(const FilePath&) {}

// Painting.
float HostWindowNative::GetScaleFactor() const { return GetView() ? GetView()->GetScale() : 1; }

std::optional<float> HostWindowNative::GetRefreshRate() const {
    return GetView() ? GetView()->GetRefreshRate() : std::nullopt;
}

void HostWindowNative::InvalidateRect(const Rect& rect) {
    if (auto* const view = GetView())
        view->Invalidate(ToPlatform(rect));
}

// Passes the frame's invalid rectangles on one by one, so the parts between them needn't be
// painted.
void HostWindowNative::RequestRedraw() {
    for (const Rect& rect : frame->GetInvalidRegion())
        InvalidateRect(rect);
}

bool HostWindowNative::IsMouseInside() const { return frameView && frameView->IsMouseInside(); }

} // namespace UI::Native
