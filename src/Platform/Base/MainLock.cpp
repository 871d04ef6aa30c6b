#include "Platform/Base/MainLock.h"

#include <atomic>
#include <mutex>

namespace Platform {

namespace {

// Never destroyed: other threads may still want it while the process ends.
std::recursive_mutex& OwnMutex() {
    static auto& mutex = *new std::recursive_mutex;
    return mutex;
}

constexpr MainLock::Functions ownFunctions{[] { OwnMutex().lock(); }, [] { OwnMutex().unlock(); }};

constinit std::atomic<const MainLock::Functions*> chosen = nullptr;

const MainLock::Functions& Choose(const MainLock::Functions& functions) {
    const MainLock::Functions* present = nullptr;
    return chosen.compare_exchange_strong(present, &functions) ? functions : *present;
}

} // namespace

MainLock& MainLock::Get() {
    static MainLock lock;
    return lock;
}

bool MainLock::Replace(Functions functions) {
    const auto* replacement = new Functions(functions); // for the rest of the process
    if (&Choose(*replacement) == replacement)
        return true;
    delete replacement;
    return false;
}

void MainLock::lock() { Choose(ownFunctions).enter(); }

void MainLock::unlock() { Choose(ownFunctions).leave(); }

} // namespace Platform
