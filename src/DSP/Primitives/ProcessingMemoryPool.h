// Lends processing code its temporary memory.
#pragma once

#include <cstdint>

namespace DSP {

// Blocks go back in the reverse order of their allocation, with the same size. [under the processing lock]
class ProcessingMemoryPool {
public:
    virtual ~ProcessingMemoryPool() = default;

    // Makes room for this many bytes in all, as long as elements are being loaded; afterwards does nothing.
    virtual void ReserveProcessingMemory(std::uint32_t bytes) = 0;
    // What finds no room comes from the heap. Aligned to 4 bytes only; null for 0 bytes.
    virtual void* AllocateProcessingMemory(std::uint32_t bytes) = 0;
    virtual void FreeProcessingMemory(void* block, std::uint32_t bytes) = 0;
    virtual std::uint32_t GetProcessingMemoryInUse() const = 0;
};

} // namespace DSP
