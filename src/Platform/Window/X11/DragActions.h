// The operations of a drag as the Xdnd protocol names them.
#pragma once

#include "Platform/Window/DragAndDrop.h"
#include "Platform/Window/X11/Connection.h"

#include <cstdint>

namespace Platform::X11 {

// The action of the first operation that is set, 0 for none.
inline AtomID GetDragAction(const Connection& connection, std::uint32_t operations) {
    if (operations & DragOperations::Copy)
        return connection.GetAtom(Atom::XdndActionCopy);
    if (operations & DragOperations::Move)
        return connection.GetAtom(Atom::XdndActionMove);
    return operations & DragOperations::Link ? connection.GetAtom(Atom::XdndActionLink) : 0;
}

// Unknown actions count as copying, which is always safe.
inline std::uint32_t GetDragOperation(const Connection& connection, AtomID action) {
    if (action == 0)
        return DragOperations::None;
    if (action == connection.GetAtom(Atom::XdndActionMove))
        return DragOperations::Move;
    return action == connection.GetAtom(Atom::XdndActionLink) ? DragOperations::Link : DragOperations::Copy;
}

} // namespace Platform::X11
