// The locks that one call of the host holds.
#pragma once

#include "Platform/Base/MainLock.h"
#include "PluginCore/ThreadController.h"
#include "VyxBase/Util/Types.h"

#include <mutex>

class HostLocks : noncopyable {
public:
    enum class Kind { None, Processing, UI, All };

    // The order is fixed: main lock, UI lock, processing lock. Two calls that took them in
    // different orders could wait for each other forever.
    HostLocks(const ThreadController& locks, Kind kind) {
        if (kind == Kind::UI || kind == Kind::All) {
            main = std::unique_lock(Platform::MainLock::Get());
            ui = std::unique_lock(*locks.ui);
        }
        if (kind == Kind::Processing || kind == Kind::All)
            processing = std::unique_lock(*locks.processing);
    }

private:
    // Declared in the order of locking, so they are released in reverse. Those not asked for stay
    // empty.
    std::unique_lock<Platform::MainLock> main;
    std::unique_lock<Atomic::CriticalSection> ui;
    std::unique_lock<Atomic::CriticalSection> processing;
};
