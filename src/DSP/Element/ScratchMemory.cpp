/*
 * Hands out blocks by moving a fill level through one buffer, and falls back to the heap when the
 * rest is too small. Free only lowers that level, so blocks from the buffer must be released in
 * reverse order, with the size they were allocated with.
 */
#include "DSP/Element/ScratchMemory.h"

#include <functional>
#include <new>

namespace DSP {

void ScratchMemory::Reserve(std::uint32_t bytes) {
    // Growing may move the buffer, which would leave blocks in use dangling.
    if (used == 0 && storage.size() < bytes)
        storage.resize(bytes);
}

void* ScratchMemory::Allocate(std::uint32_t bytes) {
    if (bytes == 0)
        return nullptr; // a block at the very end would not be known as ours
    if (bytes > storage.size() - used)
        return ::operator new(bytes);
    void* block = storage.data() + used;
    used += bytes;
    return block;
}

void ScratchMemory::Free(void* block, std::uint32_t bytes) {
    if (!Owns(block))
        ::operator delete(block);
    else if (bytes <= used)
        used -= bytes;
}

bool ScratchMemory::Owns(const void* block) const {
    const std::less<const void*> before;
    return !before(block, storage.data()) && before(block, storage.data() + storage.size());
}

} // namespace DSP
