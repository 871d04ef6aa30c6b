// One drag out of a view, from the pressed button to the answer of whoever got the data.
#pragma once

#include "Platform/Window/DragAndDrop.h"
#include "Platform/Window/X11/Connection.h"

#include <cstdint>

namespace Platform {
struct Input;
}

namespace Platform::X11 {

class X11Desktop;
class X11View;

class DragSession {
public:
    DragSession(X11Desktop& itsDesktop, X11View& itsView, const DragSpec& itsDrag);
    DragSession(const DragSession&) = delete;
    DragSession& operator=(const DragSession&) = delete;

    DragResult Run();

    // Whether the client message was an answer to this drag.
    bool HandleMessage(const Event& event);

private:
    struct Target {
        WindowID window = 0;
        WindowID recipient = 0; // of the messages, when the window has a proxy
    };

    void OnInput(const Input& input);
    void MoveTo(Point onScreen);
    // Called when the button is up and the target has said what it wants.
    void Drop();
    void Leave();
    void SendPosition();
    void Send(Atom type, std::initializer_list<std::uint32_t> words) const;
    Target FindTarget() const;
    std::uint32_t MakeCursor() const;

    X11Desktop& desktop;
    const Connection& connection;
    X11View& view;
    const DragSpec& drag;
    const WindowID source;
    Target target;
    Point at;                                       // on the screen
    Point pixel;                                    // the same, in pixels
    std::uint32_t operation = DragOperations::None; // that the target would do
    bool isAnswerDue = false;
    bool hasMoved = false; // since the last position was sent
    bool isReleased = false;
    bool isDone = false;
};

} // namespace Platform::X11
