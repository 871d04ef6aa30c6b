/*
 * Keeps the part of a host window that doesn't depend on how its native part is made: rectangle,
 * style, size limits, the frame's binding and the settings entries. Both ways of creating settle
 * windowRect first, then Open calls the derived class's create, and the frame is bound to
 * nativeView and drawContext. handleNativeDestroy is the counterpart: it saves the state and
 * unbinds the frame. Frame and window point at each other, so each change of frame or end of the
 * window clears the frame's pointer first.
 */
#include "Canvas/UI/Native/HostWindow.h"

#include "Canvas/UI/Canvas.h"
#include "Canvas/UI/Frame.h"
#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Native/DisplayGeometry.h"
#include "Canvas/UI/Native/Menu.h"
#include "Canvas/UI/Native/PlatformSupport.h"
#include "VyxBase/Util/ConfigFile.h"

namespace UI::Native {

namespace {

// What the settings keep for each host window.
constexpr const char* geometryValue = "Geometry";
constexpr const char* maximizedValue = "Maximized";
constexpr const char* fullScreenValue = "FullScreen";

} // namespace

HostWindow::HostWindow(Canvas* windowCanvas, const String& windowName, std::unique_ptr<Frame> windowFrame,
                       Util::ConfigFile* windowSettings)
    : Object(windowName),
      canvas(windowCanvas),
      settings(windowSettings),
      codeToken(windowCanvas->GetCodeToken()),
      frame(std::move(windowFrame)) {
    // The canvas must not be null, since its code token was already read above. From here on the
    // frame is never null, and the other methods use it unchecked.
    if (!frame) {
        frame = std::make_unique<Frame>(canvas, Point(), Rect());
        frame->SetName(windowName + " Frame");
    }
    frame->hostWindow = this;
}

HostWindow::~HostWindow() {
    // Cleared first, so that the frame can't reach a half-destroyed window through this pointer
    // while it is deleted.
    frame->hostWindow = nullptr;
    frame.reset();
    menu.reset();
}

// The native part.
void HostWindow::Open(void* parentView, const String& windowTitle, const HostWindowStyle& windowStyle,
                      bool fitToScreen) {
    style = windowStyle;
    // A view inside a host's window is borderless whatever the caller's style says.
    style.borderless |= parentView != nullptr;
    // Only a window of its own is fitted: a view's rectangle is relative to the host's window, not
    // to the screens.
    if (!parentView && fitToScreen)
        windowRect = FitRectToScreens(windowRect);
    create(parentView, windowTitle);
}

void HostWindow::Create(void* parentView, const String& windowTitle, const Rect& rect, bool startMaximized,
                        bool show, const HostWindowStyle& windowStyle, bool fitToScreen) {
    // A second call changes nothing while a native part exists, not even the stored rectangle.
    if (nativeView)
        return;
    windowRect = rect;
    maximized = startMaximized;
    Open(parentView, windowTitle, windowStyle, fitToScreen);
    frame->SetHostWindow(nativeView, drawContext.get());
    if (show && ownsTopLevelWindow)
        Show(true);
    updateClientRect();
}

void HostWindow::CreateRestoringGeometry(void* parentView, const String& windowTitle, const Rect& defaultRect,
                                         bool startMaximized, bool show, const HostWindowStyle& windowStyle,
                                         bool positionOnly, bool fitToScreen) {
    if (nativeView || !settings)
        return;
    const Rect saved = Rect::FromString(settings->GetString(GetSettingsKey(geometryValue), ""));
    windowRect = defaultRect;
    // An empty saved rectangle leaves the default. With positionOnly, a saved 900 x 600 at (100,
    // 80) and a default of 640 x 480 give 640 x 480 at (100, 80).
    if (!saved.IsEmpty())
        windowRect = positionOnly ? Rect::At(saved.GetPosition(), defaultRect.GetSize()) : saved;
    maximized =
        positionOnly ? startMaximized : settings->GetBool(GetSettingsKey(maximizedValue), startMaximized);
    if (!parentView && fitToScreen)
        windowRect = FitRectToScreens(windowRect);
    // The limits come after the fit and so have the last word: a minimum larger than the screen
    // still holds. Open is then told not to fit again, which could undo this.
    windowRect = Rect::At(windowRect.GetPosition(), ApplySizeLimits(windowRect.GetSize()));
    Open(parentView, windowTitle, windowStyle, false);
    updateClientRect();
    frame->SetHostWindow(nativeView, drawContext.get());
    // From now on handleNativeDestroy saves the rectangle. A window opened only through Create
    // never gets this flag and leaves the saved place alone.
    persistGeometry = true;
    if (show)
        Show(true);
}

void HostWindow::handleNativeDestroy() {
    // A slot may delete this window, so the token is taken before the signal, and no member may be
    // touched once it has expired.
    const auto life = GetToken();
    NativeWindowDestroying(this);
    if (life.expired())
        return;
    // In full screen the older entries stay, so that the rectangle of the full screen doesn't
    // replace the window's normal one.
    if (settings && persistGeometry && !IsFullScreen()) {
        settings->SetString(GetSettingsKey(geometryValue), windowRect.ToString());
        settings->SetBool(GetSettingsKey(maximizedValue), IsMaximized());
    }
    SaveFullScreen();
    // Reset only after the state has been saved, so that a native part built later starts afresh.
    visible = maximized = closing = false;
    frame->SetHostWindow(nullptr, nullptr);
}

bool HostWindow::WasFullScreen() const {
    return settings && settings->GetBool(GetSettingsKey(fullScreenValue), false);
}

void HostWindow::SaveFullScreen() {
    if (settings)
        settings->SetBool(GetSettingsKey(fullScreenValue), IsFullScreen());
}

String HostWindow::GetSettingsKey(const char* value) const {
    // For a window named "Mixer" the rectangle is kept under "HostWindowGeometry/Mixer.Geometry".
    // Windows of the same name share their entries.
    return String("%1/%2.%3").Arg("HostWindowGeometry").Arg(GetName()).Arg(value);
}

void HostWindow::SetFrame(std::unique_ptr<Frame> newFrame) {
    // The old frame is unbound from window and native part before the assignment deletes it. The
    // new one must not be null; without a native part it is bound to null until one is created.
    frame->hostWindow = nullptr;
    frame->SetHostWindow(nullptr, nullptr);
    frame = std::move(newFrame);
    frame->hostWindow = this;
    frame->SetHostWindow(nativeView, drawContext.get());
    updateClientRect();
}

void HostWindow::SetMenu(std::unique_ptr<Menu> newMenu) { menu = std::move(newMenu); }

// Limits.
void HostWindow::SetLimit(checked_value<int>& limit, checked_value<int> value) {
    // The present size isn't changed here; that is left to the slots of the signal and to
    // applyMinimumSize.
    limit = value;
    SizeLimitsChanged();
}

void HostWindow::SetMinimumWidth(checked_value<int> width) { SetLimit(minimumWidth, width); }

void HostWindow::SetMinimumHeight(checked_value<int> height) { SetLimit(minimumHeight, height); }

void HostWindow::SetMaximumWidth(checked_value<int> width) { SetLimit(maximumWidth, width); }

void HostWindow::SetMaximumHeight(checked_value<int> height) { SetLimit(maximumHeight, height); }

// Treats width and height separately and skips limits that are unset. With a minimum of 400 and a
// maximum of 300, a width of 350 first grows to 400 and then ends at 300.
Size HostWindow::ApplySizeLimits(Size size) const {
    const auto limit = [](int& extent, checked_value<int> smallest, checked_value<int> largest) {
        if (smallest)
            extent = std::max(extent, *smallest);
        if (largest) // wins over the smallest
            extent = std::min(extent, *largest);
    };
    limit(size.m_xWidth, minimumWidth, maximumWidth);
    limit(size.m_yHeight, minimumHeight, maximumHeight);
    return size;
}

void HostWindow::applyMinimumSize() {
    if (applyingMinimumSize)
        return; // called by the new size
    applyingMinimumSize = true;
    // The guard clears the flag on every way out, including an exception; left set, it would
    // switch off the limits for good.
    const Util::ScopeGuard done([this] { applyingMinimumSize = false; });
    const Size size = ApplySizeLimits(clientRect.GetSize());
    if (size != clientRect.GetSize())
        SetWindowRect(windowRect.left, windowRect.top, size.m_xWidth, size.m_yHeight);
}

} // namespace UI::Native
