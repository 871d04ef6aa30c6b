// Keeps other processes out while one works on what they share.
#pragma once

#include <sys/file.h>

#include <cerrno>
#include <chrono>
#include <thread>

namespace Platform {

// Locks an open file or folder until it is closed. Waits no longer than patience for whoever has the lock,
// who may be stopped or hang; then returns false, with EWOULDBLOCK in errno.
inline bool LockFile(int descriptor, std::chrono::milliseconds patience) {
    while (flock(descriptor, LOCK_EX | LOCK_NB) != 0) {
        if (errno != EWOULDBLOCK || patience.count() <= 0)
            return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        --patience;
    }
    return true;
}

} // namespace Platform
