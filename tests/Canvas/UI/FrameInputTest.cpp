/*
 * Sends mouse, key and drag input to a frame and compares which windows heard of it, and in what
 * order. The windows and a small test dialog append what they hear to one log, which a test takes
 * and empties between steps, so an expectation covers only what has happened since the last one.
 * Windows made later lie in front of earlier siblings, and this decides who is asked first. A
 * window can be told to accept events, or to react to them by moving, sending more input or
 * deleting windows while the frame is still delivering.
 */
#include "Canvas/UI/ActiveDialog.h"
#include "Canvas/UI/Cursor.h"
#include "Canvas/UI/CursorShape.h"
#include "Canvas/UI/FrameFixture.h"
#include "Canvas/UI/Native/DragInfo.h"
#include "Canvas/UI/WindowReference.h"

namespace UI {
namespace {

class FrameInputTest : public FrameFixture {
protected:
    // A null parent makes a top-level window. A child's place is relative to its parent: at 0, 0
    // in a parent that starts at x 50, it covers the frame from x 50 on.
    LoggingWindow* Make(Window* parent, const char* name, const Rect& place) {
        return new LoggingWindow(frame.get(), parent, name, log, place);
    }

    // The result tells whether the input was accepted. The 120 shows only in wheel events, which
    // are logged as "scroll 120".
    bool Send(MouseMessage message, Point point, unsigned flags = 0) {
        return frame->deliverMouseMessageToPoint(message, point, flags, 0, 120);
    }

    // Leaves the log empty, so entries that are not taken or cleared turn up in the next
    // expectation.
    std::vector<std::string> TakeLog() { return std::exchange(log, {}); }

