// The lock that stands for the main thread, shared by all plug-ins of the process.
#pragma once

#include "Platform/Base/OrderedLock.h"

namespace SharedData {

inline Platform::OrderedLock& GetMainThreadLock() {
    static auto& lock = *new Platform::OrderedLock; // other threads may still want it while the process ends
    return lock;
}

} // namespace SharedData
