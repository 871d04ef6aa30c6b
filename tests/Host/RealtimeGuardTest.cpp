// The guard that proves blocks safe in real time has to notice each kind of offence.
#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdio>
#include <mutex>
#include <shared_mutex>
#include <string>

namespace {

#ifdef REVERB_REALTIME_SANITIZER
TEST(RealtimeGuardDeathTest, EndsTheTestAtEachKindOfOffence) {
    // Starts the program anew for each death, so that threads of this process can't disturb it.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    // Static, because a lambda that becomes a plain function pointer can't capture.
    static std::mutex processing, another;
    static std::shared_mutex shared;
    static std::string text;
    const std::pair<const char*, void (*)()> offences[] = {
        {"malloc", [] { text.resize(1000); }},
        {"pthread_mutex_lock", [] { another.lock(); }},
        {"pthread_rwlock_rdlock", [] { shared.lock_shared(); }},
        {"fopen", [] { std::fopen("/dev/null", "r"); }},
        {"usleep", [] { usleep(1); }},
    };
    const auto runBlock = [](void (*offend)()) {
        const TestSupport::RealtimeGuard guard(true);
        // Taken under the guard, but before the offence: this free mutex has to be let through, or
        // the malloc case would end here and never reach its malloc.
        const std::lock_guard lock(processing);
        offend();
    };
    for (const auto& [name, offend] : offences)
        EXPECT_DEATH(runBlock(offend), std::string("RealtimeSanitizer.*") + name);
}
#endif

} // namespace
