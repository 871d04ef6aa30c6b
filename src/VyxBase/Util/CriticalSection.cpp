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

void CriticalSection::Lock() { pthread_mutex_lock(&mutex); }

bool CriticalSection::TryLock() { return pthread_mutex_trylock(&mutex) == 0; }

void CriticalSection::Unlock() { pthread_mutex_unlock(&mutex); }

} // namespace Atomic
