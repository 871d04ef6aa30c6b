// Counts a parameter's changes that are still on their way from the UI side to the audio side.
#pragma once

#include <atomic>
#include <cstdint>

namespace DSP {

// While it isn't zero, the older audio-side value is kept from overwriting the newer one on the UI side.
class PendingCount {
public:
    // [main thread] before the command that carries the change is posted.
    void Raise() { count.fetch_add(1, std::memory_order_relaxed); }

    // [audio side] once the command has stored the value.
    void Lower() { count.fetch_sub(1, std::memory_order_release); }

    bool IsZero() const { return count.load(std::memory_order_acquire) == 0; }

private:
    std::atomic<std::int32_t> count = 0;
};

} // namespace DSP
