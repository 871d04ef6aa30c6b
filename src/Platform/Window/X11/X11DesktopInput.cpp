// Mouse, keys and focus on an X server, and who of our views hears of them.
#include "Platform/Window/TextField.h"
#include "Platform/Window/X11/X11Desktop.h"
#include "Platform/Window/X11/X11View.h"

#include <xcb/xcb.h>

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace Platform::X11 {

namespace {

using Kind = Input::Kind;

constexpr std::uint32_t doubleClickTime = 400; // milliseconds
constexpr int doubleClickSlack = 4;            // points
constexpr int notch = 120;
constexpr auto pointerAge = std::chrono::milliseconds(5); // for which the server isn't asked again

enum Button : std::uint8_t { Left = 1, Middle, Right, WheelUp, WheelDown, WheelLeft, WheelRight };

std::uint32_t GetModifierFlags(std::uint16_t state) {
    return (state & XCB_MOD_MASK_SHIFT ? InputFlags::Shift : 0u) |
           (state & XCB_MOD_MASK_CONTROL ? InputFlags::Command : 0u) |
           (state & XCB_MOD_MASK_1 ? InputFlags::Option : 0u) |
           (state & XCB_MOD_MASK_4 ? InputFlags::Control : 0u);
}

std::uint32_t GetButtonFlags(std::uint16_t state) {
    return (state & XCB_BUTTON_MASK_1 ? InputFlags::LeftButton : 0u) |
           (state & XCB_BUTTON_MASK_2 ? InputFlags::MiddleButton : 0u) |
           (state & XCB_BUTTON_MASK_3 ? InputFlags::RightButton : 0u);
}

// All events of pointer and keys begin alike.
const xcb_button_press_event_t& GetInputEvent(const Event& event) {
    return event.As<xcb_button_press_event_t>();
}

} // namespace

// What a question took away from a view that had heard of the press.
bool X11Desktop::ServeRelease() {
    if (!isReleaseDue || grabber || GetTextEdit())
        return false;
    isReleaseDue = false;
    X11View* const view = std::exchange(pressed, nullptr);
    if (!view)
        return false;
    const Rect rect = view->GetRectOnScreen();
    const Point at = GetPoints(mouse);
    RequestService();
    view->Deliver({.kind = Kind::Up, .at = {at.x - rect.x, at.y - rect.y}, .flags = pressFlags});
    return true;
}

// Nothing for buttons and crossings that nobody hears of.
std::optional<Input> X11Desktop::MakeInput(const Event& event) {
    const auto& source = GetInputEvent(event);
    const std::uint32_t keys = GetModifierFlags(source.state);
    const Point at = GetPoints({source.event_x, source.event_y});
    switch (event.GetType()) {
    case XCB_MOTION_NOTIFY:
        return Input{.kind = Kind::Move, .at = at, .flags = keys | GetButtonFlags(source.state)};
    case XCB_ENTER_NOTIFY:
    case XCB_LEAVE_NOTIFY: {
        const auto& crossing = event.As<xcb_enter_notify_event_t>();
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
        const std::uint32_t flags = keys | (source.detail == Right ? InputFlags::RightButton : 0u);
        if (!isPress)
            return Input{.kind = Kind::Up, .at = at, .flags = flags};
        return Input{.kind = Kind::Down, .at = at, .flags = flags, .clicks = CountClicks(event)};
    }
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

int X11Desktop::CountClicks(const Event& press) {
    const auto& source = GetInputEvent(press);
    const int slack = doubleClickSlack * scale;
    const bool isNext = lastClick.button == source.detail &&
                        source.time - lastClick.time <= doubleClickTime &&
                        std::abs(source.root_x - lastClick.at.x) <= slack &&
                        std::abs(source.root_y - lastClick.at.y) <= slack;
    lastClick = {
        source.detail, source.time, {source.root_x, source.root_y}, isNext ? lastClick.count + 1 : 1};
    return lastClick.count;
}

void X11Desktop::HandlePointer(Event& event) {
    const auto& source = GetInputEvent(event);
    time = source.time;
    mouse = {source.root_x, source.root_y};
    modifiers = source.state;
    pointerTime = RunLoop::Clock::now();
    const bool isPress = event.GetType() == XCB_BUTTON_PRESS;
    const bool isRelease = event.GetType() == XCB_BUTTON_RELEASE;
    if (isPress && source.event == backdrop)
        return SetKeyView(nullptr);
    X11View* const view = FindView(source.event);

    // A press beside the text field ends it, and counts where it fell once the field is gone.
    TextEdit* const edit = GetTextEdit();
    const bool isInField = edit && view == edit->fieldView;
    if (isPress && edit && !isInField && !grabber) {
        edit->field->Accept();
        return events.push_front(std::move(event));
    }

    auto input = MakeInput(event);
    if (!input)
        return;
    const std::uint32_t button =
        input->flags & InputFlags::RightButton ? InputFlags::RightButton : InputFlags::LeftButton;
    if (isPress && input->kind == Kind::Down)
        buttons |= button;
    else if (isRelease)
        buttons &= ~button;
    if (isRelease && pressed && !isInField && (grabber || edit))
        isReleaseDue = true;
    if (grabber) {
        input->at = GetPoints(mouse);
        const auto handler = grabber; // may take itself back
        return handler(*input);
    }
    if (!view || isReleaseDue)
        return;
    const bool isEntry = input->kind == Kind::Enter;
    if (isEntry || input->kind == Kind::Leave) {
        if (isEntry == (hovered == view))
            return; // known, although a menu lay between
        hovered = isEntry ? view : nullptr;
    }
    view->NoteOrigin({source.root_x - source.event_x, source.root_y - source.event_y});
    const auto viewLife = view->GetLife();
    if (input->kind == Kind::Down) {
        X11View* const owner = isInField ? edit->owner : view;
        if (owner && owner->CanTakeKeys())
            GiveKeysTo(*owner);
        if (viewLife.expired())
            return;
        if (!isInField) {
            pressed = view;
            pressFlags = input->flags;
        }
    } else if (isRelease && !isInField) {
        if (std::exchange(pressed, nullptr) != view)
            return; // its press went elsewhere
    }
    view->Deliver(*input);
}

bool X11Desktop::IsRepeatOf(const Event& release) const {
    const auto& source = GetInputEvent(release);
    return !events.empty() && events.front().GetType() == XCB_KEY_PRESS &&
           GetInputEvent(events.front()).detail == source.detail &&
           GetInputEvent(events.front()).time == source.time;
}

void X11Desktop::HandleKey(const Event& event) {
    const auto& source = GetInputEvent(event);
    const bool isPress = event.GetType() == XCB_KEY_PRESS;
    time = source.time;
    modifiers = source.state;
    pointerTime = RunLoop::Clock::now();
    if (!isPress && IsRepeatOf(event))
        return;
    Input input{.kind = isPress ? Kind::KeyDown : Kind::KeyUp,
                .flags = GetModifierFlags(source.state),
                .character = keyboard.GetCharacter(source.detail, source.state),
                .repeat = isPress && heldKeys[source.detail]};
    heldKeys[source.detail] = isPress;
    if (isPress)
        input.text = keyboard.Type(source.detail, source.state);
    if (grabber) {
        const auto handler = grabber;
        return handler(input);
    }
    X11View* const view = FindView(source.event);
    if (!view)
        return;
    if (const TextEdit* const edit = GetTextEdit()) {
        TextField& field = *edit->field; // pasting may wait, while the owner dies
        field.OnInput(input);
        const auto after = std::ranges::find(textEdits, &field, &TextEdit::field);
        if (field.IsDone() && after->owner)
            after->owner->IgnoreReleaseOf(input.character);
        return;
    }
    const auto viewLife = view->GetLife();
    const bool isHandled = view->Deliver(input);
    if (viewLife.expired() || event.IsSent())
        return; // what the host handed on doesn't go back to it
    const bool isHosts = isPress ? !isHandled : hostKeys[source.detail];
    hostKeys[source.detail] = isPress && isHosts;
    auto* const heir = static_cast<X11View*>(view->TakeKeyHeir());
    X11View& leaving = heir ? *heir : *view;
    if (isHosts && leaving.IsInHost())
        LeaveToHost(event, leaving);
}

// To its top-level window alone: those between would hand it on once more.
void X11Desktop::LeaveToHost(const Event& event, X11View& view) const {
    auto copy = event.As<xcb_key_press_event_t>();
    copy.event = view.GetTopLevel();
    copy.child = XCB_WINDOW_NONE;
    xcb_send_event(*connection, false, copy.event, XCB_EVENT_MASK_NO_EVENT,
                   reinterpret_cast<const char*>(&copy));
}

void X11Desktop::HandleFocus(const Event& event) {
    const auto& focus = event.As<xcb_focus_in_event_t>();
    const bool isOld = std::int32_t(event.As<xcb_generic_event_t>().full_sequence - focusRequest) < 0;
    if (isOld || focus.mode == XCB_NOTIFY_MODE_GRAB || focus.mode == XCB_NOTIFY_MODE_UNGRAB ||
        focus.detail == XCB_NOTIFY_DETAIL_POINTER)
        return;
    // The window manager gives the keys to the host before each click in a view, which then takes them back.
    // So nobody hears of a loss until all has been read.
    isFocusInDoubt = true;
}

WindowID X11Desktop::GetFocus() const {
    const ReplyPointer<xcb_get_input_focus_reply_t> reply(
        xcb_get_input_focus_reply(*connection, xcb_get_input_focus(*connection), nullptr));
    return reply && reply->focus > XCB_INPUT_FOCUS_POINTER_ROOT ? reply->focus : 0;
}

void X11Desktop::SettleFocus() {
    isFocusInDoubt = false;
    const WindowID focus = GetFocus();
    X11View* const view = FindView(focus);
    if (const TextEdit* const edit = GetTextEdit();
        edit && edit->owner && view != edit->owner &&
        (focus == 0 || connection->FindTopLevel(focus) != edit->owner->GetTopLevel()))
        edit->field->Accept();
    SetKeyView(view && view->CanTakeKeys() ? view : nullptr);
}

// Nobody tells the views what the pointer did while its events went elsewhere.
void X11Desktop::SettleHover() {
    isHoverInDoubt = false;
    pointerTime = {};
    const Point at = GetMouse();
    auto* const below = static_cast<X11View*>(FindView(at));
    const auto tell = [&](X11View& view, Kind kind) {
        const Rect rect = view.GetRectOnScreen();
        view.Deliver(
            {.kind = kind, .at = {at.x - rect.x, at.y - rect.y}, .flags = GetModifierFlags(modifiers)});
    };
    if (below == hovered)
        return;
    if (X11View* const old = std::exchange(hovered, below))
        tell(*old, Kind::Leave);
    if (below && hovered == below)
        tell(*below, Kind::Enter);
}

void X11Desktop::GiveKeysTo(X11View& view) {
    if (&view != keyView || !view.IsInHost() || isFocusInDoubt)
        RequestKeysFor(view);
}

void X11Desktop::RequestKeysFor(X11View& view) {
    const auto request = [&](std::uint32_t since) {
        focusRequest =
            xcb_set_input_focus(*connection, XCB_INPUT_FOCUS_PARENT, view.GetWindow(), since).sequence;
    };
    // A click may open another program's panel, for which the window manager asks with the click's time. The
    // server ignores that when the keys have moved since then, so inside the host's window they move at the
    // click's time too.
    const WindowID focus = view.IsInHost() ? GetFocus() : 0;
    const bool staysInHost = focus != 0 && connection->FindTopLevel(focus) == view.GetTopLevel();
    if (staysInHost)
        request(time);
    if (!staysInHost || GetFocus() != view.GetWindow())
        request(XCB_CURRENT_TIME);
    // A window that its manager hasn't shown yet can't have them, so the manager is asked, too.
    if (view.IsManaged())
        connection->SendToManager(view.GetWindow(), connection->GetAtom(Atom::NetActiveWindow), {1, time, 0});
    isFocusInDoubt = false;
    RequestService();
    SetKeyView(&view);
}

void X11Desktop::SetKeyView(X11View* view) {
    if (view == keyView)
        return;
    heldKeys.reset();
    hostKeys.reset();
    X11View* const old = std::exchange(keyView, view);
    UpdateBackdrop();
    if (old)
        old->GetClient().OnChanged(Change::LostKeys);
    if (view && keyView == view)
        view->GetClient().OnChanged(Change::GainedKeys);
}

// A list closes when it loses the keys. Without a window manager no press elsewhere takes them away.
void X11Desktop::UpdateBackdrop() {
    if (backdrop != 0)
        xcb_destroy_window(*connection, std::exchange(backdrop, 0));
    if (!keyView || !keyView->IsPopup())
        return;
    const bool isManaged = connection->HasManager();
    RequestService(); // events may have come with the answer
    if (isManaged)
        return;
    constexpr std::uint16_t everywhere = 32767;
    const std::uint32_t attributes[]{true, XCB_EVENT_MASK_BUTTON_PRESS};
    const std::uint32_t place[]{keyView->GetWindow(), XCB_STACK_MODE_BELOW};
    backdrop = xcb_generate_id(*connection);
    xcb_create_window(*connection, 0, backdrop, connection->GetRoot(), 0, 0, everywhere, everywhere, 0,
                      XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT,
                      XCB_CW_OVERRIDE_REDIRECT | XCB_CW_EVENT_MASK, attributes);
    xcb_configure_window(*connection, backdrop, XCB_CONFIG_WINDOW_SIBLING | XCB_CONFIG_WINDOW_STACK_MODE,
                         place);
    xcb_map_window(*connection, backdrop);
    xcb_flush(*connection);
}

View* X11Desktop::GetKeyView() { return keyView; }

bool X11Desktop::GrabInput(InputHandler handler, std::uint32_t cursor) {
    if (!handler) {
        if (std::exchange(grabber, {})) {
            xcb_ungrab_pointer(*connection, XCB_CURRENT_TIME);
            xcb_ungrab_keyboard(*connection, XCB_CURRENT_TIME);
            isReleaseDue = pressed != nullptr;
            isHoverInDoubt = true;
            xcb_flush(*connection); // or the host stays without a mouse for as long as it keeps us waiting
            RequestService();
        }
        return true;
    }
    constexpr std::uint16_t pointerEvents =
        XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE | XCB_EVENT_MASK_POINTER_MOTION;
    const ReplyPointer<xcb_grab_pointer_reply_t> reply(xcb_grab_pointer_reply(
        *connection,
        xcb_grab_pointer(*connection, false, connection->GetRoot(), pointerEvents, XCB_GRAB_MODE_ASYNC,
                         XCB_GRAB_MODE_ASYNC, XCB_WINDOW_NONE, cursor, XCB_CURRENT_TIME),
        nullptr));
    RequestService();
    if (!reply || reply->status != XCB_GRAB_STATUS_SUCCESS)
        return false;
    // Without the keys a menu still serves the mouse.
    const ReplyPointer<xcb_grab_keyboard_reply_t> keys(
        xcb_grab_keyboard_reply(*connection,
                                xcb_grab_keyboard(*connection, false, connection->GetRoot(), XCB_CURRENT_TIME,
                                                  XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC),
                                nullptr));
    grabber = std::move(handler);
    return true;
}

// The one that is still open; a finished one may have to wait for what lies above it on the stack.
X11Desktop::TextEdit* X11Desktop::GetTextEdit() {
    return textEdits.empty() || textEdits.back().field->IsDone() ? nullptr : &textEdits.back();
}

DragSession* X11Desktop::SetDrag(DragSession* newDrag) { return std::exchange(drag, newDrag); }

// Events tell where it is, and in between the server.
void X11Desktop::AskPointer() {
    if (RunLoop::Clock::now() - pointerTime < pointerAge)
        return;
    const ReplyPointer<xcb_query_pointer_reply_t> reply(
        xcb_query_pointer_reply(*connection, xcb_query_pointer(*connection, connection->GetRoot()), nullptr));
    RequestService();
    if (!reply)
        return;
    pointerTime = RunLoop::Clock::now();
    mouse = {reply->root_x, reply->root_y};
    modifiers = reply->mask;
}

Point X11Desktop::GetMouse() {
    AskPointer();
    return GetPoints(mouse);
}

std::uint32_t X11Desktop::GetModifiers() {
    AskPointer();
    return GetModifierFlags(modifiers) | (modifiers & XCB_MOD_MASK_LOCK ? InputFlags::CapsLock : 0u);
}

} // namespace Platform::X11
