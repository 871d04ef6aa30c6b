// Handles other programs' drags over our views, by the Xdnd protocol.
#pragma once

#include "Platform/Window/DragAndDrop.h"
#include "Platform/Window/X11/Connection.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Platform::X11 {

class X11Desktop;
class X11View;

class DropReceiver {
public:
    explicit DropReceiver(X11Desktop& itsDesktop) : desktop(itsDesktop) {}

    // Whether the client message was about a drag.
    bool HandleMessage(const Event& event);

private:
    class Data;

    void OnEnter(const Event& event);
    void OnPosition(const Event& event, X11View& view);
    void OnLeave(X11View& view);
    void OnDrop(X11View& view);
    DropTarget* GetTarget(X11View& view) const;
    // Asks the server when a view first wants to know, since each name takes a question.
    const std::vector<std::string>& GetTypes();

    X11Desktop& desktop;
    WindowID source = 0;
    std::vector<AtomID> typeAtoms; // without those of a long list
    bool hasTypeList = false;
    std::optional<std::vector<std::string>> types;
    std::uint32_t operations = DragOperations::None; // that the source allows
    std::uint32_t operation = DragOperations::None;  // that a drop would do
    Point at;                                        // in the view
    WindowID over = 0;                               // whose target has heard of the drag
};

} // namespace Platform::X11
