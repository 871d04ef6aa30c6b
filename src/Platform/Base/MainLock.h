// The lock that stands for the main thread, which a host on this platform doesn't offer.
#pragma once

namespace Platform {

// Recursive, one for the whole process. Taken before every lock of an editor, and that before the one of
// audio processing; audio calls never take it. Used as std::lock_guard guard(MainLock::Get()).
class MainLock {
public:
    struct Functions {
        void (*enter)();
        void (*leave)();
    };

    static MainLock& Get();

    // Lets a library that several plug-ins share supply the lock. Works only before the first use; true when
    // it did.
    bool Replace(Functions functions);

    void lock();
    void unlock();
};

} // namespace Platform
