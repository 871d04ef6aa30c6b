#include "Platform/Base/MainLock.h"

#include <gmock/gmock.h>

#include <mutex>
#include <thread>

namespace {

using Platform::MainLock;

std::recursive_mutex shared;
int entries = 0;

TEST(MainLock, IsReplacedOnlyBeforeItsFirstUse) {
    constexpr MainLock::Functions functions{[] {
                                                shared.lock();
                                                ++entries;
                                            },
                                            [] { shared.unlock(); }};
    static bool replaced = false; // stays so when the test is repeated
    replaced = MainLock::Get().Replace(functions) || replaced;
    EXPECT_FALSE(MainLock::Get().Replace(functions));
    const std::lock_guard lock(MainLock::Get());
    const int before = entries;
    const std::lock_guard again(MainLock::Get());
    EXPECT_EQ(entries - before, replaced ? 1 : 0);
}

} // namespace
