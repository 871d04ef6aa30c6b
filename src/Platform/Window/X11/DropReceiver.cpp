/*
 * Answers a drag from another program over our views. An enter message records the source and the
 * types it offers, each position asks the view's DropTarget what a drop would do and reports that
 * to the source, and a leave or a drop ends the drag. The target reads types and content through a
 * Data object, which looks into the receiver's own state. Messages after the enter count only
 * while they come from the recorded source.
 */
#include "Platform/Window/X11/DropReceiver.h"

#include "Platform/Window/X11/DragActions.h"
#include "Platform/Window/X11/X11Desktop.h"
#include "Platform/Window/X11/X11View.h"

#include <xcb/xcb.h>

#include <algorithm>

namespace Platform::X11 {

namespace {

constexpr std::uint32_t mostTypes = 200;

} // namespace

// Made anew for each call to a target. It holds nothing but the reference, so its answers follow
// the receiver's current drag and it must not outlive the receiver.
class DropReceiver::Data final : public DraggedData {
public:
    explicit Data(DropReceiver& itsReceiver) : receiver(itsReceiver) {}

    std::uint32_t GetOperations() const override { return receiver.operations; }

    std::vector<std::string> GetTypes() const override { return receiver.GetTypes(); }

    std::optional<Pasteboard::Bytes> GetContent(const std::string& type) const override {
        // A type that the source didn't offer gets no request for the selection.
        if (std::ranges::count(receiver.GetTypes(), type) == 0)
            return std::nullopt;
        return receiver.desktop.GetSelections().Get(Atom::XdndSelection, type);
    }

private:
    DropReceiver& receiver;
};

bool DropReceiver::HandleMessage(const Event& event) {
    const Connection& connection = desktop.GetConnection();
    const auto& message = event.As<xcb_client_message_event_t>();
    const auto is = [&](Atom atom) { return message.type == connection.GetAtom(atom); };
    // Enter comes before the check of the source below, since it is what sets the source.
    if (is(Atom::XdndEnter)) {
        OnEnter(event);
        return true;
    }
    const bool isPosition = is(Atom::XdndPosition);
    const bool isLeave = is(Atom::XdndLeave);
    if (!isPosition && !isLeave && !is(Atom::XdndDrop))
        return false;
    X11View* const view = desktop.FindView(message.window);
    // Messages for an unknown window or from another source are swallowed: they are about a drag,
    // so the answer is still true.
    if (!view || message.data.data32[0] != source)
        return true;
    if (isPosition)
        OnPosition(event, *view);
    else if (isLeave)
        OnLeave(*view);
    else
        OnDrop(*view);
    return true;
}

void DropReceiver::OnEnter(const Event& event) {
    const auto& words = event.As<xcb_client_message_event_t>().data.data32;
    // The last source may have exited without a leave message.
    if (X11View* const left = desktop.FindView(over))
        OnLeave(*left);
    source = words[0];
    hasTypeList = words[1] & 1; // of more than three
    // Unused places among the three hold 0, which GetTypes skips.
    typeAtoms.assign(words + 2, words + 5);
    types.reset();
}

// Names the atoms once for each drag and keeps the source's order. All atoms that mean plain text
// become one name, so two of them give a single entry.
const std::vector<std::string>& DropReceiver::GetTypes() {
    if (types)
        return *types;
    const Connection& connection = desktop.GetConnection();
    if (hasTypeList)
        typeAtoms =
            connection.GetWords(source, connection.GetAtom(Atom::XdndTypeList), XCB_ATOM_ATOM, mostTypes);
    types.emplace();
    const auto plain = desktop.GetSelections().GetTargets(Pasteboard::plainText);
    for (const AtomID atom : typeAtoms) {
        if (atom == 0)
            continue;
        const bool isPlain = std::ranges::find(plain, atom) != plain.end();
        auto type = isPlain ? std::string(Pasteboard::plainText) : connection.GetAtomName(atom);
        if (std::ranges::find(*types, type) == types->end())
            types->push_back(std::move(type));
    }
    desktop.RequestService(); // events may have come with the answers
    return *types;
}

DropTarget* DropReceiver::GetTarget(X11View& view) const { return view.GetClient().GetDropTarget(); }

void DropReceiver::OnPosition(const Event& event, X11View& view) {
    const Connection& connection = desktop.GetConnection();
    const auto& words = event.As<xcb_client_message_event_t>().data.data32;
    // The high half is x and the low half y: 0x00640032 is 100, 50. The casts keep negative
    // coordinates negative.
    at = view.GetPoint({std::int16_t(words[2] >> 16), std::int16_t(words[2] & 0xFFFF)});
    operations = GetDragOperation(connection, words[4]);
    // A source that would rather move allows copying too.
    if (operations == DragOperations::Move)
        operations |= DragOperations::Copy;
    const WindowID window = view.GetWindow();
    operation = DragOperations::None;
    if (DropTarget* const target = GetTarget(view)) {
        // Set only when there is a target, so that OnLeave and OnDrop call none that never heard
        // of the drag.
        over = window;
        operation = target->OnDragOver(at, Data(*this));
    }
    constexpr std::uint32_t wantsEveryMove = 2;
    // The second word is 3 when a drop would be taken and 2 when not. The two zeros are an empty
    // rectangle.
    connection.SendMessage(source, connection.GetAtom(Atom::XdndStatus),
                           {window, wantsEveryMove | (operation != DragOperations::None), 0, 0,
                            GetDragAction(connection, operation)});
}

void DropReceiver::OnLeave(X11View& view) {
    source = 0;
    // Clearing the window before the call keeps a second leave from telling the target again.
    if (DropTarget* const target = std::exchange(over, 0) != 0 ? GetTarget(view) : nullptr)
        target->OnDragLeft();
}

void DropReceiver::OnDrop(X11View& view) {
    const Connection& connection = desktop.GetConnection();
    const WindowID window = view.GetWindow();
    // Kept aside, since events handled while the target reads its data may bring another enter and
    // change the source.
    const WindowID dropper = source;
    DropTarget* const target = std::exchange(over, 0) != 0 ? GetTarget(view) : nullptr;
    const bool accepted = target && target->OnDropped(at, Data(*this));
    // Sent after OnDropped returns, because the source may give up its data once it hears this.
    connection.SendMessage(dropper, connection.GetAtom(Atom::XdndFinished),
                           {window, accepted, accepted ? GetDragAction(connection, operation) : 0});
    if (source == dropper)
        source = 0;
}

} // namespace Platform::X11
