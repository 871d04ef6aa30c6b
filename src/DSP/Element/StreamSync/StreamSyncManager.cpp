/*
 * Maps blocks of sample positions to places on one timeline. Sync looks for a known interval that
 * a block fits into and otherwise appends the block; Consume cuts from the front and moves the
 * streams' positions along. The total must equal the sum of the interval lengths, as the place of
 * an appended block is taken from it.
 */
#include "DSP/Element/StreamSync/StreamSyncManager.h"

#include <algorithm>

namespace StreamSync {

StreamSyncManager::StreamSyncManager(std::uint32_t intervalCount)
    : maxIntervals(std::max(intervalCount, 1u)) {
    intervals.reserve(maxIntervals);
}

std::uint32_t StreamSyncManager::AddStream() {
    streams.emplace(nextHandle, Stream());
    return nextHandle++;
}

const Stream* StreamSyncManager::GetStream(std::uint32_t handle) const {
    const auto found = streams.find(handle);
    return found != streams.end() ? &found->second : nullptr;
}

std::optional<std::int64_t> StreamSyncManager::Sync(std::uint32_t handle, Interval block) {
    const auto found = streams.find(handle);
    if (found == streams.end())
        return {};
    Stream& stream = found->second;
    std::int64_t position = 0;
    if (const auto place = FindPlace(stream, block.start)) {
        Interval& interval = intervals[place->interval];
        position = place->first + (block.start - interval.start);
        // Only the last interval may grow, since a longer one before it would shift the places
        // after it. Elsewhere the block is cut at the interval's end.
        if (block.last > interval.last && place->interval + 1 == intervals.size()) {
            total += block.last - interval.last;
            interval.last = block.last;
        }
        block.last = std::min(block.last, interval.last);
    } else {
        position = Append(block);
    }
    // Append may call Consume, which changes this stream as well, so the new state is stored
    // afterwards.
    stream = {position, block, true};
    return position;
}

std::optional<StreamSyncManager::Place> StreamSyncManager::FindPlace(const Stream& stream,
                                                                     std::int64_t start) const {
    if (!stream.valid) {
        std::int64_t first = total;
        // A stream without a current block joins at the newest interval that holds its start.
        for (std::size_t k = intervals.size(); k-- > 0;) {
            first -= intervals[k].GetLength();
            if (intervals[k].Contains(start))
                return Place{k, first};
        }
        return {};
    }
    // A stream that moves on may stay in its interval; one that repeats itself needs a later one.
    const bool movesOn = stream.block.last < start;
    std::int64_t first = 0;
    for (std::size_t k = 0; k < intervals.size(); ++k) {
        const std::int64_t end = first + intervals[k].GetLength();
        // A stream at position 0 with block 0 to 63 that reports 0 again can't reuse the interval
        // 0 to 99 at place 0. If there is no other, a new one is appended at 100, where the next
        // stream to repeat itself finds it, as 100 is beyond 0 + 1.
        if (intervals[k].Contains(start) && (movesOn ? end : first) > stream.position + 1)
            return Place{k, first};
        first = end;
    }
    return {};
}

std::int64_t StreamSyncManager::Append(Interval block) {
    if (!intervals.empty() && block.start == intervals.back().last + 1) {
        intervals.back().last = block.last;
    } else {
        // Makes room before the insertion, so that the reserved capacity is enough, and before
        // total is read, which Consume lowers.
        if (intervals.size() == maxIntervals)
            Consume(intervals.front().GetLength());
        intervals.push_back(block);
    }
    const std::int64_t position = total;
    total += block.GetLength();
    return position;
}

void StreamSyncManager::Consume(std::int64_t count) {
    for (auto& [handle, stream] : streams) {
        if (stream.position >= count) {
            stream.position -= count;
        } else if (stream.position + stream.block.GetLength() > count) {
            // The rest of a partly consumed block stays: at position 10 with 100 to 163, consuming
            // 30 leaves 120 to 163 at position 0.
            stream.block.start += count - stream.position;
            stream.position = 0;
        } else {
            stream.valid = false;
        }
    }
    // With lengths of 100 and 50 and a count of 120, the first interval goes, the second loses 20
    // and total becomes 30.
    auto kept = intervals.begin();
    for (; kept != intervals.end() && kept->GetLength() <= count; ++kept) {
        count -= kept->GetLength();
        total -= kept->GetLength();
    }
    if (kept != intervals.end()) {
        kept->start += count;
        total -= count;
    }
    intervals.erase(intervals.begin(), kept);
}

} // namespace StreamSync