    // Shared by all windows of a test, so that it also records the order between them.
    std::vector<std::string> log;
};

TEST_F(FrameInputTest, OffersAClickToTheInnermostWindowFirst) {
    auto* back = Make(nullptr, "back", Rect::At(0, 0, 100, 100));
    auto* front = Make(nullptr, "front", Rect::At(50, 0, 100, 100));
    auto* child = Make(front, "child", Rect::At(0, 0, 20, 20));
    // {55, 5} lies in all three windows: front starts at x 50, child covers x 50 to 69 and back
    // reaches to x 99. As nobody accepts the press, it goes from child to its parent and then to
    // the window behind.
    EXPECT_FALSE(Send(MouseMessage::LeftDown, {55, 5}));
    EXPECT_EQ(TakeLog(), (Names{"child down", "front down", "back down"}));

    front->handles = true;
    EXPECT_TRUE(Send(MouseMessage::LeftDoubleClick, {55, 5}));
    EXPECT_EQ(TakeLog(), (Names{"child down", "front down"}));
    child->Hide();
    // The hidden child and the disabled front are both passed over, although front would accept
    // the event.
    front->SetEnabled(false);
    Send(MouseMessage::Wheel, {55, 5});
    EXPECT_EQ(TakeLog(), (Names{"back scroll 120"}));

    // The redirect works even though child is hidden, and child's answer becomes the result. Once
    // child is deleted, back must get its own messages again instead of following a dangling
    // pointer.
    back->messageRedirect = child;
    child->handles = true;
    EXPECT_TRUE(Send(MouseMessage::LeftUp, {5, 5}));
    EXPECT_EQ(TakeLog(), (Names{"child up"}));
    delete child;
    Send(MouseMessage::LeftUp, {5, 5});
    EXPECT_EQ(TakeLog(), (Names{"back up"}));

    // With a block count above zero, the frame refuses input before it asks a window.
    frame->inputBlockCount = 1;
    EXPECT_FALSE(Send(MouseMessage::LeftUp, {5, 5}));
    EXPECT_EQ(TakeLog(), Names());
}

// The second press would do something unwanted in a window that the first one has brought there.
TEST_F(FrameInputTest, KeepsTheSecondHalfOfADoubleClickFromOtherWindows) {
    auto* below = Make(nullptr, "below", Rect::At(0, 0, 100, 100));
    auto* first = Make(nullptr, "first", Rect::At(0, 0, 10, 10));
    first->handles = below->handles = true;
    // Returns what was heard of both presses together, with the change made between them.
    const auto doubleClick = [&](const auto& change) {
        Send(MouseMessage::LeftDown, {5, 5});
        change();
        Send(MouseMessage::LeftDoubleClick, {5, 5});
        return TakeLog();
    };
    EXPECT_EQ(doubleClick([] {}), (Names{"first down", "first down"}));
    // first now starts at x 50, so the second press lies over below. That window would accept it,
    // but hears nothing because it did not get the first press.
    EXPECT_EQ(doubleClick([&] { first->SetWindowRect(50, 50, 10, 10); }), (Names{"first down"}));
    EXPECT_EQ(doubleClick([] {}), (Names{"below down", "below down"}));
    // Nothing visible is left at {5, 5}, so the log ends with the first press.
    EXPECT_EQ(doubleClick([&] { below->Hide(); }), (Names{"below down"}));
}

TEST_F(FrameInputTest, SendsEverythingToTheCapture) {
    auto* first = Make(nullptr, "first", Rect::At(0, 0, 10, 10));
    auto* second = Make(nullptr, "second", Rect::At(20, 0, 10, 10));
    frame->SetCapture(first);
    // The point is outside both windows; only the capture brings the move to first.
    Send(MouseMessage::Move, {150, 90});
    EXPECT_EQ(TakeLog(), (Names{"first move"}));
    // A window that loses the capture to another is told so, whereas the release below is silent.
    frame->SetCapture(second);
    EXPECT_EQ(TakeLog(), (Names{"first lost"}));
    frame->ReleaseCapture();
    EXPECT_EQ(TakeLog(), Names());

    // A press ends when its window leaves the frame.
    frame->SetCapture(second);
    // Takes the window out of the frame, which must then drop its pointer to it. From here on the
    // test owns the window and has to delete it.
    second->SetParent(nullptr, nullptr);
    EXPECT_EQ(TakeLog(), (Names{"second lost"}));
    EXPECT_EQ(frame->GetCaptureWindow(), nullptr);
    delete second;
}

TEST_F(FrameInputTest, TellsWindowsThatTheMouseIsOverThem) {
    auto* first = Make(nullptr, "first", Rect::At(0, 0, 50, 50));
    auto* inner = Make(first, "inner", Rect::At(0, 0, 20, 20));
    auto* second = Make(nullptr, "second", Rect::At(50, 0, 50, 50));
    first->wantsMouseMoves = inner->wantsMouseMoves = second->wantsMouseMoves = true;
    frame->deliverMouseEntered();
    // Entering is told from the outside in, but the move itself is offered from the inside out.
    Send(MouseMessage::Move, {5, 5});
    EXPECT_EQ(TakeLog(), (Names{"first enter", "inner enter", "inner move", "first move"}));
    Send(MouseMessage::Move, {60, 5});
    EXPECT_EQ(TakeLog(), (Names{"first leave", "inner leave", "second enter", "second move"}));
    // Runs while the wheel message is being delivered. It widens first to x 89 and puts inner at x
    // 60, so both come to lie under the resting mouse at {60, 5}, behind second.
    second->react = [=](const std::string& event) {
        if (event == "scroll 120")
            inner->SetWindowRect(60, 0, 20, 20), first->SetWindowRect(0, 0, 90, 50);
    };
    // No move is sent here. After the wheel message the frame looks again at what lies under the
    // mouse, tells the new windows of it and follows with a move; second was entered before and is
    // not told twice.
    Send(MouseMessage::Wheel, {60, 5});
    EXPECT_EQ(TakeLog(), (Names{"second scroll 120", "first enter", "inner enter", "second move",
                                "inner move", "first move"}));
    // Leaving the view ends the stay in all three windows, even though the point given is still
    // inside them.
    frame->OnMouseLeftView({60, 5}, 0);
    EXPECT_EQ(TakeLog(), (Names{"first leave", "inner leave", "second leave"}));
    EXPECT_FALSE(frame->IsMouseInside());
}

// Controls light up only for a mouse that holds no button.
TEST_F(FrameInputTest, MovesTheMouseOverWhatLiesWhereADragEnds) {
    auto* dragged = Make(nullptr, "dragged", Rect::At(0, 0, 50, 50));
    Make(nullptr, "other", Rect::At(50, 0, 50, 50))->wantsMouseMoves = true;
    frame->deliverMouseEntered();
    frame->SetCapture(dragged);
    // The point lies in other, as dragged ends at x 49, yet the capture takes the move.
    Send(MouseMessage::Move, {60, 5}, InputFlag::LeftButton);
    Send(MouseMessage::RightUp, {60, 5}, InputFlag::RightButton);
    EXPECT_EQ(TakeLog(), (Names{"other enter", "dragged move"}));
    // Gives up the capture in the middle of the release, as a control does when its drag ends. The
    // frame then sends a move to the window under the mouse.
    dragged->react = [&](const std::string&) { frame->ReleaseCapture(); };
    Send(MouseMessage::LeftUp, {60, 5});
    EXPECT_EQ(TakeLog(), (Names{"dragged up", "other move"}));

    // What it opens may keep the user until the mouse is elsewhere.
    frame->SetCapture(dragged);
    // The nested move has already taken the mouse to {150, 5}. A move for {60, 5} after the
    // release would be out of date, so other must not get one.
    dragged->react = [&](const std::string&) {
        frame->ReleaseCapture();
        Send(MouseMessage::Move, {150, 5});
    };
    Send(MouseMessage::LeftUp, {60, 5});
    EXPECT_EQ(TakeLog(), (Names{"dragged up"}));
}

TEST_F(FrameInputTest, ShowsTheCursorOfTheInnermostOwner) {
    auto* outer = Make(nullptr, "outer", Rect::At(0, 0, 50, 50));
    auto* inner = Make(outer, "inner", Rect::At(0, 0, 20, 20));
    Make(inner, "innermost", Rect::At(0, 0, 20, 20));
    outer->SetProperty<CursorShape>("Cursor", CursorShape::Hand);
    inner->SetProperty<CursorShape>("Cursor", CursorShape::Cross);
    // innermost has no cursor of its own, so the search goes on to its parent.
    EXPECT_EQ(frame->FindCursorWindow({5, 5}), inner);
    EXPECT_EQ(frame->FindCursorWindow({30, 30}), outer);
    EXPECT_EQ(frame->FindCursorWindow({90, 90}), nullptr);
    // No window here is set to accept events, yet the move counts as handled where a cursor owner
    // lies under it, and not at {90, 90}, where there is none.
    EXPECT_TRUE(Send(MouseMessage::Move, {5, 5}));
    EXPECT_FALSE(Send(MouseMessage::Move, {90, 90}));
    // Without a cursor inner is passed over like innermost, and outer is found.
    inner->ResetCursor();
    EXPECT_EQ(frame->FindCursorWindow({5, 5}), outer);
    inner->SetCursor(CursorShape::ArrowWE);
    EXPECT_EQ(frame->FindCursorWindow({5, 5}), inner);
}

// A modal dialog that logs the keys it is offered and accepts only 'y', so that a test sees both
// what it keeps and what it lets through. It lies at x 100 to 149, clear of the window that the
// test clicks.
class Question final : public ActiveDialog {
public:
    Question(Frame* windowFrame, std::vector<std::string>& log)
        : ActiveDialog(windowFrame, nullptr, "question"), entries(log) {
        SetWindowRect(100, 0, 50, 50);
    }

