/*
 * Checks the view between the desktop and a frame: what it paints, how it turns raw input into the
 * frame's messages, and who gets a key before the host does. The tests play input to the view of
 * an Editor and look at the picture, at lines written down by a recording frame or key handler, or
 * at the host's keys. Some of them post work to the run loop, which goes on only in RunEvents or
 * in a nested wait.
 */
#include "Canvas/UI/Native/Desktop/FrameView.h"

#include "Canvas/UI/Graphics/DrawContext.h"
#include "Canvas/UI/Native/KeyboardMessageHandler.h"
#include "Canvas/UI/Window.h"
#include "Platform/Base/RunLoop.h"
#include "support/Editor.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>
#include <vector>

namespace UI::Native {
namespace {

using Kind = Platform::Input::Kind;
using Lines = std::vector<std::string>;
namespace Flags = Platform::InputFlags;

// Fills itself, and does what the test wants when it is pressed.
class ColouredWindow final : public Window {
public:
    ColouredWindow(Frame& windowFrame, const Rect& place, std::uint32_t itsColour)
        : Window(&windowFrame, nullptr, "Coloured"), colour(itsColour) {
        SetWindowRect(place.left, place.top, place.GetWidth(), place.GetHeight());
    }

    void Draw(DrawContext& context) override {
        // The rectangle starts at zero because a window draws in its own coordinates, wherever it
        // lies in the frame.
        context.DrawRect(Rect::At({}, GetRect().GetSize()), ShapeStyle::Filled, colour, 255);
    }

    // The handler may close the editor and this window with it, so no member is touched after the
    // call.
    bool OnMouseDown(Point, unsigned) override {
        if (pressed)
            pressed();
        return true;
    }

    std::uint32_t colour;
    std::function<void()> pressed;
};

// Writes down each message before any window gets it.
class RecordingFrame final : public Frame {
public:
    using Frame::Frame;

    // Returning true claims the message, so no window below sees it and Send reports it as
    // handled. The distance is added only if there is one, which keeps the lines of all but the
    // wheel short.
    bool PreTranslateMouseMessage(MouseMessage message, Point point, unsigned flags, float dx,
                                  float dy) override {
        std::string line = std::to_string(unsigned(message)) + " at " + std::to_string(point.m_x) + "," +
                           std::to_string(point.m_y) + " flags " + std::to_string(flags);
        if (dx != 0 || dy != 0)
            line += " by " + std::to_string(int(dx)) + "," + std::to_string(int(dy));
        lines.push_back(line);
        return true;
    }

    Lines lines;
};

// One object can serve both before and after the frame; the first word of each line tells the two
// apart. The return value and stop are separate answers: the one claims the key, the other keeps
// it from the rest of the editor.
struct KeyHandler final : KeyboardMessageHandler {
    bool HandleKeyboardMessage(bool afterFrame, bool keyUp, unsigned keyCode, char, unsigned flags, bool,
                               bool& stop) override {
        lines.push_back(std::string(afterFrame ? "after" : "before") + (keyUp ? " up " : " down ") +
                        std::to_string(keyCode) + " " + std::to_string(flags));
        stop = stops;
        return handles;
    }

