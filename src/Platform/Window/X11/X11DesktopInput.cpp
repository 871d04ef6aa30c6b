// Mouse, keys and focus on an X server, and which of our views hear of them.
#include "Platform/Window/TextField.h"
#include "Platform/Window/X11/X11Desktop.h"
#include "Platform/Window/X11/X11View.h"

#include <xcb/xcb.h>

#include <algorithm>
#include <ranges>
#include <utility>

namespace Platform::X11 {

using Kind = Input::Kind;

// Delivers a release that a question or a new scale kept from a view that had heard of the press.
bool X11Desktop::ServeRelease() {
    if (grabber || GetTextEdit())
        return false;
    const auto release = pointer.TakeDueRelease();
    if (!release)
        return false;
    const Point at = release->view.GetPoint(pointer.GetPlace());
    RequestService();
    release->view.Deliver({.kind = Kind::Up, .at = at, .flags = release->flags});
    return true;
}

void X11Desktop::HandlePointer(Event& event) {
    pointer.Follow(event);
    const auto& source = event.AsInput();
    const bool isPress = Pointer::IsPress(event);
    X11View* const view = FindView(source.event);
    for (X11View* const other : std::views::values(views)) {
        if (other->IsLeaving() && !pointer.IsHeldIn(*other))
            other->Unmap();
    }

    // A press beside the text field ends it, and counts where it fell once the field is gone.
    TextEdit* const edit = GetTextEdit();
    const bool isInField = edit && view == edit->fieldView;
    if (isPress && edit && !isInField && !grabber) {
        edit->field->Accept();
        return events.push_front(std::move(event));
    }

    if (!edit && pointer.HasCrossedUnheard(view, event)) // the end of a text field settles it anyway
        pointer.DoubtHover();
    auto input = pointer.MakeInput(event);
    if (!input)
        return;
    const bool isRelease = input->kind == Kind::Up;
    if (isRelease && !isInField && (grabber || edit))
        pointer.Postpone(*input);
    if (grabber) {
        const X11View* const menu = FindView(source.child);
        input->at = GetPointOnScreen({source.root_x, source.root_y}, menu ? menu : pointer.GetHovered());
        const auto handler = grabber; // may take itself back
        return handler(*input);
    }
    if (!view || (pointer.IsReleaseDue() && !isInField && input->kind != Kind::Wheel))
        return;
    // The field lies in its owner, which the mouse doesn't leave for it.
    const bool isEntry = input->kind == Kind::Enter;
    if (input->kind == Kind::Leave && !keyView) // only the mouse brought keys here, and now takes them along
        ownKeys.reset();
    if ((isEntry || input->kind == Kind::Leave) && !isInField && !pointer.NoteCrossing(*view, isEntry))
        return;
    if (view->IsPopup() && !view->IsVisible() && !isEntry && input->kind != Kind::Leave) {
        if (isRelease) // of the press that has closed it
            pointer.TakePress(*view, *input);
        return;
    }
    view->NoteOrigin({source.root_x - source.event_x, source.root_y - source.event_y});
    const auto viewLife = view->GetLife();
    if (isPress) {
        X11View* const owner = isInField ? edit->owner : view;
        if (owner && owner->CanTakeKeys())
            GiveKeysTo(*owner);
        if (viewLife.expired())
            return;
        pointer.Follow(event); // or after a long wait for the server, what is held now would count
        if (!isInField)
            pointer.NotePress(*view, *input);
    } else if (isRelease && !isInField && !pointer.TakePress(*view, *input)) {
        return; // its press went elsewhere
    }
    view->Deliver(*input);
}

bool X11Desktop::IsRepeatOf(const Event& release) const {
    const auto& source = release.AsInput();
    return !events.empty() && events.front().GetType() == XCB_KEY_PRESS &&
           events.front().AsInput().detail == source.detail && events.front().AsInput().time == source.time;
}

void X11Desktop::HandleKey(const Event& event) {
    const auto& source = event.AsInput();
    const bool isPress = event.GetType() == XCB_KEY_PRESS;
    pointer.Follow(event);
    if (!isPress && IsRepeatOf(event))
        return;
    const bool wasHeld = heldKeys[source.detail];
    Input input{.kind = isPress ? Kind::KeyDown : Kind::KeyUp,
                .flags = GetModifierFlags(source.state),
                .character = keyboard.GetCharacter(source.detail, source.state),
                .repeat = isPress && wasHeld};
    heldKeys[source.detail] = isPress;
    const bool wasOwn = ownKeys[source.detail];
    if (!event.IsSent()) // the host knows what it hands on
        ownKeys[source.detail] = isPress;
    if (isPress)
        input.text = keyboard.Type(source.detail, source.state);
    if (grabber) {
        const auto handler = grabber;
        return handler(input);
    }
    X11View* const focused = FindFocused(source.event);
    if (focused && !event.IsSent() && IsHiddenByHost(*focused, event))
        return GiveKeysToHost(event, *focused);
    pointer.Follow(event); // or after a long wait for the server, what is held now would count
    X11View* const view = FindKeyView(source.event);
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
    const bool isOthers = !isPress && !wasHeld; // a dialog had the press, for instance
    const bool isHandled = isOthers || view->Deliver(input);
    if (viewLife.expired() || event.IsSent())
        return; // what the host handed on doesn't go back to it
    const bool isHosts = isPress ? !isHandled : !wasOwn;
    auto* const heir = static_cast<X11View*>(view->TakeKeyHeir());
    X11View& leaving = heir ? *heir : *view;
    if (isHosts && leaving.IsInHost()) {
        ownKeys.reset(source.detail);
        LeaveToHost(event, leaving);
    }
}

// Comes with the mouse, which may have been elsewhere when a key was released.
void X11Desktop::HandleKeymap(const Event& event) {
    const auto& held = event.As<xcb_keymap_notify_event_t>().keys; // from the eighth on
    for (std::size_t key = 8; key < heldKeys.size(); ++key)
        heldKeys[key] = heldKeys[key] && (held[key / 8 - 1] >> key % 8 & 1);
}

// The host may hide a window of its own around the view, which no event reports. An answer that is younger
// than the key holds for it, too: on a slow line, a held key repeats faster than the server answers.
bool X11Desktop::IsHiddenByHost(const X11View& view, const Event& key) {
    const bool isAnswered = std::int32_t(key.As<xcb_generic_event_t>().full_sequence - shownRequest) < 0;
    if (!view.IsInHost() || (isAnswered && shownWindow == view.GetWindow()))
        return false;
    const auto question = xcb_get_window_attributes(*connection, view.GetWindow());
    const ReplyPointer<xcb_get_window_attributes_reply_t> reply(
        xcb_get_window_attributes_reply(*connection, question, nullptr));
    const bool isHidden = reply && reply->map_state != XCB_MAP_STATE_VIEWABLE;
    shownWindow = isHidden ? 0 : view.GetWindow();
    shownRequest = question.sequence;
    return isHidden;
}

// Also called for the key's release, which may have been sent here before the keys could move.
void X11Desktop::GiveKeysToHost(const Event& key, X11View& view) {
    xcb_set_input_focus(*connection, XCB_INPUT_FOCUS_PARENT, view.GetTopLevel(), key.AsInput().time);
    LeaveToHost(key, view);
    EndAsking();
    SetKeyView(nullptr);
}

// Sends the key to the host's top-level window alone: those in between would hand it on once more.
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

// Window managers know the host's window alone. So an open list leaves the keys there.
X11View& X11Desktop::GetFocusView(X11View& view) const {
    X11View* const owner = view.IsPopup() ? FindView(view.GetOwnerWindow()) : nullptr;
    return owner ? *owner : view;
}

X11View* X11Desktop::FindFocused(WindowID focus) const {
    const auto found = std::ranges::find_if(std::views::values(views),
                                            [&](const X11View* view) { return view->HasWindow(focus); });
    return found == std::views::values(views).end() ? nullptr : *found;
}

bool X11Desktop::IsElsewhereInHost(WindowID focus, X11View& view) const {
    return !view.HasWindow(focus) && connection->IsInside(focus, view.GetTopLevel());
}

bool X11Desktop::HasMouse(const X11View& view) const {
    const WindowID window = view.GetWindow();
    return connection->IsMouseIn(window) ||
           (keyView && keyView->GetOwnerWindow() == window && connection->IsMouseIn(keyView->GetWindow()));
}

X11View* X11Desktop::FindKeyView(WindowID window) const {
    X11View* const view = FindFocused(window);
    return keyView && keyView->IsVisible() && &GetFocusView(*keyView) == view ? keyView : view;
}

void X11Desktop::SettleFocus() {
    FollowAsking(); // a list may hide by itself, and a field may end below another question
    isFocusInDoubt = false;
    const WindowID focus = GetFocus();
    if (AreTakenAfterPress(focus)) {
        RequestKeysFor(*keyView);
        return DoubtKeys(); // the host's window may be closing
    }
    if (asking.Outlasts(focus))
        return asking.HoldKeys();
    if (const TextEdit* const edit = GetTextEdit())
        edit->field->Accept();
    X11View* const view = FindKeyView(focus);
    SetKeyView(view && view->CanTakeKeys() ? view : nullptr);
}

// Some desktops give the keys to the host's window a moment after the press with which a view took them.
bool X11Desktop::AreTakenAfterPress(WindowID focus) {
    X11View* const view = keyView ? &GetFocusView(*keyView) : nullptr;
    return view && IsElsewhereInHost(focus, *view) && pointer.CountTakeBack() &&
           HasMouse(*view); // or the user has gone on there
}

void X11Desktop::GiveKeysTo(X11View& view) {
    if (&view != keyView || !GetFocusView(view).IsInHost() || isFocusInDoubt || asking.AreKeysGrabbed())
        RequestKeysFor(view);
}

void X11Desktop::RequestKeysFor(X11View& view) {
    X11View& source = GetFocusView(view);
    const auto request = [&](std::uint32_t since) {
        focusRequest =
            xcb_set_input_focus(*connection, XCB_INPUT_FOCUS_PARENT, source.GetKeyWindow(), since).sequence;
    };
    // A click may open another program's panel, for which the window manager requests the keys with the
    // click's time. The server ignores that when the keys have moved since then, so inside the host's window
    // they move as if before the click. When they have moved at the click already, the manager is just giving
    // them to the host, whose toolkit may take them once more.
    const WindowID focus = source.IsInHost() ? GetFocus() : 0;
    bool staysInHost = connection->IsInside(focus, source.GetTopLevel());
    if (!staysInHost) {
        source.ForgetTopLevel();
        staysInHost = connection->IsInside(focus, source.GetTopLevel());
    }
    if (staysInHost)
        request(pointer.GetTime() - 1);
    if (!staysInHost || GetFocus() != source.GetKeyWindow())
        request(XCB_CURRENT_TIME);
    // A window that its manager hasn't shown yet can't have the keys, so the manager is asked, too.
    if (source.IsManaged())
        connection->SendToManager(source.GetWindow(), connection->GetAtom(Atom::NetActiveWindow),
                                  {1, pointer.GetTime(), 0});
    isFocusInDoubt = false;
    RequestService();
    SetKeyView(&view);
    asking.HoldKeys();
}

void X11Desktop::SetKeyView(X11View* view) {
    if (view == keyView)
        return;
    if (keyView) // otherwise the view may know of a key that is still held
        heldKeys.reset();
    X11View* const old = std::exchange(keyView, view);
    if (view)
        lastKeyView = &GetFocusView(*view);
    FollowAsking();
    if (old)
        old->GetClient().OnChanged(Change::LostKeys);
    if (view && keyView == view)
        view->GetClient().OnChanged(Change::GainedKeys);
}

void X11Desktop::FollowAsking() {
    if (const TextEdit* const edit = GetTextEdit())
        return asking.Set(edit->owner, AskingView::With::Field);
    const bool hasList = keyView && keyView->IsPopup() && keyView->IsVisible();
    asking.Set(hasList ? &GetFocusView(*keyView) : nullptr, AskingView::With::List);
}

void X11Desktop::EndAsking() {
    if (const TextEdit* const edit = GetTextEdit())
        edit->field->Accept();
    else if (keyView && keyView->IsPopup())
        SetKeyView(FindView(keyView->GetOwnerWindow()));
}

View* X11Desktop::GetKeyView() { return keyView; }

bool X11Desktop::GrabInput(InputHandler handler, const X11View* view, std::uint32_t cursor) {
    if (!handler) {
        if (std::exchange(grabber, {})) {
            xcb_ungrab_pointer(*connection, XCB_CURRENT_TIME);
            xcb_ungrab_keyboard(*connection, XCB_CURRENT_TIME);
            asking.HoldKeysAfterMenu();
            pointer.EndGrab();
            xcb_flush(*connection); // or the host stays without a mouse for as long as it keeps us waiting
            RequestService();
        }
        return true;
    }
    constexpr std::uint16_t pointerEvents =
        XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE | XCB_EVENT_MASK_POINTER_MOTION;
    WindowID window = connection->GetRoot();
    const auto grab = [&] {
        return ReplyPointer<xcb_grab_pointer_reply_t>(xcb_grab_pointer_reply(
            *connection,
            xcb_grab_pointer(*connection, false, window, pointerEvents, XCB_GRAB_MODE_ASYNC,
                             XCB_GRAB_MODE_ASYNC, XCB_WINDOW_NONE, cursor, XCB_CURRENT_TIME),
            nullptr));
    };
    auto reply = grab();
    if (!reply && view) { // a program that the server doesn't trust may use its own windows only
        window = view->GetWindow();
        reply = grab();
    }
    RequestService();
    if (!reply || reply->status != XCB_GRAB_STATUS_SUCCESS)
        return false;
    // Without the keys a menu still serves the mouse.
    const ReplyPointer<xcb_grab_keyboard_reply_t> keys(
        xcb_grab_keyboard_reply(*connection,
                                xcb_grab_keyboard(*connection, false, window, XCB_CURRENT_TIME,
                                                  XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC),
                                nullptr));
    grabber = std::move(handler);
    return true;
}

// The text field that is still open; a finished one may have to wait for what lies above it on the stack.
X11Desktop::TextEdit* X11Desktop::GetTextEdit() {
    return textEdits.empty() || textEdits.back().field->IsDone() ? nullptr : &textEdits.back();
}

DragSession* X11Desktop::SetDrag(DragSession* newDrag) { return std::exchange(drag, newDrag); }

Point X11Desktop::GetMouse() { return GetPointOnScreen(pointer.GetPlace(), pointer.GetHovered()); }

// Counts from the view's place, which may lie between two points and is what the view subtracts.
Point X11Desktop::GetPointOnScreen(Point pixel, const X11View* over) const {
    if (!over)
        return GetPoints(pixel);
    const Rect rect = over->GetRectOnScreen();
    const Point inside = over->GetPoint(pixel);
    return {rect.x + inside.x, rect.y + inside.y};
}

Point X11Desktop::FindPixel(Point point) {
    return point == GetMouse() ? pointer.GetPlace() : Point{scale.ToPixels(point.x), scale.ToPixels(point.y)};
}

std::uint32_t X11Desktop::GetModifiers() {
    const std::uint16_t state = pointer.GetModifiers();
    return GetModifierFlags(state) | (state & XCB_MOD_MASK_LOCK ? InputFlags::CapsLock : 0u);
}

} // namespace Platform::X11
