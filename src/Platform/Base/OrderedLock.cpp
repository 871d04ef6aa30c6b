/*
 * Gives each new waiter a ticket and serves the tickets in turn, while the owner only counts its
 * depth.
 */
#include "Platform/Base/OrderedLock.h"

namespace Platform {

void OrderedLock::lock() {
    std::unique_lock guard(mutex);
    const auto self = std::this_thread::get_id();
    if (owner != self) {
        const auto ticket = nextTicket++;
        changed.wait(guard, [&] { return servedTicket == ticket; });
        owner = self;
    }
    ++depth;
}

void OrderedLock::unlock() {
    const std::lock_guard guard(mutex);
    if (--depth > 0)
        return;
    owner = {};
    ++servedTicket;
    // Wakes all waiters, since each must compare its own ticket.
    changed.notify_all();
}

} // namespace Platform