    bool IsModal() const override { return true; }

    bool IsOpeningOrClosing() const override { return moves; }

    bool HandleKeyDown(unsigned, char character, unsigned, bool) override {
        entries.push_back(std::string("question ") + character);
        return character == 'y';
    }

    bool HandleKeyUp(unsigned, char, unsigned) override { return false; }

    void Dismiss(bool) override {}

    // Reported by IsOpeningOrClosing; a test sets it to put the dialog in that state.
    bool moves = false;

private:
    // Refers to the log of the test, which has to outlive the dialog.
    std::vector<std::string>& entries;
};

TEST_F(FrameInputTest, KeepsInputForAModalDialog) {
    auto* window = Make(nullptr, "window", Rect::At(0, 0, 50, 50));
    frame->SetFocus(window);
    auto* dialog = new Question(frame.get(), log);
    frame->SetActiveDialog(dialog);
    // Drops what setting the focus and showing the dialog have logged.
    log.clear();
    // The window lies under the point, but a modal dialog keeps clicks from it.
    Send(MouseMessage::LeftDown, {5, 5});
    EXPECT_EQ(TakeLog(), Names());
    EXPECT_TRUE(frame->deliverKeyMessage(false, 89, 'y', 0, false));
    // Keys differ from clicks: one that the dialog refuses goes on to the focused window. That
    // doesn't accept it either, hence the false.
    EXPECT_FALSE(frame->deliverKeyMessage(false, 90, 'z', 0, false));
    EXPECT_EQ(TakeLog(), (Names{"question y", "window ring on", "question z", "window key 90"}));
    // While the dialog opens or closes, neither it nor the focused window is offered the key, not
    // even a 'y' that it would accept.
    dialog->moves = true;
    EXPECT_FALSE(frame->deliverKeyMessage(false, 89, 'y', 0, false));
    EXPECT_EQ(TakeLog(), Names());

    // The frame must forget a deleted dialog by itself, or the next click would still be held
    // back.
    delete dialog;
    EXPECT_EQ(frame->GetActiveDialog(), nullptr);
    Send(MouseMessage::LeftDown, {5, 5});
    EXPECT_EQ(TakeLog(), (Names{"window down"}));
}

TEST_F(FrameInputTest, OffersKeysFromTheFocusUpwardsThenToTheKeyFrame) {
    auto* root = Make(nullptr, "root", Rect::At(0, 0, 1, 1));
    // Being the root stretches the window from 1 by 1 to the whole frame.
    frame->SetRootWindow(root);
    EXPECT_EQ(root->GetRect(), Rect::At(0, 0, 200, 100));
    auto* box = Make(root, "box", Rect::At(0, 0, 50, 50));
    auto* edit = Make(box, "edit", Rect::At(0, 0, 20, 20));
    // A second frame that gets the keys nobody in the first one accepts.
    const auto keyFrame = MakeFrame();
    auto* keyRoot = new LoggingWindow(keyFrame.get(), nullptr, "keys", log);
    keyFrame->SetRootWindow(keyRoot);
    canvas->SetKeyForwardingFrame(keyFrame.get());
    frame->SetFocus(edit);
    log.clear();
    // The root is asked first, before the focus, and not again when the search climbs from edit
    // through box. Only then does the key reach the other frame.
    EXPECT_FALSE(frame->deliverKeyMessage(false, 65, 'a', 0, false));
    EXPECT_EQ(TakeLog(), (Names{"root key 65", "edit key 65", "box key 65", "keys key 65"}));

    // The key press that switches design mode isn't input for any window.
    platform.modifiers = InputFlag::Control | InputFlag::Shift | InputFlag::Option;
    EXPECT_TRUE(frame->deliverKeyMessage(false, 68, 'D', platform.modifiers, false));
    EXPECT_TRUE(canvas->liveDesignRequested);
    // The first argument marks a key release. It is not accepted, and it must not switch design
    // mode back.
    EXPECT_FALSE(frame->deliverKeyMessage(true, 68, 'D', platform.modifiers, false));
    EXPECT_TRUE(canvas->liveDesignRequested);
}

// Offers one type, "String", for copying only, and has no data to give. That is enough for tests
// of where a drag goes, which depends on the types.
struct TextDrag final : Native::DragInfo {
    unsigned GetSourceOperations() const override { return DragOperation::Copy; }

