#include "Platform/Base/MainLock.h"

#include "Platform/Base/OrderedLock.h"

namespace Platform {

namespace {

// Never destroyed: other threads may still want it while the process ends.
OrderedLock& GetOwnLock() {
    static auto& lock = *new OrderedLock;
    return lock;
}

constexpr MainLock::Functions ownFunctions{[] { GetOwnLock().lock(); }, [] { GetOwnLock().unlock(); }};

constinit MainLock::Supplier supplier = nullptr;

thread_local unsigned heldLevels = 0; // counted here, since a library's functions don't say

const MainLock::Functions& GetFunctions() {
    static const MainLock::Functions functions =
        (supplier ? supplier() : std::nullopt).value_or(ownFunctions);
    return functions;
}

} // namespace

MainLock& MainLock::Get() {
    static MainLock lock;
    return lock;
}

void MainLock::SetSupplier(Supplier newSupplier) { supplier = newSupplier; }

void MainLock::lock() {
    GetFunctions().enter();
    ++heldLevels;
}

void MainLock::unlock() {
    --heldLevels;
    GetFunctions().leave();
}

unsigned MainLock::GiveUp() {
    const unsigned levels = heldLevels;
    while (heldLevels > 0)
        unlock();
    return levels;
}

void MainLock::TakeBack(unsigned levels) {
    while (heldLevels < levels)
        lock();
}

} // namespace Platform
