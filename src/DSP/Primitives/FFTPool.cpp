/*
 * Keeps one slot per order and fills it at most once. Readers take the pointer with an acquire
 * load, and a missing one sends them through the lock to Create.
 */
#include "DSP/Primitives/FFTPool.h"

#include <mutex>

namespace Util {

FFTPool::FFTPool(const String& name) : lock(String("%1 Critical Section").Arg(name)) {}

FFTPool::~FFTPool() {
    for (const auto& setup : setups)
        delete setup.load();
}

// Needs the lock and an order below 32. Looks again because another thread may have filled the
// slot during the wait. A failed attempt leaves null, so the next call retries.
void FFTPool::Create(std::uint32_t order) {
    if (!setups[order].load(std::memory_order_relaxed))
        setups[order].store(DSP::RealFFTSetup::Create(order).release(), std::memory_order_release);
}

void FFTPool::Prepare(std::uint32_t order) {
    if (order >= setups.size() || setups[order].load(std::memory_order_acquire))
        return;
    const std::lock_guard guard(lock);
    Create(order);
    preparedMask.fetch_or(std::uint32_t(1) << order);
}

const DSP::RealFFTSetup* FFTPool::Get(std::uint32_t order) {
    if (order >= setups.size())
        return nullptr;
    if (const auto* setup = setups[order].load(std::memory_order_acquire))
        return setup;
    const std::lock_guard guard(lock);
    Create(order);
    return setups[order].load(std::memory_order_relaxed);
}

} // namespace Util
