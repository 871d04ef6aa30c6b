// A lock in place of the main thread, which hosts on this platform don't offer.
#pragma once

#include <optional>

namespace Platform {

// Recursive, one for the whole process. Taken before every editor's lock, which is taken before that of audio
// processing; audio calls never take it. Used as std::lock_guard guard(MainLock::Get()).
class MainLock {
public:
    struct Functions {
        void (*enter)();
        void (*leave)();
    };

    // Looks for the lock in a library that several plug-ins share; nothing when there is none.
    using Supplier = std::optional<Functions> (*)();

    static MainLock& Get();

    // Asked once, at the first use. To be set while the program loads.
    static void SetSupplier(Supplier newSupplier);

    void lock();
    void unlock();

    // For a thread that waits: releases the lock as often as the thread has taken it here, and takes it again
    // as often.
    unsigned GiveUp();
    void TakeBack(unsigned levels);
};

} // namespace Platform
