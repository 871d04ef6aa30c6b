/*
 * Sets up the ring's memory and starts it over: samples points either into the ring's own storage
 * or into a run that an owner lends and clears.
 */
#include "DSP/Valdor/CircularBuffer.h"

#include <algorithm>

namespace DSP::Valdor {

CircularBuffer::CircularBuffer(float sampleRate, std::int64_t longestDelay)
    : ratio(sampleRate / referenceRate) {
    Resize(longestDelay);
}

void CircularBuffer::Resize(std::int64_t longestDelay) {
    maxDelay = longestDelay;
    // Whole blocks, so that a written block ends at the ring's end at the latest: for 100 samples,
    // (3 + 2) * 32 = 160.
    ringLength = (ToSamples(longestDelay) / std::int32_t(blockSize) + 2) * std::int32_t(blockSize);
    writePosition = 0;
    storage.assign(GetStorageLength(), 0);
    samples = storage.data();
}

float* CircularBuffer::UseMemory(float* memory) {
    if (!memory)
        return nullptr;
    writePosition = 0;
    storage = {};
    samples = memory;
    return memory + GetStorageLength();
}

void CircularBuffer::ClearSamples() { std::fill_n(samples, GetStorageLength(), 0.f); }

void CircularBuffer::Clear() {
    ClearSamples();
    writePosition = 0;
}

} // namespace DSP::Valdor
