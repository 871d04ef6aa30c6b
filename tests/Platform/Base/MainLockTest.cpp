/*
 * Supplies the main lock during static initialization, before the test first asks for it, and
 * counts how often it is requested and entered.
 */
#include "Platform/Base/MainLock.h"

#include <gmock/gmock.h>

#include <mutex>

namespace {

using Platform::MainLock;

std::recursive_mutex shared;
int entries = 0;
int requests = 0;

[[maybe_unused]] const bool isSupplied = [] {
    MainLock::SetSupplier([]() -> std::optional<MainLock::Functions> {
        ++requests;
        return MainLock::Functions{[] {
                                       shared.lock();
                                       ++entries;
                                   },
                                   [] { shared.unlock(); }};
    });
    return true;
}();

TEST(MainLock, IsTheOneThatASharedLibrarySupplies) {
    const std::lock_guard lock(MainLock::Get());
    const int before = entries;
    const std::lock_guard again(MainLock::Get());
    // The first lock is already counted in before, so the 1 is the second lock's call, which gets
    // in because the mutex is recursive.
    EXPECT_EQ(entries - before, 1);
    EXPECT_EQ(requests, 1);
}

} // namespace
