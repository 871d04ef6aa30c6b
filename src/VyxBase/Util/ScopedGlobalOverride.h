// A value of the process-wide override slot, saved to be put back later.
#pragma once

#include <cstdint>

namespace Util {

// The slot says what the plug-in is doing, but nothing acts on it. [any thread]
class ScopedGlobalOverride {
public:
    // What the slot holds now.
    static ScopedGlobalOverride Save();

    static ScopedGlobalOverride Empty() { return ScopedGlobalOverride(0); }

    // Says that something is being made.
    static ScopedGlobalOverride Marker() { return ScopedGlobalOverride(0xFFFFFFFF); }

    // Puts this value into the slot, and returns what was there before.
    std::uint64_t Restore() const;

private:
    explicit ScopedGlobalOverride(std::uint64_t saved) : value(saved) {}

    const std::uint64_t value;
};

} // namespace Util
