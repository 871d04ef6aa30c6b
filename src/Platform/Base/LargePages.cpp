#include "Platform/Base/LargePages.h"

#include <sys/mman.h>

#include <cstdint>
#include <mutex>
#include <new>
#include <utility>

namespace Platform {

#if defined(__SANITIZE_ADDRESS__)

// Each block by itself, so that the sanitizer sees its ends.
void* LargePages::Allocate(std::size_t bytes) { return operator new(bytes, std::align_val_t(alignment)); }

void LargePages::Free(void* block) { operator delete(block, std::align_val_t(alignment)); }

#else

namespace {

constexpr std::size_t pageSize = std::size_t{2} << 20;

// The beginning of a run of pages. Every block starts in the first page, so that its address leads here.
struct alignas(LargePages::alignment) Run {
    std::size_t size;
    std::size_t used;   // from the beginning on
    std::size_t blocks; // that are in use
};

constinit std::mutex mutex;
constinit Run* current = nullptr; // where the next blocks go

constexpr std::size_t RoundUp(std::size_t bytes, std::size_t step) {
    return (bytes + step - 1) / step * step;
}

Run* Map(std::size_t size) {
    void* const mapped =
        mmap(nullptr, size + pageSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (mapped == MAP_FAILED)
        throw std::bad_alloc();
    auto* const begin = static_cast<std::byte*>(mapped);
    const auto address = reinterpret_cast<std::uintptr_t>(begin);
    const std::size_t skipped = RoundUp(address, pageSize) - address;
    if (skipped != 0)
        munmap(begin, skipped);
    if (skipped != pageSize)
        munmap(begin + skipped + size, pageSize - skipped);
    // If the system has no large pages to give, small ones will do.
    madvise(begin + skipped, size, MADV_HUGEPAGE);
    return new (begin + skipped) Run{size, sizeof(Run), 0};
}

void Unmap(Run* run) { munmap(run, run->size); }

Run* FindRun(void* block) {
    return reinterpret_cast<Run*>(reinterpret_cast<std::uintptr_t>(block) / pageSize * pageSize);
}

void* Take(Run& run, std::size_t bytes) {
    ++run.blocks;
    return reinterpret_cast<std::byte*>(&run) + std::exchange(run.used, run.used + bytes);
}

} // namespace

void* LargePages::Allocate(std::size_t bytes) {
    if (bytes > SIZE_MAX / 2)
        throw std::bad_alloc();
    bytes = RoundUp(bytes, alignment);
    if (sizeof(Run) + bytes > pageSize)
        return Take(*Map(RoundUp(sizeof(Run) + bytes, pageSize)), bytes);
    const std::lock_guard lock(mutex);
    if (!current || current->used + bytes > current->size) {
        Run* const next = Map(pageSize);
        if (current && current->blocks == 0)
            Unmap(current);
        current = next;
    }
    return Take(*current, bytes);
}

void LargePages::Free(void* block) {
    if (!block)
        return;
    const std::lock_guard lock(mutex);
    Run* const run = FindRun(block);
    if (--run->blocks != 0)
        return;
    if (run == current)
        run->used = sizeof(Run);
    else
        Unmap(run);
}

#endif

} // namespace Platform
