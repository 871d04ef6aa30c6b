#include "DSP/Valdor/CircularBuffer.h"

#include <algorithm>

namespace DSP::Valdor {

CircularBuffer::CircularBuffer(float sampleRate, std::int64_t longestDelay)
    : ratio(sampleRate / referenceRate),
      maxDelay(longestDelay),
      ringLength((ToSamples(longestDelay) / std::int32_t(blockSize) + 2) * std::int32_t(blockSize)),
      storage(std::size_t(ringLength) + mirrorLength) {}

void CircularBuffer::ClearSamples() { std::ranges::fill(storage, 0.f); }

void CircularBuffer::Clear() {
    ClearSamples();
    writePosition = 0;
}

} // namespace DSP::Valdor
