#include "Platform/Window/X11/X11Desktop.h"

#include "Platform/Base/Screen.h"
#include "Platform/Base/Timer.h"
#include "Platform/Window/DialogProcess.h"
#include "Platform/Window/MenuSession.h"
#include "Platform/Window/TextField.h"
#include "Platform/Window/X11/DragSession.h"
#include "Platform/Window/X11/X11Pasteboard.h"
#include "Platform/Window/X11/X11View.h"

#include <poll.h>
#include <xcb/xcb.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <cstring>
#include <ranges>
#include <utility>

namespace Platform::X11 {

namespace {

using Kind = Input::Kind;

constexpr std::uint32_t doubleClickTime = 400; // milliseconds
constexpr int doubleClickSlack = 4;            // points
constexpr int notch = 120;
constexpr std::chrono::seconds grabPatience(1);
constexpr std::chrono::milliseconds menuTick(40);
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

// For any thread.
constinit std::atomic<ScreenSize> screenSize;

int RoundDown(int pixels, int scale) {
    return pixels >= 0 ? pixels / scale : -((scale - 1 - pixels) / scale);
}

} // namespace

std::unique_ptr<X11Desktop> X11Desktop::Open() {
    auto connection = Connection::Open();
    return connection ? std::unique_ptr<X11Desktop>(new X11Desktop(std::move(connection))) : nullptr;
}

X11Desktop::X11Desktop(std::unique_ptr<Connection> opened)
    : connection(std::move(opened)),
      keyboard(*connection),
      cursors(*connection),
      monitors(*connection),
      selections(*this),
      drops(*this) {
    const std::uint32_t rootEvents = XCB_EVENT_MASK_PROPERTY_CHANGE;
    xcb_change_window_attributes(*connection, connection->GetRoot(), XCB_CW_EVENT_MASK, &rootEvents);
    ReadScale();
    watch = std::make_unique<Watch>(xcb_get_file_descriptor(*connection), [this] {
        RequestService();
        Read();
    });
    RequestService();
    Pasteboard::Replace(std::make_unique<X11Pasteboard>(selections));
    UpdateScreenSize();
    SetMainScreenSizeSource([] { return screenSize.load(); });
}

X11Desktop::~X11Desktop() {
    SetMainScreenSizeSource(nullptr);
    Pasteboard::Replace(nullptr);
}

void X11Desktop::UpdateScreenSize() {
    const Rect bounds = GetMonitors().front().bounds;
    screenSize = {unsigned(bounds.width), unsigned(bounds.height)};
}

Point X11Desktop::GetPoints(Point pixels) const {
    return {RoundDown(pixels.x, scale), RoundDown(pixels.y, scale)};
}

Rect X11Desktop::GetPixels(const Rect& points) const {
    return {points.x * scale, points.y * scale, points.width * scale, points.height * scale};
}

void X11Desktop::ReadScale() {
    const std::string resources =
        connection->GetText(connection->GetRoot(), XCB_ATOM_RESOURCE_MANAGER, XCB_ATOM_STRING);
    constexpr std::string_view name = "Xft.dpi:";
    const auto found = resources.starts_with(name) ? 0 : resources.find("\nXft.dpi:");
    const double dpi = found == std::string::npos
                           ? 0
                           : std::strtod(resources.c_str() + resources.find(':', found) + 1, nullptr);
    const int newScale = dpi >= 144 ? 2 : 1;
    if (std::exchange(scale, newScale) == newScale)
        return;
    for (const WindowID window : std::views::keys(std::map(views))) {
        if (X11View* const view = FindView(window))
            view->OnScaleChanged();
    }
}

void X11Desktop::RequestService() {
    if (std::exchange(isServiceRequested, true))
        return;
    RunLoop::Get().Post([this] { Serve(); }, {}, life);
}

void X11Desktop::Read() {
    while (Event event{xcb_poll_for_event(*connection)}) {
        if (event.GetType() == 0)
            continue; // an error, of a window that is gone
        // Of pointer moves only the last one counts.
        if (event.GetType() == XCB_MOTION_NOTIFY && !events.empty() &&
            events.back().GetType() == XCB_MOTION_NOTIFY &&
            GetInputEvent(events.back()).event == GetInputEvent(event).event &&
            GetInputEvent(events.back()).state == GetInputEvent(event).state)
            events.pop_back();
        events.push_back(std::move(event));
    }
    if (xcb_connection_has_error(*connection))
        Disconnect();
}

void X11Desktop::Serve() {
    isServiceRequested = false;
    Read();
    // Before the work, which may wait for an answer of the user: the rest goes on meanwhile.
    const bool isServed = ServeRelease() || ServeEvent() || ServePaint();
    xcb_flush(*connection);
    Read(); // the server's answers may have brought events, of which the descriptor doesn't tell
    if (isServed || !events.empty())
        RequestService();
}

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

bool X11Desktop::ServeEvent() {
    if (events.empty()) {
        if (isFocusInDoubt)
            SettleFocus();
        if (isHoverInDoubt && !grabber)
            SettleHover();
        return false;
    }
    Event event = std::move(events.front());
    events.pop_front();
    RequestService();
    Handle(event);
    return true;
}

bool X11Desktop::ServePaint() {
    for (const auto& [window, view] : views) {
        if (!view->NeedsPaint())
            continue;
        RequestService();
        view->Paint();
        return true;
    }
    return false;
}

void X11Desktop::Disconnect() {
    watch.reset();
    for (const WindowID window : std::views::keys(std::map(views))) {
        if (X11View* const view = FindView(window))
            view->OnDestroyed();
    }
}

void X11Desktop::AddView(X11View& view) { views[view.GetWindow()] = &view; }

void X11Desktop::RemoveView(X11View& view) {
    std::erase_if(views, [&](const auto& entry) { return entry.second == &view; });
    const auto forget = [&](X11View*& place) { place = place == &view ? nullptr : place; };
    forget(keyView);
    forget(pressed);
    forget(hovered);
    for (TextEdit& edit : textEdits) {
        forget(edit.fieldView);
        forget(edit.owner);
    }
    UpdateBackdrop();
}

X11View* X11Desktop::FindView(WindowID window) const {
    const auto found = views.find(window);
    return found == views.end() ? nullptr : found->second;
}

void X11Desktop::Handle(Event& event) {
    if (keyboard.HandleEvent(event) || selections.HandleEvent(event))
        return;
    if (monitors.HandleEvent(event))
        return UpdateScreenSize();
    switch (event.GetType()) {
    case XCB_KEY_PRESS:
    case XCB_KEY_RELEASE: return HandleKey(event);
    case XCB_BUTTON_PRESS:
    case XCB_BUTTON_RELEASE:
    case XCB_MOTION_NOTIFY:
    case XCB_ENTER_NOTIFY:
    case XCB_LEAVE_NOTIFY: return HandlePointer(event);
    case XCB_FOCUS_IN:
    case XCB_FOCUS_OUT: return HandleFocus(event);
    case XCB_EXPOSE: {
        const auto& exposed = event.As<xcb_expose_event_t>();
        if (X11View* const view = FindView(exposed.window))
            view->OnExposed({exposed.x, exposed.y, exposed.width, exposed.height}, exposed.count == 0);
        return;
    }
    case XCB_CONFIGURE_NOTIFY:
        if (X11View* const view = FindView(event.As<xcb_configure_notify_event_t>().window))
            view->OnConfigured(event);
        return;
    case XCB_DESTROY_NOTIFY:
        if (X11View* const view = FindView(event.As<xcb_destroy_notify_event_t>().window))
            view->OnDestroyed();
        return;
    case XCB_CLIENT_MESSAGE: return HandleMessage(event);
    case XCB_PROPERTY_NOTIFY: return HandleProperty(event);
    default: return;
    }
}

void X11Desktop::HandleMessage(const Event& event) {
    const auto& message = event.As<xcb_client_message_event_t>();
    if ((drag && drag->HandleMessage(event)) || drops.HandleMessage(event) ||
        message.type != connection->GetAtom(Atom::WMProtocols))
        return;
    const AtomID protocol = message.data.data32[0];
    if (protocol == connection->GetAtom(Atom::NetPing)) {
        connection->SendToManager(connection->GetRoot(), message.type,
                                  {protocol, message.data.data32[1], message.window});
    } else if (protocol == connection->GetAtom(Atom::WMDeleteWindow)) {
        if (X11View* const view = FindView(message.window))
            view->GetClient().MayClose();
    }
}

void X11Desktop::HandleProperty(const Event& event) {
    const auto& changed = event.As<xcb_property_notify_event_t>();
    if (changed.window == connection->GetRoot()) {
        if (changed.atom == XCB_ATOM_RESOURCE_MANAGER)
            ReadScale();
    } else if (changed.atom == connection->GetAtom(Atom::NetState)) {
        if (X11View* const view = FindView(changed.window))
            view->OnStateChanged();
    }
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

void X11Desktop::SettleFocus() {
    isFocusInDoubt = false;
    const ReplyPointer<xcb_get_input_focus_reply_t> reply(
        xcb_get_input_focus_reply(*connection, xcb_get_input_focus(*connection), nullptr));
    const WindowID focus = reply && reply->focus > XCB_INPUT_FOCUS_POINTER_ROOT ? reply->focus : 0;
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
    focusRequest =
        xcb_set_input_focus(*connection, XCB_INPUT_FOCUS_PARENT, view.GetWindow(), XCB_CURRENT_TIME).sequence;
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
    if (!keyView || !keyView->IsPopup() || connection->HasManager())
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
    RequestService();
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

bool X11Desktop::WaitFor(const std::function<bool()>& isDone, RunLoop::Clock::duration patience) {
    const auto end = RunLoop::Clock::now() + patience;
    bool isAnswered = false;
    const auto mayEnd = [&] {
        isAnswered = isAnswered || isDone();
        return isAnswered || RunLoop::Clock::now() >= end || xcb_connection_has_error(*connection);
    };
    xcb_flush(*connection);
    RequestService();
    if (RunLoop::IsRunningItem()) {
        const Timer wake([] {}, std::chrono::milliseconds(20)); // or nobody looks at the time
        RunLoop::Get().Wait(mayEnd);
        return isAnswered;
    }
    while (!mayEnd()) {
        Read();
        const auto count =
            std::erase_if(events, [&](const Event& event) { return selections.HandleEvent(event); });
        pollfd descriptor{xcb_get_file_descriptor(*connection), POLLIN, 0};
        if (count == 0)
            poll(&descriptor, 1, 20);
    }
    return isAnswered;
}

std::unique_ptr<View> X11Desktop::OpenWindow(const WindowSpec& spec, ViewClient& client) {
    return std::make_unique<X11View>(*this, client, spec);
}

std::unique_ptr<View> X11Desktop::OpenChild(std::uintptr_t hostWindow, Rect rect, ViewClient& client) {
    auto view = std::make_unique<X11View>(*this, client, WindowSpec{.rect = rect, .borderless = true},
                                          WindowID(hostWindow));
    return view->GetWindow() != 0 ? std::move(view) : nullptr;
}

std::vector<Monitor> X11Desktop::GetMonitors() {
    auto found = monitors.Get();
    for (Monitor& monitor : found) {
        for (Rect* const rect : {&monitor.bounds, &monitor.usable})
            *rect = {rect->x / scale, rect->y / scale, rect->width / scale, rect->height / scale};
    }
    RequestService();
    return found;
}

std::optional<float> X11Desktop::GetRefreshRate(const Rect& rect) {
    const Rect pixels = GetPixels(rect);
    const auto rate = monitors.GetRefreshRate({pixels.x + pixels.width / 2, pixels.y + pixels.height / 2});
    RequestService();
    return rate;
}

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

View* X11Desktop::FindView(Point point) {
    const Rect pixels = GetPixels({point.x, point.y, 0, 0});
    X11View* found = nullptr;
    for (WindowID window = connection->GetRoot(); window != 0;) {
        const ReplyPointer<xcb_translate_coordinates_reply_t> reply(xcb_translate_coordinates_reply(
            *connection,
            xcb_translate_coordinates(*connection, connection->GetRoot(), window, std::int16_t(pixels.x),
                                      std::int16_t(pixels.y)),
            nullptr));
        window = reply ? reply->child : 0;
        if (X11View* const view = FindView(window))
            found = view;
    }
    RequestService();
    return found;
}

std::optional<std::uint32_t> X11Desktop::GetPixel(Point point) {
    const Rect pixels = GetPixels({point.x, point.y, 0, 0});
    const ReplyPointer<xcb_get_image_reply_t> reply(
        xcb_get_image_reply(*connection,
                            xcb_get_image(*connection, XCB_IMAGE_FORMAT_Z_PIXMAP, connection->GetRoot(),
                                          std::int16_t(pixels.x), std::int16_t(pixels.y), 1, 1, ~0u),
                            nullptr));
    RequestService();
    if (!reply || xcb_get_image_data_length(reply.get()) < 4)
        return std::nullopt;
    std::uint32_t color = 0;
    std::memcpy(&color, xcb_get_image_data(reply.get()), 4);
    return color | 0xFF000000u;
}

void X11Desktop::Beep() {
    xcb_bell(*connection, 0);
    RequestService();
}

std::optional<unsigned> X11Desktop::AskMenu(View& view, Point at, const Menu& menu) {
    MenuSession session(*this, view, at, menu);
    char16_t lastKey = 0;
    const auto handler = [&](const Input& input) {
        lastKey = input.kind == Kind::KeyDown ? input.character : char16_t(0);
        session.OnInput(input);
    };
    // Another program may hold the mouse for a moment, as window managers do after a click.
    if (session.IsDone() || !WaitFor([&] { return GrabInput(handler); }, grabPatience))
        return std::nullopt;
    const Question question(*this, [&] { return session.Describe(); });
    const Timer tick([&] { session.OnTick(); }, menuTick);
    const bool isAnswered = view.Wait([&] { return session.IsDone(); });
    GrabInput({});
    if (!isAnswered)
        return std::nullopt;
    static_cast<X11View&>(view).IgnoreReleaseOf(lastKey);
    return session.GetPicked();
}

std::optional<std::string> X11Desktop::AskText(View& view, const TextFieldSpec& spec) {
    TextField field(spec, GetFont());
    const auto fieldView = OpenChild(view.GetNativeHandle(), field.GetRect(), field);
    if (!fieldView)
        return std::nullopt;
    field.SetView(fieldView.get());
    textEdits.push_back({&field, static_cast<X11View*>(fieldView.get()), static_cast<X11View*>(&view)});
    const Question question(*this, [&] { return field.Describe(); });
    lastClick = {}; // a click in the field is the first one
    view.TakeKeys();
    const bool isAnswered = view.Wait([&] { return field.IsDone(); });
    std::erase_if(textEdits, [&](const TextEdit& edit) { return edit.field == &field; });
    RequestService();
    return isAnswered ? field.GetResult() : std::nullopt;
}

// The window that was used last, when none is given.
X11View* X11Desktop::FindOwner(View* owner) const {
    if (owner || keyView)
        return owner ? static_cast<X11View*>(owner) : keyView;
    return views.empty() ? nullptr : views.begin()->second;
}

bool X11Desktop::WaitFor(DialogProcess& dialog, X11View* owner) {
    const auto isDone = [&] { return dialog.IsDone(); };
    return owner ? owner->Wait(isDone) : RunLoop::Get().Wait(isDone);
}

std::optional<unsigned> X11Desktop::AskAlert(View* view, const AlertSpec& alert) {
    X11View* const owner = FindOwner(view);
    DialogProcess dialog(alert, owner ? owner->GetTopLevel() : 0);
    return WaitFor(dialog, owner) ? dialog.GetButton() : std::nullopt;
}

std::optional<std::vector<std::string>> X11Desktop::AskFiles(View* view, const FilePanelSpec& panel) {
    X11View* const owner = FindOwner(view);
    DialogProcess dialog(panel, owner ? owner->GetTopLevel() : 0);
    if (!WaitFor(dialog, owner) || dialog.GetPaths().empty())
        return std::nullopt;
    return dialog.GetPaths();
}

} // namespace Platform::X11
