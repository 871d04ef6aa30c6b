// Notes the first allocation, release or lock that the calling thread makes while a guard lives.
#pragma once

namespace TestSupport {

// Put one around the code that the audio thread runs, then expect Violation() to be null.
// Under a sanitizer, which has its own allocator, nothing is ever noted.
class RealtimeGuard {
public:
    // With allowLocks, pthread_mutex_lock is not noted: for code that runs under the processing lock.
    explicit RealtimeGuard(bool allowLocks = false);

    // Notes every lock but this one, which takes part in a whole block of processing.
    template <typename Mutex>

    requires requires(Mutex& mutex) { mutex.lock(); }

    explicit RealtimeGuard(Mutex& allowed) : RealtimeGuard() {
        LearnAllowedMutex(true);
        allowed.lock();
        allowed.unlock();
        LearnAllowedMutex(false);
    }

    ~RealtimeGuard();
    RealtimeGuard(const RealtimeGuard&) = delete;
    RealtimeGuard& operator=(const RealtimeGuard&) = delete;

    // Name of the first offending call since construction, or null.
    const char* Violation() const;

private:
    static void LearnAllowedMutex(bool learns);
};

} // namespace TestSupport
