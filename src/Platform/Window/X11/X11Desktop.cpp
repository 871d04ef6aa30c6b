/*
 * Serves the connection to the X server from the run loop and passes its events to views and
 * helpers. Read moves events from xcb into a queue; Serve, which RequestService posts, does one
 * piece of work a turn: a due release, else an event, else a picture. Code that waits for a reply
 * requests service afterwards, because events may have come along that the descriptor no longer
 * shows. views maps windows to views, and calls into a view may change it.
 */
#include "Platform/Window/X11/X11Desktop.h"

#include "Platform/Base/Screen.h"
#include "Platform/Base/Timer.h"
#include "Platform/Window/X11/DragSession.h"
#include "Platform/Window/X11/X11Pasteboard.h"
#include "Platform/Window/X11/X11View.h"

#include <poll.h>
#include <xcb/xcb.h>
#include <xcb/xcbext.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <ranges>
#include <utility>

namespace Platform::X11 {

namespace {

// For any thread.
constinit std::atomic<ScreenSize> screenSize;

} // namespace

std::unique_ptr<X11Desktop> X11Desktop::Open() {
    auto connection = Connection::Open();
    // Without a connection there is no desktop, so the constructor can use it unchecked.
    return connection ? std::unique_ptr<X11Desktop>(new X11Desktop(std::move(connection))) : nullptr;
}

// Some members get a desktop that isn't finished yet. The constructor of Selections already calls
// GetConnection, so the connection has to be there before it.
X11Desktop::X11Desktop(std::unique_ptr<Connection> opened)
    : connection(std::move(opened)),
      keyboard(*connection),
      cursors(*connection),
      monitors(*connection),
      selections(*this),
      drops(*this),
      pointer(*this),
      asking(*this) {
    // HandleProperty needs these, to hear of new resources and a new work area.
    const std::uint32_t rootEvents = XCB_EVENT_MASK_PROPERTY_CHANGE;
    xcb_change_window_attributes(*connection, connection->GetRoot(), XCB_CW_EVENT_MASK, &rootEvents);
    ReadScale();
    watch = std::make_unique<Watch>(xcb_get_file_descriptor(*connection), [this] {
        RequestService();
        Read();
    });
    // The replies that were waited for above may have brought events before the watch began.
    RequestService();
    Pasteboard::Replace(std::make_unique<X11Pasteboard>(selections));
    SetMainScreenSizeSource([] { return screenSize.load(); });
}

X11Desktop::~X11Desktop() {
    SetMainScreenSizeSource(nullptr);
    // The pasteboard was made with selections, which goes away with this object.
    Pasteboard::Replace(nullptr);
}

Rect X11Desktop::GetPixels(const Rect& points) const {
    // The size is converted by itself, so equal sizes give equal pixels wherever they lie.
    // GetMonitors converts corners instead.
    const Size size = scale.ToPixels(Size{points.width, points.height});
    return {scale.ToPixels(points.x), scale.ToPixels(points.y), size.width, size.height};
}

void X11Desktop::ReadScale() {
    const std::string resources =
        connection->GetText(connection->GetRoot(), XCB_ATOM_RESOURCE_MANAGER, XCB_ATOM_STRING);
    constexpr std::string_view name = "Xft.dpi:";
    // The name counts only at the start of a line, or it could be found inside a longer one. For
    // "Xft.dpi: 144" the number is read from behind the colon, and strtod skips the blank. Without
    // the entry, dpi is 0.
    const auto found = resources.starts_with(name) ? 0 : resources.find("\nXft.dpi:");
    const double dpi = found == std::string::npos
                           ? 0
                           : std::strtod(resources.c_str() + resources.find(':', found) + 1, nullptr);
    const auto present = monitors.Get();
    RequestService();
    // With an editor open, this makes OpenChild read the scale again once none is left.
    mayScaleBeOld = IsEditorOpen();
    const QuarterScale newScale = scaleChoice.Update(dpi, present, mayScaleBeOld);
    const bool isNew = std::exchange(scale, newScale) != newScale;
    // Get never returns an empty list and puts the main monitor first, so front() needs no check.
    const Size screen = scale.ToPoints(Size{present.front().bounds.width, present.front().bounds.height});
    screenSize = {unsigned(screen.width), unsigned(screen.height)};
    if (!isNew)
        return;
    pointer.EndGrab(); // or what the mouse holds would jump
    // Goes through a copy and looks each window up again, since a view may close itself or others
    // when it hears of the scale.
    for (const WindowID window : std::views::keys(std::map(views))) {
        if (X11View* const view = FindView(window))
            view->OnScaleChanged();
    }
}

// Only views in a host count: lists and tool tips stay as hidden views when the editor closes.
bool X11Desktop::IsEditorOpen() const {
    return std::ranges::any_of(std::views::values(views),
                               [](const X11View* view) { return view->IsInHost(); });
}

void X11Desktop::RequestService() {
    // At most one Serve is posted at a time. Serve clears the flag before its work, so a request
    // made during that work leads to another turn.
    if (std::exchange(isServiceRequested, true))
        return;
    RunLoop::Get().Post([this] { Serve(); }, {}, life);
}

void X11Desktop::Read() {
    while (Event event{xcb_poll_for_event(*connection)}) {
        if (event.GetType() == 0)
            continue; // an error, of a window that is gone
        // Only the last of several pointer moves counts.
        if (event.GetType() == XCB_MOTION_NOTIFY && !events.empty() &&
            events.back().GetType() == XCB_MOTION_NOTIFY) {
            // Moves merge only if they are neighbours in the queue with the same window and state;
            // otherwise a move could pass a press, or a change of keys or buttons would be lost.
            const auto& last = events.back().As<xcb_motion_notify_event_t>();
            const auto& next = event.As<xcb_motion_notify_event_t>();
            if (last.event == next.event && last.state == next.state)
                events.pop_back();
        }
        events.push_back(std::move(event));
    }
    if (xcb_connection_has_error(*connection))
        Disconnect();
}

void X11Desktop::Serve() {
    isServiceRequested = false;
    Read();
    // Each requests the next service before its work, so the rest goes on while that waits for the user.
    const bool isServed = ServeRelease() || ServeEvent() || ServePaint();
    // Noted now, because the answer for a picture may come in with the Read below, and then
    // nothing would wake us. HasShownPicture finds it there, and the next turn can paint.
    const bool isPaintHeld = paintAnswer.has_value();
    // Requests collect in xcb's buffer, and those of this turn might otherwise stay there.
    xcb_flush(*connection);
    Read(); // the server's answers may have brought events, which the descriptor doesn't show
    if (isServed || !events.empty() || (isPaintHeld && HasShownPicture()))
        RequestService();
}

bool X11Desktop::ServeEvent() {
    // Doubts are settled only once the queue is empty, since events still waiting in it may settle
    // them by themselves. While there is a grabber, the one about the mouse stays open.
    if (events.empty()) {
        if (isFocusInDoubt)
            SettleFocus();
        if (!grabber)
            pointer.SettleHover();
        return false;
    }
    // Taken off the queue before it is handled, because handling may wait and serve further events
    // meanwhile.
    Event event = std::move(events.front());
    events.pop_front();
    RequestService();
    Handle(event);
    return true;
}

// On a slow line, pictures would pile up in front of everything else, even what the host asks. So only one is
// on its way at a time, and the views take turns.
bool X11Desktop::ServePaint() {
    if (!HasShownPicture())
        return false;
    // Starts behind the view painted last, so one that constantly needs paint can't keep the
    // others waiting. With windows 10, 20 and 30, and 20 painted last, the order is 30, 10, 20. It
    // works even if the last one is gone.
    auto next = views.upper_bound(paintedView);
    for (std::size_t left = views.size(); left > 0; --left, ++next) {
        if (next == views.end())
            next = views.begin();
        if (!next->second->NeedsPaint())
            continue;
        paintedView = next->first;
        RequestService();
        next->second->Paint();
        // The server takes requests in order, so the answer to this small one shows that it has
        // got through the picture before it.
        paintAnswer = xcb_get_input_focus(*connection).sequence;
        return true;
    }
    return false;
}

bool X11Desktop::HasShownPicture() {
    void* answer = nullptr;
    // This also succeeds without an answer after an error, so painting can't stay held by one;
    // free accepts the null.
    if (paintAnswer && xcb_poll_for_reply(*connection, *paintAnswer, &answer, nullptr)) {
        std::free(answer);
        paintAnswer.reset();
    }
    return !paintAnswer;
}

void X11Desktop::Disconnect() {
    watch.reset();
    for (const WindowID window : std::views::keys(std::map(views))) {
        if (X11View* const view = FindView(window))
            view->OnDestroyed();
    }
    isGone = true;
}

void X11Desktop::AddView(X11View& view) { views[view.GetWindow()] = &view; }

void X11Desktop::RemoveView(X11View& view) {
    std::erase_if(views, [&](const auto& entry) { return entry.second == &view; });
    const auto forget = [&](X11View*& place) { place = place == &view ? nullptr : place; };
    // Without a key view the hovered one has the keys. Both checks need these pointers as they
    // were, so they come before the forgetting below.
    if (&view == (keyView ? keyView : pointer.GetHovered())) // which has the keys
        heldKeys.reset();
    if (keyView == &view)
        DoubtKeys();
    forget(keyView);
    forget(lastKeyView);
    pointer.Forget(view);
    // The edits stay in the list; they just no longer point to the view.
    for (TextEdit& edit : textEdits) {
        forget(edit.fieldView);
        forget(edit.owner);
    }
    FollowAsking();
}

// Null for windows that aren't ours and for those whose view is gone, which events still in the
// queue may name.
X11View* X11Desktop::FindView(WindowID window) const {
    const auto found = views.find(window);
    return found == views.end() ? nullptr : found->second;
}

void X11Desktop::Handle(Event& event) {
    // Whoever takes the event first ends its way. Selections claims the property changes of its
    // own window here; the others reach HandleProperty.
    if (keyboard.HandleEvent(event) || selections.HandleEvent(event))
        return;
    if (monitors.HandleEvent(event))
        return ReadScale();
    if (asking.HandlePress(event))
        return;
    switch (event.GetType()) {
    case XCB_KEY_PRESS:
    case XCB_KEY_RELEASE: return HandleKey(event);
    case XCB_KEYMAP_NOTIFY: return HandleKeymap(event);
    case XCB_BUTTON_PRESS:
    case XCB_BUTTON_RELEASE:
    case XCB_MOTION_NOTIFY:
    case XCB_ENTER_NOTIFY:
    case XCB_LEAVE_NOTIFY: return HandlePointer(event);
    case XCB_FOCUS_IN:
    case XCB_FOCUS_OUT: return HandleFocus(event);
    case XCB_EXPOSE: {
        // count tells how many exposures are still to follow, so 0 marks the last of a series.
        const auto& exposed = event.As<xcb_expose_event_t>();
        if (X11View* const view = FindView(exposed.window))
            view->OnExposed({exposed.x, exposed.y, exposed.width, exposed.height}, exposed.count == 0);
        return;
    }
    case XCB_CONFIGURE_NOTIFY: {
        const WindowID window = event.As<xcb_configure_notify_event_t>().window;
        if (X11View* const view = FindView(window))
            view->OnConfigured(event);
        return asking.HandleMoved(window);
    }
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
    // A window manager uses this to see whether a program still responds. It expects the same
    // words back, sent to the root window.
    if (protocol == connection->GetAtom(Atom::NetPing)) {
        connection->SendToManager(connection->GetRoot(), message.type,
                                  {protocol, message.data.data32[1], message.window});
    } else if (protocol == connection->GetAtom(Atom::WMDeleteWindow)) {
        // This is only a request: nothing is destroyed here, and the client is told.
        if (X11View* const view = FindView(message.window))
            view->GetClient().MayClose();
    }
}

void X11Desktop::HandleProperty(const Event& event) {
    const auto& changed = event.As<xcb_property_notify_event_t>();
    if (changed.window == connection->GetRoot()) {
        if (changed.atom == XCB_ATOM_RESOURCE_MANAGER)
            ReadScale();
        // A new work area doesn't read the scale by itself. It only leaves a note for OpenChild,
        // and a note that is already there stays.
        mayScaleBeOld |= changed.atom == connection->GetAtom(Atom::NetWorkArea);
    } else if (changed.atom == connection->GetAtom(Atom::NetState)) {
        if (X11View* const view = FindView(changed.window))
            view->OnStateChanged();
    }
}

// Waits in one of two ways. Within an item of the run loop, the loop goes on running and Serve
// handles events as usual. Otherwise the loop below reads the connection itself and handles only
// what concerns selections.
bool X11Desktop::WaitFor(const std::function<bool()>& isDone, RunLoop::Clock::duration patience) {
    const auto end = RunLoop::Clock::now() + patience;
    bool isAnswered = false;
    const auto mayEnd = [&] {
        // Once isDone was true it isn't asked again, and the result counts even if the time has
        // run out meanwhile.
        isAnswered = isAnswered || isDone();
        return isAnswered || RunLoop::Clock::now() >= end || xcb_connection_has_error(*connection);
    };
    xcb_flush(*connection);
    // Brings in events that were read earlier, and later serves those that the loop below leaves
    // in the queue.
    RequestService();
    if (RunLoop::IsRunningItem()) {
        const Timer wake([] {}, std::chrono::milliseconds(20)); // or nobody looks at the time
        RunLoop::Get().Wait(mayEnd);
        return isAnswered;
    }
    while (!mayEnd()) {
        Read();
        // The other events stay queued in their order, so views hear nothing during this wait.
        const auto count =
            std::erase_if(events, [&](const Event& event) { return selections.HandleEvent(event); });
        pollfd descriptor{xcb_get_file_descriptor(*connection), POLLIN, 0};
        // If an event was just handled, isDone is asked again at once. Otherwise this sleeps until
        // the server sends something, at most 20 ms, so that the time is looked at.
        if (count == 0)
            poll(&descriptor, 1, 20);
    }
    return isAnswered;
}

std::unique_ptr<View> X11Desktop::OpenWindow(const WindowSpec& spec, ViewClient& client) {
    return std::make_unique<X11View>(*this, client, spec);
}

std::unique_ptr<View> X11Desktop::OpenChild(std::uintptr_t hostWindow, Rect rect, ViewClient& client) {
    // With an editor open the scale is left as it is; the first one to open afterwards gets the
    // new one.
    if (mayScaleBeOld && !IsEditorOpen())
        ReadScale();
    auto view = std::make_unique<X11View>(*this, client, WindowSpec{.rect = rect, .borderless = true},
                                          WindowID(hostWindow));
    return view->GetWindow() != 0 ? std::move(view) : nullptr;
}

std::vector<Monitor> X11Desktop::GetMonitors() {
    auto found = monitors.Get();
    for (Monitor& monitor : found) {
        for (Rect* const rect : {&monitor.bounds, &monitor.usable}) {
            // Converts corners, not sizes, so monitors that share an edge in pixels still share it
            // in points.
            const Point first = GetPoints({rect->x, rect->y});
            const Point end = GetPoints({rect->x + rect->width, rect->y + rect->height});
            *rect = {first.x, first.y, end.x - first.x, end.y - first.y};
        }
    }
    RequestService();
    return found;
}

std::optional<float> X11Desktop::GetRefreshRate(const Rect& rect) {
    const Rect pixels = GetPixels(rect);
    // The middle decides when a rectangle lies on two monitors.
    const auto rate = monitors.GetRefreshRate({pixels.x + pixels.width / 2, pixels.y + pixels.height / 2});
    RequestService();
    return rate;
}

View* X11Desktop::FindView(Point point) {
    // No window of the server is below the mouse then, so the search could only find one that
    // something else covers.
    if (point == GetMouse() && pointer.GetWindow() == 0)
        return nullptr;
    const Point pixel = FindPixel(point);
    // The reply names the child that contains the point, which is the next step down, and gives
    // the point relative to the window. The difference from pixel is the window's origin: 500 less
    // 20 is 480.
    const auto ask = [&](WindowID window) {
        return xcb_translate_coordinates(*connection, connection->GetRoot(), window, std::int16_t(pixel.x),
                                         std::int16_t(pixel.y));
    };
    // The way down is mostly the last one. Asked about all of it at once, a slow server answers in one trip.
    const auto lastWay = std::exchange(wayToView, {});
    std::vector<xcb_translate_coordinates_cookie_t> answers;
    std::ranges::transform(lastWay, std::back_inserter(answers), ask);
    std::size_t taken = 0;
    X11View* found = nullptr;
    for (WindowID window = connection->GetRoot(); window != 0;) {
        // An early answer is used only where the way is the same as last time. If that was root,
        // 5, 9 and now is root, 5, 12, two answers are used, 12 is asked anew and the answer for 9
        // is discarded below.
        const bool isAsked = taken < lastWay.size() && lastWay[taken] == window;
        const ReplyPointer<xcb_translate_coordinates_reply_t> reply(
            xcb_translate_coordinates_reply(*connection, isAsked ? answers[taken++] : ask(window), nullptr));
        wayToView.push_back(window);
        // No event reports that the host's window has moved, and whoever asks goes on with the view's place.
        if (reply && found && found->GetWindow() == window)
            found->NoteOrigin({pixel.x - reply->dst_x, pixel.y - reply->dst_y});
        window = reply ? reply->child : 0;
        // Overwritten on the way down, so the innermost view wins; a window inside it that is no
        // view leaves it in place.
        if (X11View* const view = FindView(window))
            found = view;
    }
    // Replies that nobody fetches would stay in xcb's memory.
    for (; taken < answers.size(); ++taken)
        xcb_discard_reply(*connection, answers[taken].sequence);
    RequestService();
    return found;
}

std::optional<std::uint32_t> X11Desktop::GetPixel(Point point) {
    const auto color = connection->GetPixel(FindPixel(point));
    RequestService();
    return color;
}

void X11Desktop::Beep() {
    xcb_bell(*connection, 0);
    RequestService();
}

} // namespace Platform::X11
