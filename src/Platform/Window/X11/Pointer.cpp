/*
 * Keeps what is known of the mouse and turns the server's events into input for views. Follow
 * copies place, window, buttons and modifiers from an event; the getters ask the server again once
 * that is older than placeAge. Each button remembers the view that heard its press, so that the
 * release finds it, at once through TakePress or later through Postpone and TakeDueRelease.
 * hovered is the view last told of an entry, and SettleHover corrects it after crossings went
 * elsewhere.
 */
#include "Platform/Window/X11/Pointer.h"

#include "Platform/Window/X11/Keyboard.h"
#include "Platform/Window/X11/X11Desktop.h"
#include "Platform/Window/X11/X11View.h"

#include <xcb/xcb.h>

#include <cstdlib>
#include <utility>

namespace Platform::X11 {

namespace {

using Kind = Input::Kind;

constexpr std::uint32_t doubleClickTime = 400; // milliseconds
constexpr int doubleClickSlack = 4;            // points
constexpr int notch = 120;
constexpr auto recentPress = std::chrono::milliseconds(500);
constexpr auto placeAge = std::chrono::milliseconds(5); // for which the server isn't asked again

enum ButtonNumber : std::uint8_t { Left = 1, Middle, Right, WheelUp, WheelDown, WheelLeft, WheelRight };

// An event's state shows the buttons as they were just before it, so a press lacks its own;
// MakeInput takes that one from the detail instead.
std::uint32_t GetButtonFlags(std::uint16_t state) {
    return (state & XCB_BUTTON_MASK_1 ? InputFlags::LeftButton : 0u) |
           (state & XCB_BUTTON_MASK_2 ? InputFlags::MiddleButton : 0u) |
           (state & XCB_BUTTON_MASK_3 ? InputFlags::RightButton : 0u);
}

} // namespace

bool Pointer::IsPress(const Event& event) {
    const std::uint8_t button = event.AsInput().detail;
    return event.GetType() == XCB_BUTTON_PRESS && (button == Left || button == Right);
}

void Pointer::Follow(const Event& event) {
    const auto& source = event.AsInput();
    time = source.time;
    modifiers = source.state;
    placeTime = RunLoop::Clock::now();
    const std::uint8_t type = event.GetType();
    if (type == XCB_KEY_PRESS || type == XCB_KEY_RELEASE)
        return; // hosts send some without a place
    place = {source.root_x, source.root_y};
    window = source.event;
    if ((type == XCB_BUTTON_PRESS || type == XCB_BUTTON_RELEASE) &&
        (source.detail == Left || source.detail == Right))
        (source.detail == Left ? left : right).isHeld = type == XCB_BUTTON_PRESS;
    if (IsPress(event)) {
        lastPress = placeTime;
        takeBacksLeft = 2;
    }
}

std::optional<Input> Pointer::MakeInput(const Event& event) {
    const auto& source = event.AsInput();
    const std::uint32_t keys = GetModifierFlags(source.state);
    const Point at = desktop.GetPoints({source.event_x, source.event_y});
    switch (event.GetType()) {
    case XCB_MOTION_NOTIFY:
        return Input{.kind = Kind::Move, .at = at, .flags = keys | GetButtonFlags(source.state)};
    case XCB_ENTER_NOTIFY:
    case XCB_LEAVE_NOTIFY: {
        const auto& crossing = event.As<xcb_enter_notify_event_t>();
        // Grabs cause crossings in other modes although the mouse hasn't moved. With the detail
        // Inferior it only went to or came from a window inside this one, so it is still within
        // the view.
        if (crossing.mode != XCB_NOTIFY_MODE_NORMAL || crossing.detail == XCB_NOTIFY_DETAIL_INFERIOR)
            return std::nullopt;
        return Input{.kind = event.GetType() == XCB_ENTER_NOTIFY ? Kind::Enter : Kind::Leave,
                     .at = at,
                     .flags = keys | GetButtonFlags(source.state)};
    }
    default: break;
    }
    const bool isPress = event.GetType() == XCB_BUTTON_PRESS;
    if (source.detail == Left || source.detail == Right) {
        // GetButton tells the two buttons apart by this flag alone, so a left press or release
        // goes without it, even while the right button is held.
        const std::uint32_t flags = keys | (source.detail == Right ? InputFlags::RightButton : 0u);
        if (!isPress)
            return Input{.kind = Kind::Up, .at = at, .flags = flags};
        return Input{.kind = Kind::Down, .at = at, .flags = flags, .clicks = CountClicks(event)};
    }
    // A notch comes as a press and a release; counting both would scroll twice. The middle button
    // ends here too.
    if (!isPress || source.detail < WheelUp || source.detail > WheelRight)
        return std::nullopt;
    const bool isVertical = source.detail <= WheelDown;
    const float steps = source.detail == WheelUp || source.detail == WheelLeft ? notch : -notch;
    return Input{.kind = Kind::Wheel,
                 .at = at,
                 .flags = keys | GetButtonFlags(source.state),
                 .dx = isVertical ? 0 : steps,
                 .dy = isVertical ? steps : 0};
}

// Compares with the press just before, not with the first of the series: three presses 300 ms
// apart at one place give 1, 2 and 3. After ForgetClicks the remembered button is 0, which no
// press has, so the count starts at 1.
int Pointer::CountClicks(const Event& press) {
    const auto& source = press.AsInput();
    const int slack = desktop.GetScale().ToPixels(doubleClickSlack);
    const bool isNext = lastClick.button == source.detail &&
                        source.time - lastClick.time <= doubleClickTime &&
                        std::abs(source.root_x - lastClick.at.x) <= slack &&
                        std::abs(source.root_y - lastClick.at.y) <= slack;
    lastClick = {
        source.detail, source.time, {source.root_x, source.root_y}, isNext ? lastClick.count + 1 : 1};
    return lastClick.count;
}

void Pointer::AskServer() {
    if (RunLoop::Clock::now() - placeTime < placeAge)
        return;
    const Connection& connection = desktop.GetConnection();
    const ReplyPointer<xcb_query_pointer_reply_t> reply(
        xcb_query_pointer_reply(connection, xcb_query_pointer(connection, connection.GetRoot()), nullptr));
    // Waiting for the reply may have brought events into xcb's queue, where the descriptor no
    // longer shows them. That holds without a reply too.
    desktop.RequestService();
    if (!reply)
        return;
    placeTime = RunLoop::Clock::now();
    place = {reply->root_x, reply->root_y};
    window = reply->child;
    modifiers = reply->mask;
}

Point Pointer::GetPlace() {
    AskServer();
    return place;
}

WindowID Pointer::GetWindow() {
    AskServer();
    return window;
}

std::uint16_t Pointer::GetModifiers() {
    AskServer();
    return modifiers;
}

bool Pointer::CountTakeBack() {
    // The time is checked first, so a late call uses up no try.
    return RunLoop::Clock::now() - lastPress < recentPress && takeBacksLeft-- > 0;
}

bool Pointer::IsButtonHeld() const { return left.isHeld || right.isHeld; }

bool Pointer::IsHeldIn(const X11View& view) const {
    return (left.isHeld && left.view == &view) || (right.isHeld && right.view == &view);
}

void Pointer::NotePress(X11View& view, const Input& press) {
    Button& button = GetButton(press);
    button.view = &view;
    button.flags = press.flags;
    button.isReleaseDue = false;
}

bool Pointer::TakePress(const X11View& view, const Input& release) {
    // Clears the view whoever asks: a release over another view still ends the press, but is true
    // only for the view that heard it.
    return std::exchange(GetButton(release).view, nullptr) == &view;
}

void Pointer::Postpone(const Input& release) {
    Button& button = GetButton(release);
    button.isReleaseDue = button.view != nullptr;
}

bool Pointer::IsReleaseDue() const { return left.isReleaseDue || right.isReleaseDue; }

// Gives one release a call, the left one first. Mark and view are cleared before it is handed out,
// so nobody gets it twice. A button whose view was forgotten meanwhile is passed over.
std::optional<Pointer::Release> Pointer::TakeDueRelease() {
    for (Button* const button : {&left, &right}) {
        if (!std::exchange(button->isReleaseDue, false))
            continue;
        if (X11View* const view = std::exchange(button->view, nullptr))
            return Release{*view, button->flags};
    }
    return std::nullopt;
}

bool Pointer::HasCrossedUnheard(const X11View* view, const Event& event) const {
    const std::uint8_t type = event.GetType();
    // Crossings of this mode come when a grab ends, and MakeInput drops them. An entry counts if
    // the view isn't the hovered one, a leave if it is.
    return (type == XCB_ENTER_NOTIFY || type == XCB_LEAVE_NOTIFY) &&
           event.As<xcb_enter_notify_event_t>().mode == XCB_NOTIFY_MODE_UNGRAB &&
           (type == XCB_ENTER_NOTIFY) != (view && view == hovered);
}

bool Pointer::NoteCrossing(X11View& view, bool isEntry) {
    // A late leave from a view that is no longer hovered must not clear the one that is.
    if (isEntry == (hovered == &view))
        return false;
    hovered = isEntry ? &view : nullptr;
    return true;
}

void Pointer::EndGrab() {
    for (Button* const button : {&left, &right})
        button->isReleaseDue = button->view != nullptr;
    DoubtHover();
}

void Pointer::SettleHover() {
    if (!std::exchange(isHoverInDoubt, false))
        return;
    // Makes the next getter ask the server, since the place may date from before the events went
    // elsewhere.
    DoubtPlace();
    auto* const below = static_cast<X11View*>(desktop.FindView(desktop.GetMouse()));
    const auto tell = [&](X11View& view, Kind kind) {
        view.Deliver({.kind = kind, .at = view.GetPoint(place), .flags = GetModifierFlags(modifiers)});
    };
    if (below == hovered)
        return;
    // hovered changes before anyone is told. The old view may react by closing the one below, and
    // Forget then clears hovered; so the entry is sent only if hovered still is that view.
    if (X11View* const old = std::exchange(hovered, below))
        tell(*old, Kind::Leave);
    if (below && hovered == below)
        tell(*below, Kind::Enter);
}

void Pointer::Forget(const X11View& view) {
    for (X11View** const known : {&left.view, &right.view, &hovered})
        *known = *known == &view ? nullptr : *known;
}

} // namespace Platform::X11
