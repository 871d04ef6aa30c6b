/*
 * Carries out a drag that starts in one of our views, as the source in the Xdnd protocol. Run
 * takes the input, offers the contents and then waits in a nested loop, during which OnInput
 * follows the user and HandleMessage the target's answers. The two meet in a few flags: a position
 * is sent when no answer is due, a move in between is remembered, and a release waits for the
 * answer before it drops. The drag is over once isDone is set, by the target's finish or by
 * leaving it.
 */
#include "Platform/Window/X11/DragSession.h"

#include "Platform/Window/X11/DragActions.h"
#include "Platform/Window/X11/X11Desktop.h"
#include "Platform/Window/X11/X11View.h"

#include <xcb/xcb.h>

#include <algorithm>
#include <chrono>
#include <vector>

namespace Platform::X11 {

namespace {

// Goes into the top byte of the second word of XdndEnter.
constexpr std::uint32_t version = 5;
constexpr std::chrono::seconds patience(5); // for the target to take the data

} // namespace

DragSession::DragSession(X11Desktop& itsDesktop, X11View& itsView, const DragSpec& itsDrag)
    : desktop(itsDesktop),
      connection(itsDesktop.GetConnection()),
      view(itsView),
      drag(itsDrag),
      source(itsDesktop.GetSelections().GetWindow()) {}

DragResult DragSession::Run() {
    // If the button is up already, no release would come to end the drag.
    if (!desktop.GetPointer().IsButtonHeld() ||
        !desktop.GrabInput([this](const Input& input) { OnInput(input); }, &view, MakeCursor()))
        return {};
    std::vector<AtomID> types;
    for (const auto& [type, content] : drag.contents) {
        const auto names = desktop.GetSelections().GetTargets(type);
        types.insert(types.end(), names.begin(), names.end());
    }
    // The list and the selection must be in place before the first MoveTo, which reads the list
    // and tells a target that may ask for the data at once.
    connection.SetWords(source, connection.GetAtom(Atom::XdndTypeList), XCB_ATOM_ATOM, types);
    desktop.GetSelections().Own(Atom::XdndSelection, drag.contents);
    DragSession* const outer = desktop.SetDrag(this);
    at = desktop.GetMouse();
    if (drag.began)
        drag.began(at);
    MoveTo(at);
    const bool isReleasedByUser = view.Wait([this] { return isReleased; });
    // The user gets the mouse back before the wait for the target, which can take as long as the
    // patience above. After Escape, isDone is set already and nothing is left to wait for.
    desktop.GrabInput({});
    if (!isReleasedByUser)
        Leave();
    else if (!desktop.WaitFor([this] { return isDone; }, patience))
        operation = DragOperations::None;
    desktop.SetDrag(outer);
    // Not earlier, because the target fetches the data from this selection until it reports that
    // it has finished.
    desktop.GetSelections().Disown(Atom::XdndSelection);
    return {true, operation, at};
}

// The dragged picture is the pointer, so it follows at once and never lies between the pointer and a target.
std::uint32_t DragSession::MakeCursor() const {
    const Pixels& pixels = drag.image;
    if (!pixels.data)
        return desktop.GetCursors().Get({CursorShape::ClosedHand}, desktop.GetScale());
    auto image = std::make_shared<CursorImage>();
    image->width = pixels.width;
    image->height = pixels.height;
    // The hot spot is in points, but the cursor's image is in the picture's own pixels.
    image->hotSpot = {int(float(drag.hotSpot.x) * pixels.scale), int(float(drag.hotSpot.y) * pixels.scale)};
    for (int y = 0; y < pixels.height; ++y) {
        // Rows are copied one by one, as the stride, counted in pixels, may be more than the
        // width.
        const std::uint32_t* const row = pixels.data + std::ptrdiff_t(y) * pixels.stride;
        image->pixels.insert(image->pixels.end(), row, row + pixels.width);
    }
    // The picture already has a scale of its own, so just the rest is applied. A desktop of 8
    // quarters and a picture of scale 2 give 4, pixel for pixel. Less than 4 is raised to 4, so
    // the picture is never shrunk.
    const float quarters = float(desktop.GetScale().GetQuarters()) / pixels.scale;
    return desktop.GetCursors().Get({CursorShape::ClosedHand, std::move(image)},
                                    QuarterScale(std::max(4, int(quarters))));
}

void DragSession::OnInput(const Input& input) {
    if (isReleased)
        return;
    if (input.kind == Input::Kind::Move) {
        MoveTo(input.at);
    } else if (input.kind == Input::Kind::Up) {
        // If an answer is due, the target hasn't yet said whether it takes the drop here, so
        // HandleMessage drops when it comes.
        isReleased = true;
        if (!isAnswerDue)
            Drop();
    } else if (input.kind == Input::Kind::KeyDown && input.character == KeyCharacters::Escape) {
        isReleased = true;
        Leave();
    }
}

// Keeps the place twice: the one given goes to the callbacks and the result, the one in the
// server's pixels to the search for a target and its messages.
void DragSession::MoveTo(Point onScreen) {
    at = onScreen;
    pixel = desktop.GetPointer().GetPlace();
    if (drag.moved)
        drag.moved(at);
    const Target found = FindTarget();
    if (found.window != target.window) {
        // Tells the old target, and resets the operation and the answer due from it. It also marks
        // the drag as done, which must be taken back for the new target.
        Leave();
        isDone = false;
        target = found;
        if (target.window != 0) {
            const auto types =
                connection.GetWords(source, connection.GetAtom(Atom::XdndTypeList), XCB_ATOM_ATOM);
            const auto type = [&](std::size_t index) { return index < types.size() ? types[index] : 0; };
            // The message has room for three types. The lowest bit says that there are more, to be
            // read from the list on the source: with five types the word is 0x05000001.
            Send(Atom::XdndEnter, {source, version << 24 | (types.size() > 3), type(0), type(1), type(2)});
        }
    }
    hasMoved = true;
    if (target.window != 0 && !isAnswerDue)
        SendPosition();
}

// The place is packed as x in the high half and y in the low one: 300, 200 becomes 0x012C00C8. The
// mask keeps a negative y from spilling into x.
void DragSession::SendPosition() {
    Send(Atom::XdndPosition, {source, 0, std::uint32_t(pixel.x) << 16 | (std::uint32_t(pixel.y) & 0xFFFF),
                              desktop.GetPointer().GetTime(), GetDragAction(connection, drag.operations)});
    hasMoved = false;
    isAnswerDue = true;
}

// Without a target that agreed there is nothing to finish, so leaving ends the drag at once.
// Otherwise isDone stays false until the target reports back.
void DragSession::Drop() {
    if (target.window == 0 || operation == DragOperations::None)
        return Leave();
    Send(Atom::XdndDrop, {source, 0, desktop.GetPointer().GetTime()});
}

void DragSession::Leave() {
    if (target.window != 0)
        Send(Atom::XdndLeave, {source, 0});
    target = {};
    operation = DragOperations::None;
    isAnswerDue = false;
    isDone = true;
}

// True for both kinds of answers, even those that are ignored, so that nobody else handles them.
bool DragSession::HandleMessage(const Event& event) {
    const auto& message = event.As<xcb_client_message_event_t>();
    const auto& words = message.data.data32;
    const bool isFinish = message.type == connection.GetAtom(Atom::XdndFinished);
    if (!isFinish && message.type != connection.GetAtom(Atom::XdndStatus))
        return false;
    // An answer may still arrive from a target that the pointer has left, and must not change the
    // state of the present one.
    if (words[0] != target.window || isDone)
        return true;
    if (isFinish) {
        // The lowest bit tells whether the target took the data. What it reports here replaces
        // what it promised in its last status.
        operation = words[1] & 1 ? GetDragOperation(connection, words[2]) : DragOperations::None;
        isDone = true;
        return true;
    }
    isAnswerDue = false;
    operation = words[1] & 1 ? GetDragOperation(connection, words[4]) : DragOperations::None;
    // The release comes first: a move that is still unsent no longer matters then.
    if (isReleased)
        Drop();
    else if (hasMoved)
        SendPosition();
    return true;
}

void DragSession::Send(Atom type, std::initializer_list<std::uint32_t> words) const {
    connection.SendMessage(target.window, connection.GetAtom(type), words, target.recipient);
    desktop.RequestService();
}

// The outermost window under the pointer that takes drops.
DragSession::Target DragSession::FindTarget() const {
    const AtomID proxyAtom = connection.GetAtom(Atom::XdndProxy);
    // Goes down from the root, each time to the child under the pointer, until one takes drops. A
    // window manager's frame that doesn't is passed through to the window inside it.
    for (WindowID window = connection.GetRoot(); window != 0;) {
        const ReplyPointer<xcb_translate_coordinates_reply_t> reply(xcb_translate_coordinates_reply(
            connection,
            xcb_translate_coordinates(connection, connection.GetRoot(), window, std::int16_t(pixel.x),
                                      std::int16_t(pixel.y)),
            nullptr));
        window = reply ? reply->child : 0;
        if (window == 0)
            break;
        const auto proxies = connection.GetWords(window, proxyAtom, XCB_ATOM_WINDOW);
        // A window may name another to receive its messages. That one must then be the one that
        // takes drops, while the messages go on naming the window itself.
        const WindowID recipient = proxies.empty() ? window : proxies.front();
        if (!connection.GetWords(recipient, connection.GetAtom(Atom::XdndAware), XCB_ATOM_ATOM).empty())
            return {window, recipient};
    }
    return {};
}

} // namespace Platform::X11
