/*
 * Reaches a slot by its id through a weak pointer, so a handle may outlive its signal and then
 * does nothing. Locking that pointer keeps the slot's owner alive during the change.
 */
#include "VyxBase/Util/Connection.h"

void Connection::Disconnect() {
    const auto owner = signal.lock();
    if (!owner)
        return;
    if (auto* slot = owner->FindSlot(id)) {
        slot->tracker.reset();
        signal.reset();
    }
}

ScopedConnectionBlock::ScopedConnectionBlock(Connection& blocked, bool block) : connection(blocked) {
    const auto owner = connection.signal.lock();
    auto* slot = block && owner ? owner->FindSlot(connection.id) : nullptr;
    // A nested block finds the slot blocked and stays inactive, so only the outermost one unblocks
    // it.
    if (!slot || slot->blocked)
        return;
    active = slot->blocked = true;
}

ScopedConnectionBlock::~ScopedConnectionBlock() {
    const auto owner = active ? connection.signal.lock() : nullptr;
    if (auto* slot = owner ? owner->FindSlot(connection.id) : nullptr)
        slot->blocked = false;
}
