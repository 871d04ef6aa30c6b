// A value together with the lock under which it is used.
#pragma once

#include "VyxBase/Util/CriticalSection.h"
#include "VyxBase/Util/Types.h"

#include <utility>

namespace Atomic {

// Access to the value for as long as the handle lives.
template <typename T>
class LockOnAccessHandle : noncopyable {
public:
    LockOnAccessHandle(T& accessedValue, CriticalSection* heldLock) : value(accessedValue), lock(heldLock) {
        if (lock)
            lock->Lock();
    }

    ~LockOnAccessHandle() {
        if (lock)
            lock->Unlock();
    }

    T& operator*() const { return value; }

    T* operator->() const { return &value; }

private:
    T& value;
    CriticalSection* const lock;
};

// A null lock means that none is needed.
template <typename T>
class LockOnAccessInstance : noncopyable {
public:
    LockOnAccessInstance(T initialValue, CriticalSection* guardingLock)
        : value(std::move(initialValue)), lock(guardingLock) {}

    LockOnAccessHandle<T> Access() { return {value, lock}; }

    CriticalSection* GetLock() const { return lock; }

    // For what the value refers to, where that needs no lock.
    const T& GetUnlocked() const { return value; }

private:
    T value;
    CriticalSection* const lock;
};

} // namespace Atomic
