/*
 * Serves small reads from a buffer of up to 65536 frames, or more if a single read needs it. A
 * read that isn't fully covered refills the buffer from its own position on, which suits callers
 * that move forward.
 */
#include "DSP/Element/Offline/ReadaheadCache.h"

#include "DSP/Element/Offline/RenderJob.h"

#include <algorithm>

namespace DSP {

namespace {

constexpr std::uint32_t stretch = 65536;

} // namespace

ReadaheadCache::ReadaheadCache(RenderJob& source, std::uint32_t channelCount, std::uint32_t largestRead)
    : job(source),
      buffer(channelCount, static_cast<std::uint32_t>(
                               std::min<std::uint64_t>(source.GetLength(), std::max(stretch, largestRead)))) {
}

bool ReadaheadCache::Read(std::uint64_t position, std::uint32_t frames, float* const* channels) {
    const std::uint64_t length = job.GetLength();
    // Ruling out frames > length first keeps the subtraction from wrapping, and no sum is formed
    // that could overflow.
    if (frames > length || position > length - frames || frames > buffer.GetFrames())
        return false;
    if (position < first || position + frames > first + cached) {
        first = position;
        cached = static_cast<std::uint32_t>(std::min<std::uint64_t>(buffer.GetFrames(), length - position));
        if (!job.ReadAudio(first, cached, buffer.GetView().GetChannelPointers())) {
            // A failed read may have overwritten part of the buffer, so none of it counts as
            // cached.
            cached = 0;
            return false;
        }
    }
    for (std::uint32_t c = 0; c < buffer.GetChannelCount(); ++c)
        std::copy_n(buffer.GetChannel(c) + (position - first), frames, channels[c]);
    return true;
}

} // namespace DSP
