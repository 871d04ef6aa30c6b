/*
 * Sends platform input to an editor and checks which views hear a press and how that press ends.
 * Both diaries cover the point that Send uses, and the front one, added last, is asked first. Each
 * writes what it hears as letters, so a test compares the order of events as one string. The cases
 * of a table share one fixture, so each has to leave the front view in place and accepting events.
 */
#include "Fennick/BackingView.h"

#include "Canvas/UI/Frame.h"
#include "Kelvane/Listeners.h"
#include "Kelvane/ShownWindow.h"

#include <functional>
#include <string>

namespace Fennick {

namespace {

namespace Flags = Platform::InputFlags;
using Kelvane::Event;

// Notes presses and releases: the left button in small letters, lost presses with a question mark.
class Diary : public Kelvane::View, public Kelvane::MouseListener {
public:
    using View::View;

    void MouseDown(const Event& event) override {
        text += 'd';
        event.ignored = ignores;
        // Emptied before the call, so the callback runs once, and the local copy keeps it alive
        // while it removes this very view.
        if (const auto call = std::exchange(onPress, nullptr))
            call();
    }

    // The kind of event inside tells a real release from a press that was merely ended.
    void MouseUp(const Event& event) override { text += event.Get<Kelvane::MouseEvent>() ? "u" : "?"; }

    void RightMouseDown(const Event&) override { text += 'D'; }

    void RightMouseUp(const Event& event) override { text += event.Get<Kelvane::MouseEvent>() ? "U" : "?"; }

    std::string text;
    std::function<void()> onPress;
    bool ignores = false;
};

class BackingViewTest : public Kelvane::ShownWindow {
protected:
    using Kind = Platform::Input::Kind;

    BackingViewTest() {
        window->GetContentView()->SetFlexEnabled(false);
        for (const auto& view : {behind, front})
            window->GetContentView()->AddChild(view);
        editor.GetPicture();
    }

    void Send(Kind kind, std::uint32_t flags = 0) {
        editor.GetView().Send({.kind = kind, .at = {50, 50}, .flags = flags, .clicks = kind == Kind::Down});
    }

    const std::shared_ptr<Diary> behind = Kelvane::MakeView<Diary>(Kelvane::Rect{0, 0, 100, 100});
    const std::shared_ptr<Diary> front = Kelvane::MakeView<Diary>(Kelvane::Rect{0, 0, 100, 100});
};

TEST_F(BackingViewTest, EveryPressHasOneEnd) {
    const struct {
        const char* heard;
        std::function<void()> user;
    } cases[] = {
        {"dDUu",
         [&] {
             Send(Kind::Down);
             // A second button comes and goes without ending the left one's press, and neither
             // does a move that still has the left button's flag.
             Send(Kind::Down, Flags::RightButton);
             Send(Kind::Up, Flags::RightButton);
             Send(Kind::Move, Flags::LeftButton);
             Send(Kind::Up);
         }},
        {"d?", // a menu has taken the release
         [&] {
             Send(Kind::Down);
             // A move without the button's flag shows that the button is up, so the press ends
             // here and the late release adds nothing.
             Send(Kind::Move);
             Send(Kind::Up);
         }},
        {"d?du",
         [&] {
             Send(Kind::Down);
             // The first press is ended before the second one is told, hence the question mark
             // between the two.
             Send(Kind::Down);
             Send(Kind::Up);
         }},
        {"d?",
         [&] {
             Send(Kind::Down);
             front->acceptsEvents = false;
             Send(Kind::Up);
             front->acceptsEvents = true;
         }},
        {"d?",
         [&] {
             Send(Kind::Down);
             // Leaving the window ends the press; the view is added again for the next case.
             front->RemoveFromParent();
             window->GetContentView()->AddChild(front);
         }},
        {"d?",
         [&] {
             // Here the view goes while its own MouseDown is still running, and no release is sent
             // at all.
             front->onPress = [&] { front->RemoveFromParent(); };
             Send(Kind::Down);
             window->GetContentView()->AddChild(front);
         }},
    };

    for (const auto& [heard, user] : cases) {
        front->text.clear();
        user();
        EXPECT_EQ(front->text, heard);
        // A capture left over would also reach into the next case.
        EXPECT_EQ(editor.GetFrame().GetCaptureWindow(), nullptr);
    }
    EXPECT_EQ(behind->text, "");
}

TEST_F(BackingViewTest, AViewPutBetweenTwoOthersLiesThere) {
    const auto middle = Kelvane::MakeView<Diary>(Kelvane::Rect{0, 0, 100, 100});
    window->GetContentView()->AddChildBefore(middle, front);
    editor.GetPicture();
    // The press now passes to the next view beneath, which shows the order: were the middle one at
    // the back, the view behind would hear it.
    front->ignores = true;
    editor.GetView().Click({50, 50});
    EXPECT_EQ(front->text, "d");
    EXPECT_EQ(middle->text, "du");
    EXPECT_EQ(behind->text, "");
}

TEST_F(BackingViewTest, IgnoredPressesGoToTheViewBehind) {
    front->ignores = true;
    editor.GetView().Click({50, 50});
    EXPECT_EQ(front->text, "d");
    EXPECT_EQ(behind->text, "du");
}

} // namespace

} // namespace Fennick
