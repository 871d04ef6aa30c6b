// A recursive lock that its waiters get in the order in which they came.
#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>
#include <thread>

namespace Platform {

// Without the order, a thread that takes the lock again and again would shut out the host's.
class OrderedLock {
public:
    void lock();
    void unlock();

private:
    std::mutex mutex;
    std::condition_variable changed;
    std::thread::id owner{};
    unsigned depth = 0;
    std::uint64_t nextTicket = 0;
    std::uint64_t servedTicket = 0;
};

} // namespace Platform
