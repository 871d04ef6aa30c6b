/*
 * Gives the steady clock's milliseconds, or those of a shared atomic while a Manual lives, which
 * begins at the steady time and moves by Advance.
 */
#include "Platform/Base/Clock.h"

#include <atomic>
#include <chrono>

namespace Platform {

namespace {

constexpr std::int64_t notManual = -1;

std::atomic<std::int64_t> manualTime = notManual;

std::int64_t GetSteadyTime() {
    const auto time = std::chrono::steady_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::milliseconds>(time).count();
}

} // namespace

std::int64_t Clock::GetMilliseconds() {
    // Read once, so that a Manual that ends meanwhile can't make this return -1.
    const std::int64_t time = manualTime;
    return time == notManual ? GetSteadyTime() : time;
}

Clock::Manual::Manual() { manualTime = GetSteadyTime(); }

Clock::Manual::~Manual() { manualTime = notManual; }

void Clock::Manual::Advance(std::int64_t milliseconds) { manualTime += milliseconds; }

} // namespace Platform
