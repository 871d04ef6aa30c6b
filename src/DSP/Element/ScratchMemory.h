// The stack of bytes behind a processing memory pool.
#pragma once

#include "Platform/Base/LargePages.h"

#include <cstddef>
#include <cstdint>

namespace DSP {

// Has no lock of its own: whoever allocates holds the processing lock.
class ScratchMemory {
public:
    // Does nothing while anything is allocated.
    void Reserve(std::uint32_t bytes);
    // Takes memory from the stack, or from the heap when the stack has no room.
    void* Allocate(std::uint32_t bytes);
    void Free(void* block, std::uint32_t bytes);

    std::uint32_t GetInUse() const { return used; }

private:
    bool Owns(const void* block) const;

    Platform::LargePageVector<std::byte> storage;
    std::uint32_t used = 0;
};

} // namespace DSP
