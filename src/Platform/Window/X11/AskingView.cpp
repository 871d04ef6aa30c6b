#include "Platform/Window/X11/AskingView.h"

#include "Platform/Window/X11/X11Desktop.h"
#include "Platform/Window/X11/X11View.h"

#include <xcb/xcb.h>

#include <chrono>
#include <utility>

namespace Platform::X11 {

namespace {

constexpr std::chrono::seconds grabPatience(1);
constexpr std::chrono::milliseconds grabInterval(20);

} // namespace

AskingView::AskingView(X11Desktop& itsDesktop) : desktop(itsDesktop), presses(itsDesktop.GetConnection()) {}

void AskingView::Set(X11View* newView, With newKind) {
    kind = newKind;
    if (std::exchange(view, newView) == newView)
        return;
    presses.Enable(view);
    WatchHost(view ? view->GetTopLevel() : 0);
    if (view) {
        view->ForgetOrigin();
        place = view->GetRectOnScreen();
    }
    retry.reset();
    if (isGrabbed) {
        Grab(false);
        desktop.DoubtKeys();
    }
}

// Only the host's window hears of what the window manager does.
void AskingView::WatchHost(WindowID newHost) {
    const auto select = [&](std::uint32_t kinds) {
        if (host != 0 && !desktop.FindView(host)) // our own windows report it anyway
            xcb_change_window_attributes(desktop.GetConnection(), host, XCB_CW_EVENT_MASK, &kinds);
    };
    if (host == newHost)
        return;
    select(XCB_EVENT_MASK_NO_EVENT);
    host = newHost;
    select(XCB_EVENT_MASK_FOCUS_CHANGE | XCB_EVENT_MASK_STRUCTURE_NOTIFY);
}

// A press counts even if the keys don't move: the host's window may have them already.
bool AskingView::HandlePress(const Event& event) {
    if (!presses.IsPress(event))
        return false;
    if (!view || desktop.IsInputGrabbed() || desktop.HasMouse(*view))
        return true; // our own windows hear of it anyway
    // Presses on an on-screen keyboard are for the field.
    Pointer& pointer = desktop.GetPointer();
    pointer.DoubtPlace();
    if (kind == With::List || desktop.GetConnection().IsInside(host, pointer.GetWindow()))
        desktop.EndAsking();
    return true;
}

// A list closes when the host's window moves, or it would stay behind.
void AskingView::HandleMoved(WindowID window) {
    if (!view || window != host || kind != With::List)
        return;
    view->ForgetOrigin();
    if (view->GetRectOnScreen() != place)
        desktop.EndAsking();
}

bool AskingView::Outlasts(WindowID focus) const {
    if (!view || !desktop.IsElsewhereInHost(focus, *view))
        return view && view->HasWindow(focus);
    // Under Wayland nothing else reports a press on the title of the host's window, which closes a list.
    return kind == With::Field || desktop.HasMouse(*view);
}

void AskingView::HoldKeys() { Grab(view && desktop.IsElsewhereInHost(desktop.GetFocus(), *view)); }

void AskingView::HoldKeysAfterMenu() {
    isGrabbed = false;
    HoldKeys();
}

// Needed where the window manager takes the keys back for the host's window whenever one inside it gets them,
// and where the server leaves them there, as it doesn't trust the host.
void AskingView::Grab(bool grab) {
    if (desktop.IsInputGrabbed())
        return;
    const Connection& connection = desktop.GetConnection();
    if (!grab) {
        retry.reset();
        if (std::exchange(isGrabbed, false)) {
            xcb_ungrab_keyboard(connection, XCB_CURRENT_TIME);
            xcb_flush(connection);
        }
        return;
    }
    if (isGrabbed)
        return;
    const ReplyPointer<xcb_grab_keyboard_reply_t> reply(
        xcb_grab_keyboard_reply(connection,
                                xcb_grab_keyboard(connection, false, view->GetWindow(), XCB_CURRENT_TIME,
                                                  XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC),
                                nullptr));
    isGrabbed = reply && reply->status == XCB_GRAB_STATUS_SUCCESS;
    desktop.RequestService();
    if (isGrabbed) {
        retry.reset();
    } else if (!retry) {
        patienceEnd = RunLoop::Clock::now() + grabPatience;
        retry.emplace([this] { AskAgain(); }, grabInterval);
    }
}

// Another program may hold the keyboard for a moment, as window managers do while a shortcut is pressed.
void AskingView::AskAgain() {
    if (RunLoop::Clock::now() < patienceEnd)
        HoldKeys();
    else
        retry.reset();
}

} // namespace Platform::X11
