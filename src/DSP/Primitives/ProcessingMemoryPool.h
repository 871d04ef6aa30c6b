// Where processing code gets the memory that it needs for the length of one block.
#pragma once

#include <cstdint>

namespace DSP {

// Blocks are freed in the reverse order of their allocation, each with the size it was allocated with. They
// are aligned to 4 bytes at best. [processing thread]
class ProcessingMemoryPool {
public:
    virtual ~ProcessingMemoryPool() = default;

    // Makes sure that the pool holds so many bytes. Has an effect only while nothing is processed.
    virtual void ReserveProcessingMemory(std::uint32_t bytes) = 0;
    // From the heap when the pool has too little left.
    virtual void* AllocateProcessingMemory(std::uint32_t bytes) = 0;
    virtual void FreeProcessingMemory(void* block, std::uint32_t bytes) = 0;
    virtual std::uint32_t GetProcessingMemoryInUse() const = 0;
};

} // namespace DSP
