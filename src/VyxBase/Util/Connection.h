// Weak handles on a signal's slot.
#pragma once

#include <cstdint>
#include <memory>

namespace vyx_signal_detail {

struct SlotBase {
    std::uint64_t id;
    std::weak_ptr<const void> tracker; // empty once disconnected
    bool holdsTracker;                 // a shared owner that must outlive the call
    bool blocked = false;
};

class SignalInternalsInterface {
public:
    virtual ~SignalInternalsInterface() = default;
    virtual SlotBase* FindSlot(std::uint64_t id) = 0;
};

} // namespace vyx_signal_detail

// Dropping a connection does not end it.
class Connection {
public:
    Connection() = default;

    Connection(std::weak_ptr<vyx_signal_detail::SignalInternalsInterface> owner, std::uint64_t slot)
        : signal(std::move(owner)), id(slot) {}

    // The slot is never called again, not even by an emission that is running.
    void Disconnect();

private:
    friend class ScopedConnectionBlock;

    std::weak_ptr<vyx_signal_detail::SignalInternalsInterface> signal;
    std::uint64_t id = 0;
};

// Keeps a slot from being called for the length of a scope; blocks nest.
class ScopedConnectionBlock {
public:
    explicit ScopedConnectionBlock(Connection& blocked, bool block = true);
    ~ScopedConnectionBlock();
    ScopedConnectionBlock(const ScopedConnectionBlock&) = delete;
    ScopedConnectionBlock& operator=(const ScopedConnectionBlock&) = delete;

private:
    const Connection connection;
    bool active = false;
};