    Lines lines;
    bool handles = false, stops = false;
};

TEST(FrameView, ShowsTheFrameAtEachScale) {
    for (const int scale : {1, 2}) {
        TestSupport::Editor editor({60, 40}, float(scale));
        editor.GetFrame().backgroundColor = 0xFF102030;
        editor.GetFrame().contentReady = false;
        // Takes points and reads pixels: at scale 2 the point 29,29 is read at 58,58. Each call
        // fetches the picture anew, so it also brings the view up to date.
        const auto pixel = [&](int x, int y) { return editor.GetPicture().GetPixel(x * scale, y * scale); };
        EXPECT_EQ(pixel(0, 0), 0xFF102030u); // no black flash before there is content

        editor.GetFrame().contentReady = true;
        auto* const back = new ColouredWindow(editor.GetFrame(), Rect::At(0, 0, 60, 40), 0xFF00FF00);
        auto* const front = new ColouredWindow(editor.GetFrame(), Rect::At(10, 10, 20, 20), 0xFF0000FF);
        EXPECT_EQ(editor.GetPicture().width, 60 * scale);
        // The front window covers the points 10 to 29, with 30 outside. Checking both sides of
        // each edge would show a scale that is off by one pixel.
        EXPECT_EQ(pixel(9, 10), back->colour);
        EXPECT_EQ(pixel(10, 10), front->colour);
        EXPECT_EQ(pixel(29, 29), front->colour);
        EXPECT_EQ(pixel(30, 29), back->colour);
        EXPECT_FALSE(editor.GetView().IsInvalid());

        // The new colour alone tells the view nothing; it is Invalidate that asks for another
        // painting.
        front->colour = 0xFFFF0000;
        front->Invalidate();
        EXPECT_TRUE(editor.GetView().IsInvalid());
        EXPECT_EQ(pixel(20, 20), front->colour);
    }
}

TEST(FrameView, BringsTheMouseToTheFrame) {
    TestSupport::Editor editor;
    // The host window will own the frame, so a reference is kept for reading its lines. It is made
    // with an empty rectangle and has to get the editor's size from SetFrame.
    auto made = std::make_unique<RecordingFrame>(&editor.GetCanvas(), Point(), Rect());
    RecordingFrame& frame = *made;
    editor.GetHostWindow().SetFrame(std::move(made));
    EXPECT_EQ(frame.GetSize(), (Size{400, 300}));

    struct Case {
        Platform::Input input;
        std::string message;
    };

    // The order counts, as the view remembers a press between the cases. A second click makes a
    // double click, and a third starts over as a plain press. Flags add up: the right button is 4
    // and Control 8, so the press with Control gives 12, and the move after it 1 + 8 = 9. The
    // release that follows carries no flags of its own, yet still counts as the right button, and
    // only the next one is the left again.
    const Case cases[] = {
        {{.kind = Kind::Down, .at = {3, 4}, .clicks = 1}, "0 at 3,4 flags 0"},
        {{.kind = Kind::Up, .at = {3, 4}}, "1 at 3,4 flags 0"},
        {{.kind = Kind::Down, .flags = Flags::Shift, .clicks = 2}, "2 at 0,0 flags 16"},
        {{.kind = Kind::Down, .clicks = 3}, "0 at 0,0 flags 0"},
        {{.kind = Kind::Move, .flags = Flags::LeftButton}, "6 at 0,0 flags 1"},
        {{.kind = Kind::Down, .flags = Flags::RightButton, .clicks = 1}, "3 at 0,0 flags 4"},
        {{.kind = Kind::Up, .flags = Flags::RightButton}, "4 at 0,0 flags 4"},
        // With Control held the left button is the right one until it is released.
        {{.kind = Kind::Down, .flags = Flags::Control, .clicks = 2}, "5 at 0,0 flags 12"},
        {{.kind = Kind::Move, .flags = Flags::LeftButton | Flags::Control}, "6 at 0,0 flags 9"},
        {{.kind = Kind::Up}, "4 at 0,0 flags 4"},
        {{.kind = Kind::Up}, "1 at 0,0 flags 0"},
        {{.kind = Kind::Wheel, .dx = 120, .dy = -120}, "7 at 0,0 flags 0 by 120,-120"},
        {{.kind = Kind::Enter, .at = {1, 1}}, "8 at 1,1 flags 0"},
    };
    for (const auto& [input, message] : cases) {
        frame.lines.clear();
        EXPECT_TRUE(editor.GetView().Send(input));
        EXPECT_EQ(frame.lines, Lines{message});
    }

    // The last case above was an Enter, so the mouse is still inside.
    EXPECT_TRUE(editor.GetHostWindow().IsMouseInside());
    editor.GetView().Send({.kind = Kind::Leave});
    EXPECT_FALSE(editor.GetHostWindow().IsMouseInside());
    editor.GetView().Send({.kind = Kind::Enter});
    EXPECT_TRUE(editor.GetHostWindow().IsMouseInside());
}

TEST(FrameView, FindsWhatLiesUnderAMouseAtRest) {
    struct Entered final : Window {
        using Window::Window;

        void OnMouseEnter(Point, unsigned) override { isEntered = true; }

        void OnMouseLeave(Point, unsigned) override { isEntered = false; }

        bool isEntered = false;
    };

    TestSupport::Editor editor;
    auto* const window = new Entered(&editor.GetFrame(), nullptr, "Entered");
    window->SetWindowRect(0, 0, 20, 20);
    // Asks for moves without a button, which the enter and leave calls depend on here.
    window->wantsMouseMoves = true;
    // A mouse that comes in with a button held is dragging something and must not enter the
    // window; one without a button must. The Leave clears what the round before left behind.
    for (const bool drags : {true, false}) {
        editor.GetView().Send({.kind = Kind::Leave});
        editor.GetView().Send({.kind = Kind::Enter, .at = {5, 5}, .flags = drags ? Flags::LeftButton : 0u});
        EXPECT_EQ(window->isEntered, !drags);
    }

    // A new scale gives it another point.
    const auto place = editor.GetView().GetRectOnScreen();
    editor.GetDesktop().MoveMouse({place.x + 50, place.y + 50});
    EXPECT_FALSE(window->isEntered);
    // The mouse stays at 50 while the editor goes to 40, which leaves it at most 10 points from
    // the corner and so within the window of 20. No mouse message tells the view about it.
    editor.GetDesktop().MoveHost({place.x + 40, place.y + 40});
    editor.GetDesktop().SetScale(1.5);
    EXPECT_TRUE(window->isEntered);
}

TEST(FrameView, OffersKeysToHandlersFrameAndHost) {
    TestSupport::Editor editor;
    KeyHandler handler;
    // The same handler stands on both sides of the frame, so each press and release is written
    // down twice if nobody stops it.
    editor.GetHostWindow().SetKeyboardHandlers(&handler, &handler);
    // The letter is reported by its key, 65, whatever its case. The result is false because nobody
    // claimed it, so the host gets the press and the release.
    EXPECT_FALSE(editor.GetView().Press(u'a', Flags::Shift));
    EXPECT_EQ(handler.lines,
              (Lines{"before down 65 16", "after down 65 16", "before up 65 16", "after up 65 16"}));
    EXPECT_EQ(editor.GetView().GetHostKeys().size(), 2u);

    handler.lines.clear();
    // The handler after the frame is no longer asked, but the key remains unclaimed, so the host's
    // count rises from 2 to 4.
    handler.stops = true; // for the editor, not for the host
    EXPECT_FALSE(editor.GetView().Press(u' '));
    EXPECT_EQ(handler.lines, (Lines{"before down 32 0", "before up 32 0"}));
    EXPECT_EQ(editor.GetView().GetHostKeys().size(), 4u);

    // Now the key is claimed, and the host's count has to stay at 4.
    handler.handles = true;
    EXPECT_TRUE(editor.GetView().Press(u' '));
    EXPECT_EQ(editor.GetView().GetHostKeys().size(), 4u);
}

// A close button closes the editor from its own handler.
TEST(FrameView, BearsItsEndInAHandler) {
    TestSupport::Editor editor;
    auto* const button = new ColouredWindow(editor.GetFrame(), Rect::At(0, 0, 50, 50), 0xFFFFFFFF);
    // The view is still in the middle of its own mouse event when this closes it, so Click has to
    // come back without using what is gone.
    button->pressed = [&] { editor.Close(); };
    editor.GetView().Click({5, 5});
    EXPECT_TRUE(editor.GetDesktop().GetViews().empty());
}

TEST(FrameView, WaitsForAKeyThatNobodyElseSees) {
    TestSupport::Editor editor;
    KeyHandler handler;
    editor.GetHostWindow().SetKeyboardHandlers(&handler, nullptr);
    auto& loop = Platform::RunLoop::Get();
    std::optional<PressedKey> key;
    // WaitForKey runs the loop itself and returns only when it has an answer. The inner task is
    // therefore posted before the wait begins, and runs inside it. The outer one makes the wait
    // start from the loop, as it would from a handler.
    const auto ask = [&](const std::function<void()>& answer) {
        loop.Post([&, answer] {
            loop.Post([&, answer] {
                // A mere move of the mouse must not end the wait.
                editor.GetView().Send({.kind = Kind::Move});
                answer();
            });
            key = GetPlatformSupportFactory().WaitForKey(editor.GetFrame());
        });
        editor.RunEvents();
    };
    ask([&] {
        editor.GetView().Press(u'\b'); // no key
        // Ends the wait that the key before it left open. The handler has seen neither of them, as
        // its empty list shows.
        editor.GetView().Press(Platform::KeyCharacters::F1, Flags::Command);
    });
    ASSERT_TRUE(key);
    EXPECT_EQ(key->keyCode, 112u);
    EXPECT_EQ(key->modifiers, InputFlag::Command);
    EXPECT_TRUE(handler.lines.empty());

    int presses = 0;
    auto* const button = new ColouredWindow(editor.GetFrame(), Rect::At(0, 0, 50, 50), 0xFFFFFFFF);
    button->pressed = [&] { ++presses; };
    // A press of the mouse ends the wait without a key, and key is emptied again, so the F1 from
    // before can't be mistaken for an answer.
    ask([&] { editor.GetView().Send({.kind = Kind::Down, .at = {5, 5}, .clicks = 1}); });
    EXPECT_FALSE(key);
    EXPECT_EQ(presses, 0);
    editor.RunEvents();
    EXPECT_EQ(presses, 1); // the press still counts where it fell
}

TEST(FrameView, GetsCustomEvents) {
    TestSupport::Editor editor;
    std::uint32_t last = 0;
    // Answers 7 with a payload and 8 without, so that 0 can only mean that it wasn't asked.
    editor.GetHostWindow().SetCustomEventHandler([&](std::uint32_t id, void* payload) -> std::uint64_t {
        last = id;
        return payload ? 7 : 8;
    });
    auto& platform = GetPlatformSupportFactory();
    void* const view = editor.GetHostWindow().GetNativeView();
    // Sending calls the handler at once and brings back its answer, while posting below waits for
    // the loop: last stays at 3 until the events run.
    EXPECT_EQ(platform.SendCustomEvent(view, 3, &last), 7u);
    EXPECT_EQ(last, 3u);
    platform.PostCustomEvent(view, 4, nullptr);
    EXPECT_EQ(last, 3u);
    editor.RunEvents();
    EXPECT_EQ(last, 4u);
    // The event is still waiting when the editor closes, and has to be dropped with it.
    platform.PostCustomEvent(view, 5, nullptr);
    editor.Close();
    editor.RunEvents();
    EXPECT_EQ(last, 4u);
    // The pointer was taken while the view was alive. It now has to be recognised as gone, which
    // gives 0 and not the handler's 8.
    EXPECT_EQ(platform.SendCustomEvent(view, 6, nullptr), 0u);
}

} // namespace
} // namespace UI::Native
