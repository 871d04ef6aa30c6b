// The common interface of processors that are set up for a maximum block length.
#pragma once

#include <cstdint>

namespace DSP {

// [one thread at a time]
class AudioProcessor {
public:
    virtual ~AudioProcessor() = default;

    virtual void Initialize(std::uint32_t channelCount, std::uint32_t rate, std::uint32_t maximumBlock) = 0;
    virtual void Process(const float* const* in, std::uint32_t frames, float** out) = 0;
    virtual void Reset() = 0;

    // Initializes again, for another maximum block.
    virtual void Reinitialize(std::uint32_t maximumBlock) { Initialize(channels, sampleRate, maximumBlock); }

    std::uint32_t GetChannelCount() const { return channels; }

    std::uint32_t GetMaxBlock() const { return maxBlock; }

    std::uint32_t GetSampleRate() const { return sampleRate; }

protected:
    std::uint32_t maxBlock = 0;
    std::uint32_t channels = 0;
    std::uint32_t sampleRate = 0; // Hz
};

} // namespace DSP
