// Notes the first allocation (by new or malloc), release, mutex call or system call that the calling thread
// makes while a guard lives.
#pragma once

namespace TestSupport {

// System calls are seen where the kernel reports them: on x86-64, since Linux 5.11. Put a guard around the
// code that the audio thread runs, then expect Violation() to be null. One at a time. A program linked with
// ReverbRealtimeSanitizer prints the stack at the offence and exits instead, also for the many other calls
// that this runtime knows. Under the address and thread sanitizers, which have their own allocators, nothing
// is noted.
class RealtimeGuard {
public:
    // With allowsOneLock, the first mutex that is taken is allowed, and no other: code that needs the
    // processing lock can't take a second one unnoticed.
    explicit RealtimeGuard(bool allowsOneLock = false);

    // Notes every lock but this one, which takes part in a whole block of processing.
    template <typename Mutex>
        requires requires(Mutex& mutex) { mutex.lock(); }
    explicit RealtimeGuard(Mutex& allowed) : RealtimeGuard(true) {
        allowed.lock();
        allowed.unlock();
    }

    ~RealtimeGuard();
    RealtimeGuard(const RealtimeGuard&) = delete;
    RealtimeGuard& operator=(const RealtimeGuard&) = delete;

    // Name of the first offending call since construction, or null.
    const char* Violation() const;
};

} // namespace TestSupport
