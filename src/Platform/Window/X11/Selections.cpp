/*
 * Offers contents to other programs and fetches theirs, both through one hidden window. Own stores
 * contents in owned, and Answer hands them out when a program asks. Get reads from owned if the
 * selection is ours; otherwise Fetch sends a request and waits. During that wait HandleEvent must
 * get the events, since Receive and ReceivePart fill in the Request that the wait looks at.
 */
#include "Platform/Window/X11/Selections.h"

#include "Platform/Window/X11/X11Desktop.h"

#include <xcb/xcb.h>

#include <algorithm>
#include <chrono>
#include <utility>

namespace Platform::X11 {

namespace {

constexpr std::chrono::seconds patience(2);

// Reading also deletes the property, which in a transfer by pieces tells the owner to send the
// next. The limit counts words of four bytes, so 1 << 28 means 1 GiB. Without a reply the type is
// 0 and the bytes are empty.
Pasteboard::Bytes TakeBytes(const Connection& connection, WindowID window, AtomID property, AtomID& type) {
    const ReplyPointer<xcb_get_property_reply_t> reply(xcb_get_property_reply(
        connection,
        xcb_get_property(connection, true, window, property, XCB_GET_PROPERTY_TYPE_ANY, 0, 1 << 28),
        nullptr));
    type = reply ? reply->type : 0;
    if (!reply)
        return {};
    const auto* const data = static_cast<const std::uint8_t*>(xcb_get_property_value(reply.get()));
    return {data, data + xcb_get_property_value_length(reply.get())};
}

// Latin-1 matches the first 256 code points of Unicode, so characters from 0x80 on take two bytes:
// 0xE9 becomes 0xC3 0xA9.
Pasteboard::Bytes GetUTF8FromLatin1(const Pasteboard::Bytes& text) {
    Pasteboard::Bytes result;
    for (const std::uint8_t character : text) {
        if (character < 0x80) {
            result.push_back(character);
        } else {
            result.push_back(std::uint8_t(0xC0 | character >> 6));
            result.push_back(std::uint8_t(0x80 | (character & 0x3F)));
        }
    }
    return result;
}

} // namespace

Selections::Selections(X11Desktop& itsDesktop)
    : desktop(itsDesktop), connection(itsDesktop.GetConnection()), window(xcb_generate_id(connection)) {
    // Without these events ReceivePart wouldn't hear that an owner has written the next piece.
    const std::uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
    xcb_create_window(connection, 0, window, connection.GetRoot(), -1, -1, 1, 1, 0,
                      XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT, XCB_CW_EVENT_MASK, &events);
}

Selections::~Selections() { xcb_destroy_window(connection, window); }

void Selections::Own(Atom selection, Pasteboard::Contents contents) {
    const AtomID atom = connection.GetAtom(selection);
    // The server gets the same time as since, which HandleEvent compares with the time of a loss
    // and Offer reports as the timestamp.
    owned[atom] = {std::move(contents), desktop.GetPointer().GetTime()};
    xcb_set_selection_owner(connection, window, atom, desktop.GetPointer().GetTime());
    desktop.RequestService();
}

void Selections::Disown(Atom selection) {
    const AtomID atom = connection.GetAtom(selection);
    // If we don't own it, it is left alone, or another program would lose its selection.
    if (owned.erase(atom) != 0)
        xcb_set_selection_owner(connection, XCB_WINDOW_NONE, atom, desktop.GetPointer().GetTime());
}

std::vector<AtomID> Selections::GetTargets(const std::string& type) const {
    // The order matters: Get tries the names in turn, and Offer replaces the last one.
    if (type == Pasteboard::plainText)
        return {connection.GetAtom(Atom::UTF8String), connection.GetAtom(Atom::PlainText), XCB_ATOM_STRING};
    return {connection.GetAtom(type)};
}

std::optional<Pasteboard::Bytes> Selections::Get(Atom selection, const std::string& type) {
    const AtomID atom = connection.GetAtom(selection);
    if (const auto own = owned.find(atom); own != owned.end()) {
        const auto content = own->second.contents.find(type);
        return content == own->second.contents.end() ? std::nullopt : std::optional(content->second);
    }
    bool timedOut = false;
    for (const AtomID target : GetTargets(type)) {
        auto answer = Fetch(atom, target, timedOut);
        if (answer)
            return target == XCB_ATOM_STRING ? GetUTF8FromLatin1(*answer) : std::move(answer);
        // A refusal comes quickly and the next name is worth a try, but a silent program would
        // cost the full wait again for each name.
        if (timedOut)
            break;
    }
    return std::nullopt;
}

std::optional<Pasteboard::Bytes> Selections::Fetch(AtomID selection, AtomID target, bool& timedOut) {
    Request current{.selection = selection, .target = target};
    // Waiting may run code that fetches again, so the outer request is put back afterwards.
    // request points to a local variable and must not outlast this call.
    Request* const outer = std::exchange(request, &current);
    xcb_convert_selection(connection, window, selection, target, connection.GetAtom(Atom::SelectionData),
                          desktop.GetPointer().GetTime());
    timedOut = !desktop.WaitFor([&] { return current.isDone; }, patience);
    request = outer;
    // A refusal gives no value either, but leaves timedOut false. Pieces that came before the time
    // ran out are dropped.
    return timedOut ? std::nullopt : std::move(current.answer);
}

bool Selections::HandleEvent(const Event& event) {
    switch (event.GetType()) {
    case XCB_SELECTION_REQUEST: Answer(event); return true;
    case XCB_SELECTION_CLEAR: {
        const auto& cleared = event.As<xcb_selection_clear_event_t>();
        const auto own = owned.find(cleared.selection);
        // A loss older than our latest claim concerns an earlier one: with since 5000, a time of
        // 4990 gives -10 and the contents stay. The signed difference also holds when the server's
        // counter wraps.
        if (own != owned.end() && std::int32_t(cleared.time - own->second.since) >= 0)
            owned.erase(own);
        return true;
    }
    case XCB_SELECTION_NOTIFY: Receive(event); return true;
    case XCB_PROPERTY_NOTIFY:
        // Changes on other windows, such as the root, are left for the desktop.
        if (event.As<xcb_property_notify_event_t>().window != window)
            return false;
        ReceivePart(event);
        return true;
    default: return false;
    }
}

void Selections::Answer(const Event& event) {
    const auto& asked = event.As<xcb_selection_request_event_t>();
    const AtomID property = asked.property != 0 ? asked.property : asked.target; // old programs name none
    xcb_selection_notify_event_t answer{};
    answer.response_type = XCB_SELECTION_NOTIFY;
    answer.time = asked.time;
    answer.requestor = asked.requestor;
    answer.selection = asked.selection;
    answer.target = asked.target;
    // The answer goes out in either case. Its property stays 0 for a refusal, so the other program
    // needn't wait in vain.
    const auto own = owned.find(asked.selection);
    if (own != owned.end() &&
        Offer(asked.requestor, property, asked.target, own->second.contents, own->second.since))
        answer.property = property;
    xcb_send_event(connection, false, asked.requestor, XCB_EVENT_MASK_NO_EVENT,
                   reinterpret_cast<const char*>(&answer));
}

bool Selections::Offer(WindowID requestor, AtomID property, AtomID target,
                       const Pasteboard::Contents& contents, std::uint32_t since) const {
    if (target == connection.GetAtom(Atom::Timestamp)) {
        connection.SetWords(requestor, property, XCB_ATOM_INTEGER, {since});
        return true;
    }
    // The list of targets must be the first entry, since the check after the loop compares with
    // front(). The loop adds the names of each type, and is left early once one of them is the
    // target.
    std::vector<AtomID> targets{connection.GetAtom(Atom::Targets), connection.GetAtom(Atom::Timestamp)};
    for (const auto& [type, content] : contents) {
        auto names = GetTargets(type);
        if (type == Pasteboard::plainText)
            names.back() = connection.GetAtom(Atom::Text); // in place of Latin-1
        if (std::ranges::find(names, target) != names.end()) {
            // Text leaves the encoding to the owner, so the property has to name the one used.
            const AtomID answered =
                target == connection.GetAtom(Atom::Text) ? connection.GetAtom(Atom::UTF8String) : target;
            // The server's limit counts words of four bytes, and the 64 bytes leave room for the
            // rest of the request: 65535 words allow 262076 bytes of content.
            const std::size_t largest = std::size_t(xcb_get_maximum_request_length(connection)) * 4 - 64;
            if (content.size() > largest)
                return false;
            connection.SetText(requestor, property, answered,
                               {reinterpret_cast<const char*>(content.data()), content.size()});
            return true;
        }
        targets.insert(targets.end(), names.begin(), names.end());
    }
    if (target != targets.front())
        return false;
    connection.SetWords(requestor, property, XCB_ATOM_ATOM, targets);
    return true;
}

void Selections::Receive(const Event& event) {
    const auto& notified = event.As<xcb_selection_notify_event_t>();
    // Drops answers that come after the wait has ended, or that belong to another request.
    if (!request || request->isDone || notified.selection != request->selection ||
        notified.target != request->target)
        return;
    // This is a refusal: the answer stays without a value, which differs from empty contents.
    if (notified.property == 0) {
        request->isDone = true;
        return;
    }
    AtomID type = 0;
    auto bytes = TakeBytes(connection, window, notified.property, type);
    request->isIncremental = type == connection.GetAtom(Atom::Incr);
    request->isDone = !request->isIncremental;
    // An incremental answer starts as empty bytes, not as no value, because ReceivePart appends to
    // it. What was read here is no content then.
    request->answer = request->isIncremental ? Pasteboard::Bytes() : std::move(bytes);
}

// The owner sends large contents piece by piece, the last one empty.
void Selections::ReceivePart(const Event& event) {
    const auto& changed = event.As<xcb_property_notify_event_t>();
    // An owner writes the property before it sends its notification, so the first change comes
    // while isIncremental is still false and is left to Receive. Our own deletions are reported
    // too, with another state.
    if (!request || !request->isIncremental || request->isDone ||
        changed.atom != connection.GetAtom(Atom::SelectionData) || changed.state != XCB_PROPERTY_NEW_VALUE)
        return;
    AtomID type = 0;
    const auto part = TakeBytes(connection, window, changed.atom, type);
    request->answer->insert(request->answer->end(), part.begin(), part.end());
    request->isDone = part.empty();
}

} // namespace Platform::X11
