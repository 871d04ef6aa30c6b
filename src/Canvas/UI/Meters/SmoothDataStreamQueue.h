// Keeps streamed audio from the moment a meter delivers it to the moments when a view shows it.
#pragma once

#include "DSP/Primitives/MultichannelBuffer.h"
#include "VyxBase/Util/String.h"

#include <cstdint>
#include <functional>
#include <map>
#include <vector>

namespace UI {

// All streams share one reading position. [main thread]
class SmoothDataStreamQueue {
public:
    using StreamDataMap = std::map<String, DSP::MultichannelBufferView<const float>>;
    using Emit = std::function<void(StreamDataMap)>;

    struct Settings {
        std::uint32_t capacityFrames = 0;
        std::vector<String> streamNames{};
    };

    // Frames of a view, from the first on.
    struct Range {
        std::uint32_t first = 0;
        std::uint32_t count = 0;
    };

    explicit SmoothDataStreamQueue(const Settings& settings);

    std::uint32_t GetPendingFrames() const;

    // Reads up to this many frames of every stream. They are valid until the next ones are added.
    StreamDataMap Read(std::uint32_t frames);

    // Drops the oldest frames beyond the capacity, and returns their number. Throws a std::out_of_range, and
    // changes nothing, when one of the streams is missing.
    std::uint32_t Append(const StreamDataMap& views, Range range);

    // Adds frames. If they don't fit, or flush is set, it first emits chunks until no more than the
    // threshold, or than one chunk, is left.
    void Push(const StreamDataMap& views, bool flush, std::uint32_t startThreshold,
              std::uint32_t framesPerChunk, const Emit& emit);

private:
    using Buffer = DSP::MultichannelBuffer<float>;

    std::uint32_t GetPendingFrames(const Buffer& stream) const;
    void AppendTo(Buffer& stream, DSP::MultichannelBufferView<const float> incoming, std::uint32_t dropped);
    void Drain(const StreamDataMap& views, Range& range, std::uint32_t startThreshold,
               std::uint32_t framesPerChunk, const Emit& emit);

    const std::uint32_t capacityFrames;
    std::map<String, Buffer> streams;
    std::uint32_t readOffset = 0; // frames at the front that were read already
};

} // namespace UI
