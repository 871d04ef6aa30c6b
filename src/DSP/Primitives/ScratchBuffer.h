// Floats for the length of one call, from the processing memory or else from the heap.
#pragma once

#include "DSP/Primitives/ProcessingMemoryPool.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace DSP {

// Uninitialised when it comes from the pool, else zero. [processing thread, when there is a pool]
class ScratchBuffer {
public:
    // What a pool has to hold for a buffer of count floats.
    static constexpr std::uint32_t GetPoolBytes(std::uint32_t count) { return 4 * count + 4; }

    ScratchBuffer(ProcessingMemoryPool* memoryPool, std::uint32_t floatCount)
        : pool(memoryPool), count(floatCount) {
        if (pool)
            block = pool->AllocateProcessingMemory(GetPoolBytes(count));
        if (block) {
            void* start = block;
            std::size_t space = GetPoolBytes(count);
            data = static_cast<float*>(std::align(alignof(float), count * sizeof(float), start, space));
        } else {
            heap.resize(count);
            data = heap.data();
        }
    }

    ~ScratchBuffer() {
        if (block)
            pool->FreeProcessingMemory(block, GetPoolBytes(count));
    }

    ScratchBuffer(const ScratchBuffer&) = delete;
    ScratchBuffer& operator=(const ScratchBuffer&) = delete;

    float* Get() const { return data; }

    float& operator[](std::size_t index) const { return data[index]; }

private:
    ProcessingMemoryPool* const pool;
    const std::uint32_t count;
    void* block = nullptr;
    std::vector<float> heap;
    float* data = nullptr;
};

} // namespace DSP
