// Pairs the frames that several producers compute of the same stretch of audio at different moments.
#pragma once

#include "DSP/Element/StreamSync/StreamSyncManager.h"
#include "Platform/Base/LargePages.h"

#include <cstdint>
#include <map>
#include <span>
#include <vector>

namespace DSP {

// Once every stream has delivered a frame for about the same position, there is one aligned frame of each.
// Setting up allocates, the rest doesn't. [one thread at a time]
class DSPSyncManager : public noncopyable {
public:
    DSPSyncManager(std::uint32_t framesPerStream, std::uint32_t frameSize, std::uint32_t maxStreams);

    // Call before the first stream is registered.
    void SetFrameFormat(std::uint32_t framesPerStream, std::uint32_t frameSize);
    // False for an ID that is taken, and when there are maxStreams already.
    bool RegisterStream(std::uint32_t id);

    // Records the frame of a stream that covers length samples from start on. Takes as many values as a frame
    // holds; missing ones are 0.
    void Sync(std::uint32_t id, std::int64_t start, std::int64_t length, std::span<const float> values);

    // Empty until all streams have a frame. The set stays the same until it is consumed.
    std::span<const float> GetAlignedFrame(std::uint32_t id);
    bool TryAlign();
    // Lets go of the aligned set, and of the samples that it covers.
    void Consume(std::int64_t samples);

private:
    using Values = Platform::LargePageVector<float>;

    struct Frame {
        std::int64_t start = 1;
        bool valid = false;
        Values values;
    };

    struct StreamFrames {
        const Frame* FindNearest(std::int64_t position) const; // null while there is none

        std::uint32_t handle; // on the timeline
        std::vector<Frame> ring;
        std::uint32_t writeIndex = 0;
        Values aligned;
    };

    std::uint32_t framesPerStream;
    std::uint32_t frameSize;
    const std::uint32_t maxStreams;
    StreamSync::StreamSyncManager timeline;
    std::map<std::uint32_t, StreamFrames> streams; // by ID
    bool ready = false;
};

} // namespace DSP
