// Memory for the long buffers of sound, in pages so large that allocating and using it is quick.
#pragma once

#include <cstddef>
#include <vector>

namespace Platform {

// For containers. Blocks share pages, which go back to the system with the last block in them, except the
// page that is being filled; all blocks are aligned to cache lines. [any thread but the audio thread]
class LargePages {
public:
    static constexpr std::size_t alignment = 64;

    // Throws std::bad_alloc.
    static void* Allocate(std::size_t bytes);
    static void Free(void* block);
};

template <typename T>
struct LargePageAllocator {
    using value_type = T;

    LargePageAllocator() = default;

    template <typename Other>
    LargePageAllocator(const LargePageAllocator<Other>&) {}

    T* allocate(std::size_t count) { return static_cast<T*>(LargePages::Allocate(count * sizeof(T))); }

    void deallocate(T* block, std::size_t) { LargePages::Free(block); }

    bool operator==(const LargePageAllocator&) const = default;
};

template <typename T>
using LargePageVector = std::vector<T, LargePageAllocator<T>>;

// Base of classes whose objects each block of audio needs: side by side they cost few pages and cache misses.
class InLargePages {
public:
    static void* operator new(std::size_t bytes) { return LargePages::Allocate(bytes); }

    static void operator delete(void* object) { LargePages::Free(object); }
};

} // namespace Platform
