// The user's mouse: where it is, what it presses, and which views have heard of that.
#pragma once

#include "Platform/Base/RunLoop.h"
#include "Platform/Window/Geometry.h"
#include "Platform/Window/Input.h"
#include "Platform/Window/X11/Connection.h"

#include <cstdint>
#include <optional>

namespace Platform::X11 {

class X11Desktop;
class X11View;

// Places are in pixels of the screen.
class Pointer {
public:
    explicit Pointer(X11Desktop& itsDesktop) : desktop(itsDesktop) {}

    // Whether the left or right button was pressed; to the server, notches of the wheel are presses too.
    static bool IsPress(const Event& event);

    // Takes over the mouse's state from an event of the mouse or of a key.
    void Follow(const Event& event);
    // What a view hears of the mouse: nothing of buttons and crossings that nobody needs. Call it once for
    // each event, since it counts the clicks.
    std::optional<Input> MakeInput(const Event& event);

    void ForgetClicks() { lastClick = {}; }

    // These come from events, and in between from the server.
    Point GetPlace();
    // The outermost window below the mouse, or just after an event the one that it went to. None over the
    // desktop, nor over what isn't the server's: under Wayland the mouse's place is an old one then.
    WindowID GetWindow();
    std::uint16_t GetModifiers(); // as the server has them

    // The time of the user's last event, as the server counts it.
    std::uint32_t GetTime() const { return time; }

    bool IsButtonHeld() const;
    bool IsHeldIn(const X11View& view) const; // since a press there

    // Uses up one of a view's tries to take back its keys after a press; false without one. There are two,
    // for half a second: a window manager may give them to the host's window, and its toolkit to one inside.
    bool CountTakeBack();

    // A view hears of a release if it heard of that button's press.
    void NotePress(X11View& view, const Input& press);
    bool TakePress(const X11View& view, const Input& release);

    // A release that a question or a new scale kept from a view, which hears of it afterwards.
    struct Release {
        X11View& view;
        std::uint32_t flags;
    };

    void Postpone(const Input& release);
    bool IsReleaseDue() const;
    std::optional<Release> TakeDueRelease();

    // Whether this event, after a drag from another window for instance, is the first to tell that the mouse
    // has come into the view, or has left it.
    bool HasCrossedUnheard(const X11View* view, const Event& event) const;
    // False when the view knows already, although a menu lay between.
    bool NoteCrossing(X11View& view, bool isEntry);
    // Lets the views catch up with what the mouse did while its events went elsewhere.
    void EndGrab();

    void DoubtHover() { isHoverInDoubt = true; }

    void DoubtPlace() { placeTime = {}; }

    void SettleHover();

    // The view that has heard that the mouse is over it; null for none.
    const X11View* GetHovered() const { return hovered; }

    void Forget(const X11View& view);

private:
    struct Click {
        std::uint8_t button = 0;
        std::uint32_t time = 0;
        Point at;
        int count = 0;
    };

    struct Button {
        bool isHeld = false;
        X11View* view = nullptr; // has heard of the press, but not yet of the release
        std::uint32_t flags = 0; // of the press
        bool isReleaseDue = false;
    };

    Button& GetButton(const Input& input) { return input.flags & InputFlags::RightButton ? right : left; }

    int CountClicks(const Event& press);
    void AskServer();

    X11Desktop& desktop;
    Point place;
    WindowID window = 0;
    std::uint16_t modifiers = 0;
    RunLoop::Clock::time_point placeTime; // when the server reported it
    std::uint32_t time = 0;
    Click lastClick;
    RunLoop::Clock::time_point lastPress;
    int takeBacksLeft = 0;
    Button left, right;
    X11View* hovered = nullptr;
    bool isHoverInDoubt = false;
};

} // namespace Platform::X11