    const std::set<String>& GetTypes() const override { return types; }

    bool GetString(const String&, String&) const override { return false; }

    bool GetData(const String&, std::vector<std::uint8_t>&) const override { return false; }

    std::uint64_t GetDataSize(const String&) const override { return 0; }

    bool CopyData(const String&, std::span<std::uint8_t>) const override { return false; }

    const std::set<String> types{"String"};
};

TEST_F(FrameInputTest, LeadsADragToWhoAcceptsIt) {
    auto* first = Make(nullptr, "first", Rect::At(0, 0, 50, 50));
    Make(first, "inner", Rect::At(0, 0, 20, 20)); // accepts nothing
    auto* second = Make(nullptr, "second", Rect::At(50, 0, 50, 50));
    // Lies in front of second at the same place but accepts only "Preset", so a "String" drag has
    // to pass through it.
    auto* other = Make(nullptr, "other", Rect::At(50, 0, 50, 50));
    first->SetAcceptedDragTypes({"String", "Preset"});
    second->SetAcceptedDragTypes({"String"});
    other->SetAcceptedDragTypes({"Preset"});
    second->handles = true;
    TextDrag drag;
    unsigned operation = 0;
    EXPECT_TRUE(frame->deliverDragEnter({5, 5}, drag, operation));
    EXPECT_TRUE(frame->deliverDragUpdate({5, 6}, drag, operation));
    // Crossing to another window in one update gives three events: the old target's leave, then
    // the new one's enter and over.
    EXPECT_TRUE(frame->deliverDragUpdate({60, 5}, drag, operation));
    EXPECT_EQ(operation, DragOperation::Copy);
    EXPECT_TRUE(frame->deliverDrop({60, 5}, drag));
    EXPECT_EQ(TakeLog(), (Names{"first drag enter", "first drag over", "first drag leave",
                                "second drag enter", "second drag over", "second drop"}));
    // The next drag has nothing to do with the window of the last one.
    EXPECT_FALSE(frame->deliverDragLeave());
    EXPECT_FALSE(frame->deliverDragUpdate({150, 50}, drag, operation));
    EXPECT_FALSE(frame->deliverDrop({150, 50}, drag));
    EXPECT_EQ(TakeLog(), Names());
}

// A close button deletes its window, its sibling or the whole editor.
TEST_F(FrameInputTest, MayLoseWindowsToTheirOwnHandlers) {
    TextDrag drag;
    unsigned operation = 0;
    // Pairs the logged name of an event with the input that causes it. "move" and "enter" share
    // their input; the handler picks the one it waits for.
    const std::pair<const char*, std::function<void()>> inputs[] = {
        {"down", [&] { Send(MouseMessage::LeftDown, {5, 5}); }},
        {"move", [&] { Send(MouseMessage::Move, {5, 5}); }},
        {"enter", [&] { Send(MouseMessage::Move, {5, 5}); }},
        {"leave", [&] { frame->OnMouseLeftView({5, 5}, 0); }},
        {"key 65", [&] { frame->deliverKeyMessage(false, 65, 'a', 0, false); }},
        {"key 9", [&] { frame->deliverKeyMessage(false, 9, '\t', 0, false); }},
        {"ring on", [&] { frame->deliverKeyMessage(false, 9, '\t', 0, false); }},
        {"blur", [&] { frame->SetFocus(nullptr); }},
        {"focus", [&] { frame->SetFocus(frame->FindTopLevelWindowByName("button")); }},
        {"lost", [&] { frame->CancelCapture(); }},
        {"drag enter", [&] { frame->deliverDragUpdate({5, 5}, drag, operation); }},
        {"drag over", [&] { frame->deliverDragUpdate({5, 5}, drag, operation); }},
        {"drag leave", [&] { frame->deliverDragUpdate({150, 5}, drag, operation); }},
        {"drop", [&] { frame->deliverDrop({5, 5}, drag); }},
    };
    int reactions = 0;
    for (const auto& [event, send] : inputs)
        for (const char* victim : {"window", "sibling", "frame"}) {
            SCOPED_TRACE(std::string(event) + " deletes " + victim);
            // A new frame for each of the 42 cases, as the one before may have lost a window or
            // the frame itself.
            frame = MakeFrame();
            auto* button = Make(nullptr, "button", Rect::At(0, 0, 50, 50));
            // A plain pointer would dangle after the deletion; the reference turns null instead.
            const WindowReference sibling(Make(nullptr, "sibling", Rect::At(0, 0, 50, 50)));
            Make(button, "label", Rect::At(0, 0, 20, 20));
            frame->tabOrder = {button, sibling.Get()};
            button->SetAcceptedDragTypes({"String"});
            button->wantsMouseMoves = sibling.Get()->wantsMouseMoves = true;
            // Made a string so that the comparisons below go by content, not by address.
            const std::string name = event;
            frame->deliverMouseEntered();
            // Some events need a state to end: a mouse that is inside, a capture to lose or a drag
            // under way.
            if (name == "leave")
                Send(MouseMessage::Move, {5, 5});
            if (name == "key 9") // only a root window hears of Tab
                frame->SetRootWindow(button);
            if (name == "lost")
                frame->SetCapture(button);
            if (name == "drop" || name == "drag leave")
                frame->deliverDragEnter({5, 5}, drag, operation);
            // Setting the focus is the event under test in that case, so button must not have it
            // yet.
            if (name != "focus")
                frame->SetFocus(button);
            // Hears all events of button but acts on the awaited one. It clears itself before it
            // deletes, so that events caused by the deletion don't start another.
            button->react = [&, name, what = std::string(victim), button](const std::string& heard) {
                if (heard != name)
                    return;
                ++reactions;
                button->react = {};
                if (what == "frame")
                    frame.reset();
                else
                    delete (what == "window" ? button : sibling.Get());
            };
            send();
            // Exactly one reaction shows that the event arrived, so that a case can't pass because
            // nothing was deleted. The exchange readies the counter for the next case.
            EXPECT_EQ(std::exchange(reactions, 0), 1);
        }
}

} // namespace
} // namespace UI
