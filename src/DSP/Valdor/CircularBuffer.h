// A ring of past samples that is written and read one block at a time, always in one contiguous run.
#pragma once

#include "DSP/Valdor/Block.h"
#include "Platform/Base/LargePages.h"

#include <cstddef>
#include <cstdint>

namespace DSP::Valdor {

// The storage repeats the ring's first three blocks behind its end, so that no read has to wrap.
class CircularBuffer {
public:
    // The longest delay is given in reference samples.
    CircularBuffer(float sampleRate, std::int64_t longestDelay);
    CircularBuffer(CircularBuffer&&) = default;
    CircularBuffer(const CircularBuffer&) = delete;
    CircularBuffer& operator=(const CircularBuffer&) = delete;

    // For owners that keep several rings in one block of memory, which they clear: starts over in it, and
    // returns what follows the GetStorageLength() floats of this one. Null changes nothing.
    float* UseMemory(float* memory);

    std::size_t GetStorageLength() const { return std::size_t(ringLength) + mirrorLength; }

    std::int64_t GetMaxDelay() const { return maxDelay; }

    std::int32_t GetRingLength() const { return ringLength; }

    std::int32_t GetWritePosition() const { return writePosition; }

    // A delay in reference samples as samples of the running rate.
    std::int32_t ToSamples(std::int64_t delay) const { return std::int32_t(float(delay) * ratio + 0.5f); }

    // Where the current block goes. Mirror() has to follow.
    float* GetWriteBlock() { return samples + writePosition; }

    // Repeats the current block behind the end, if it is one of the first.
    void Mirror() {
        if (writePosition < mirrorLength)
            CopyBlock(GetWriteBlock() + ringLength, GetWriteBlock());
    }

    // A run that starts delay samples before the current block.
    const float* Read(std::int32_t delay) const {
        const auto position = writePosition - delay;
        const float* const run = samples + (position < 0 ? position + ringLength : position);
        FetchBlockBehind(run);
        return run;
    }

    void Advance() {
        writePosition += blockSize;
        if (writePosition >= ringLength)
            writePosition = 0;
        FetchBlock(GetWriteBlock());
    }

    // Clears the samples; the write position stays.
    void ClearSamples();
    // Clears the samples and starts over.
    void Clear();

protected:
    // Starts over, in memory of its own.
    void Resize(std::int64_t longestDelay);

private:
    static constexpr std::int32_t mirrorLength = 3 * blockSize;
    float ratio; // of the running rate to the reference rate
    std::int64_t maxDelay;
    std::int32_t ringLength;
    std::int32_t writePosition = 0;
    Platform::LargePageVector<float> storage; // empty while the memory is the owner's
    float* samples;
};

} // namespace DSP::Valdor
