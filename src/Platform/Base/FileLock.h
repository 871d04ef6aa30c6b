// Keeps other processes out while one works on what they share.
#pragma once

#include <sys/file.h>

#include <cerrno>
#include <chrono>
#include <thread>

namespace Platform {

// Locks an open file or folder until it is closed. Whoever has it gets that time: one that is stopped, or
// hangs, must not take the others along. Then errno is EWOULDBLOCK.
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
