// Notices when the user leaves a view whose list or text field is open.
#pragma once

#include "Platform/Base/RunLoop.h"
#include "Platform/Base/Timer.h"
#include "Platform/Window/Geometry.h"
#include "Platform/Window/X11/Connection.h"
#include "Platform/Window/X11/PressWatch.h"

#include <cstdint>
#include <optional>

namespace Platform::X11 {

class X11Desktop;
class X11View;

// The list or field gets the keys until the user goes on elsewhere: presses a button there, brings another
// window to the front, or moves the one that a list belongs to.
class AskingView {
public:
    enum class With : std::uint8_t { List, Field };

    explicit AskingView(X11Desktop& itsDesktop);

    // Null when neither is open.
    void Set(X11View* newView, With newKind);

    // True for a press anywhere on the screen.
    bool HandlePress(const Event& event);
    void HandleMoved(WindowID window);

    // Whether the list or field stays open although this window has the keys now.
    bool Outlasts(WindowID focus) const;

    // The keyboard is grabbed just as long as the list or field wants the keys and they are elsewhere in the
    // host's window. A menu or drag that has all input wins.
    void HoldKeys();
    void HoldKeysAfterMenu();

    bool AreKeysGrabbed() const { return isGrabbed; }

private:
    void WatchHost(WindowID newHost);
    void Grab(bool grab);
    void AskAgain();

    X11Desktop& desktop;
    PressWatch presses;
    X11View* view = nullptr;
    With kind = With::List;
    WindowID host = 0; // the one around the view that the window manager knows
    Rect place;        // of the view, on the screen
    bool isGrabbed = false;
    RunLoop::Clock::time_point patienceEnd;
    std::optional<Timer> retry; // while another program has the keyboard
};

} // namespace Platform::X11
