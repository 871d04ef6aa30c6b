// The named recursive mutex of which the program's named locks are made.
#pragma once

#include "VyxBase/Util/String.h"

#include <pthread.h>

namespace Atomic {

// With priority inheritance, since the audio thread waits on the processing lock. Has lock, try_lock and
// unlock too, so that std::lock_guard and its like take it.
class CriticalSection {
public:
    explicit CriticalSection(String name);
    ~CriticalSection();
    CriticalSection(const CriticalSection&) = delete;
    CriticalSection& operator=(const CriticalSection&) = delete;

    void Lock();
    bool TryLock();
    void Unlock();

    // Let a thread that waits release all the levels that it holds, perhaps none, and take them back.
    unsigned GiveUp();
    void TakeBack(unsigned heldLevels);

    void lock() { Lock(); }

    bool try_lock() { return TryLock(); }

    void unlock() { Unlock(); }

private:
    const String name; // identifies the lock in a debugger
    pthread_mutex_t mutex;
    unsigned levels = 0; // guarded by the mutex
};

} // namespace Atomic
