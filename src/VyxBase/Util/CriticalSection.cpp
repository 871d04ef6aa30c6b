/*
 * Wraps a recursive pthread mutex and counts its levels, so that a thread can drop them all while
 * it waits. The count changes only while the mutex is held: after locking, and before unlocking.
 * What GiveUp returns must go to TakeBack on the same thread.
 */
#include "VyxBase/Util/CriticalSection.h"

#include <system_error>

namespace Atomic {

CriticalSection::CriticalSection(String lockName) : name(std::move(lockName)) {
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_settype(&attributes, PTHREAD_MUTEX_RECURSIVE);
    pthread_mutexattr_setprotocol(&attributes, PTHREAD_PRIO_INHERIT);
    const int error = pthread_mutex_init(&mutex, &attributes);
    pthread_mutexattr_destroy(&attributes);
    if (error)
        throw std::system_error(error, std::generic_category());
}

CriticalSection::~CriticalSection() { pthread_mutex_destroy(&mutex); }

void CriticalSection::Lock() {
    pthread_mutex_lock(&mutex);
    ++levels;
}

bool CriticalSection::TryLock() {
    if (pthread_mutex_trylock(&mutex) != 0)
        return false;
    ++levels;
    return true;
}

void CriticalSection::Unlock() {
    --levels;
    pthread_mutex_unlock(&mutex);
}

unsigned CriticalSection::GiveUp() {
    if (!TryLock())
        return 0; // held by another thread
    const unsigned held = levels;
    for (unsigned i = 0; i < held; ++i)
        Unlock();
    // TryLock added a level of its own: a thread holding 2 counts 3, releases 3 and returns 2.
    return held - 1;
}

void CriticalSection::TakeBack(unsigned heldLevels) {
    for (unsigned i = 0; i < heldLevels; ++i)
        Lock();
}

} // namespace Atomic
