/*
 * Keeps each stream's latest frames in a ring and picks from each ring the one nearest to a common
 * position. Sync records a frame and reports its block to the timeline; TryAlign derives the
 * position from there, copies the chosen frames and sets ready. While ready is set, new frames
 * don't touch the aligned ones; Consume clears it and shortens the timeline.
 */
#include "DSP/Element/StreamSync/DSPSyncManager.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <stdexcept>

namespace DSP {

// The timeline gets half as many intervals again as all rings have frames: 8 frames and 2 streams
// give 24.
DSPSyncManager::DSPSyncManager(std::uint32_t ringSize, std::uint32_t valueCount, std::uint32_t streamCount)
    : framesPerStream(ringSize),
      frameSize(valueCount),
      maxStreams(streamCount),
      timeline(static_cast<std::uint32_t>(static_cast<float>(ringSize * streamCount) * 1.5f)) {}

void DSPSyncManager::SetFrameFormat(std::uint32_t ringSize, std::uint32_t valueCount) {
    // The write index is taken modulo this number, so it can't be 0.
    framesPerStream = std::max(ringSize, 1u);
    frameSize = valueCount;
}

bool DSPSyncManager::RegisterStream(std::uint32_t id) {
    if (streams.contains(id) || streams.size() >= maxStreams)
        return false;
    const Frame empty{.values = Values(frameSize)};
    streams.emplace(id, StreamFrames{.handle = timeline.AddStream(),
                                     .ring = std::vector<Frame>(framesPerStream, empty),
                                     .aligned = empty.values});
    // The new stream has no frame yet, so a set made without it is no longer complete.
    ready = false;
    return true;
}

void DSPSyncManager::Sync(std::uint32_t id, std::int64_t start, std::int64_t length,
                          std::span<const float> values) {
    const auto found = streams.find(id);
    // Start and length may come from another process. Those that pass can be added up without an overflow.
    constexpr std::int64_t farthest = std::int64_t(1) << 48;
    if (found == streams.end() || length <= 0 || length > farthest || start < -farthest || start > farthest)
        return;
    StreamFrames& stream = found->second;
    timeline.Sync(stream.handle, {start, start + length - 1});
    Frame& frame = stream.ring[stream.writeIndex];
    frame.start = start;
    frame.valid = true;
    const auto count = std::min(values.size(), frame.values.size());
    // The slot may still hold an older frame, so what the new values don't cover is cleared.
    std::fill(std::copy_n(values.begin(), count, frame.values.begin()), frame.values.end(), 0.0f);
    stream.writeIndex = (stream.writeIndex + 1) % framesPerStream;
}

bool DSPSyncManager::TryAlign() {
    if (ready)
        return true;
    if (streams.empty())
        return false;
    // The earliest current block sets the position: streams that are ahead may still have a frame
    // for it in their rings, while the one behind has nothing later to offer.
    std::int64_t reference = std::numeric_limits<std::int64_t>::max();
    for (const auto& [id, stream] : streams) {
        const auto& current = *timeline.GetStream(stream.handle);
        if (!current.valid)
            return false;
        reference = std::min(reference, current.block.start);
    }
    for (auto& [id, stream] : streams) {
        const Frame* const nearest = stream.FindNearest(reference);
        // With 1024 values per frame a distance of 511 samples passes and 512 doesn't. Frames
        // copied before a failure aren't handed out, as ready stays unset.
        if (!nearest || std::abs(nearest->start - reference) >= frameSize / 2)
            return false;
        std::copy(nearest->values.begin(), nearest->values.end(), stream.aligned.begin());
    }
    return ready = true;
}

// Of equally near frames finds the newest: while the transport stands, all frames have the same position.
const DSPSyncManager::Frame* DSPSyncManager::StreamFrames::FindNearest(std::int64_t position) const {
    // With 4 slots and a write index of 1 the order is 0, 3, 2, 1. The strict comparison keeps the
    // newer of two equally near frames.
    const Frame* nearest = nullptr;
    std::size_t i = writeIndex;
    do { // from the newest to the oldest
        i = (i > 0 ? i : ring.size()) - 1;
        const Frame& frame = ring[i];
        if (frame.valid &&
            (!nearest || std::abs(frame.start - position) < std::abs(nearest->start - position)))
            nearest = &frame;
    } while (i != writeIndex);
    return nearest;
}

std::span<const float> DSPSyncManager::GetAlignedFrame(std::uint32_t id) {
    if (!TryAlign())
        return {};
    const auto found = streams.find(id);
    if (found == streams.end())
        throw std::out_of_range("map::at:  key not found");
    return found->second.aligned;
}

void DSPSyncManager::Consume(std::int64_t samples) {
    timeline.Consume(samples);
    // The rings keep their frames, so one may be used again for the next set.
    ready = false;
}

} // namespace DSP
