// Places blocks of several streams on one timeline, also when the host's transport jumps.
#pragma once

#include "VyxBase/Util/Types.h"

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

namespace StreamSync {

// Sample positions, both inclusive.
struct Interval {
    std::int64_t start;
    std::int64_t last;

    std::int64_t GetLength() const { return last >= start ? last - start + 1 : 0; }

    bool Contains(std::int64_t sample) const { return start <= sample && sample <= last; }

    friend bool operator==(const Interval&, const Interval&) = default;
};

struct Stream {
    std::int64_t position = 0; // of the current block on the timeline
    Interval block{1, 0};
    bool valid = false; // has a current block
};

// The timeline is the concatenation of the intervals that streams have reported, so the same samples can
// occur several times. Allocates only in the constructor and for new streams. [one thread at a time]
class StreamSyncManager : public noncopyable {
public:
    // The oldest interval is dropped when there are more than this.
    explicit StreamSyncManager(std::uint32_t maxIntervals);

    std::uint32_t AddStream();
    const Stream* GetStream(std::uint32_t handle) const; // null for a handle not given out here

    std::uint32_t GetStreamCount() const { return static_cast<std::uint32_t>(streams.size()); }

    // The place of a stream's next block on the timeline; nothing for an unknown handle.
    std::optional<std::int64_t> Sync(std::uint32_t handle, Interval block);
    // Removes count samples from the beginning of the timeline.
    void Consume(std::int64_t count);

    std::int64_t GetLength() const { return total; }

    const std::vector<Interval>& GetIntervals() const { return intervals; }

private:
    struct Place {
        std::size_t interval;
        std::int64_t first; // where that interval starts on the timeline
    };

    std::optional<Place> FindPlace(const Stream& stream, std::int64_t start) const;
    std::int64_t Append(Interval block);

    const std::size_t maxIntervals;
    std::int64_t total = 0;
    std::vector<Interval> intervals;
    std::map<std::uint32_t, Stream> streams; // by handle
    std::uint32_t nextHandle = 0;
};

} // namespace StreamSync
