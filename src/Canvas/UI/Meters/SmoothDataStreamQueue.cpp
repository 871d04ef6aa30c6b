/*
 * Buffers several streams in step, with one read offset for all of them. Read hands out views and
 * moves the offset, while the samples stay where they are. The next Append moves the unread rest
 * to the front and sets the offset back to 0, which is what ends the life of those views. Push
 * appends, but has Drain emit chunks first when room is short or a flush is wanted.
 */
#include "Canvas/UI/Meters/SmoothDataStreamQueue.h"

#include <algorithm>
#include <optional>

namespace UI {

namespace {

using View = DSP::MultichannelBufferView<const float>;

std::uint32_t GetFrames(const SmoothDataStreamQueue::StreamDataMap& views) {
    return views.empty() ? 0 : views.begin()->second.GetFrames();
}

} // namespace

SmoothDataStreamQueue::SmoothDataStreamQueue(const Settings& settings)
    : capacityFrames(settings.capacityFrames) {
    for (const String& name : settings.streamNames)
        streams.try_emplace(name);
}

std::uint32_t SmoothDataStreamQueue::GetPendingFrames(const Buffer& stream) const {
    // A stream that was just rebuilt for another channel count is empty while the offset still
    // belongs to the old one. The minimum makes that 0 instead of letting the subtraction wrap.
    return stream.GetFrames() - std::min(stream.GetFrames(), readOffset);
}

std::uint32_t SmoothDataStreamQueue::GetPendingFrames() const {
    return streams.empty() ? 0 : GetPendingFrames(streams.begin()->second);
}

SmoothDataStreamQueue::StreamDataMap SmoothDataStreamQueue::Read(std::uint32_t frames) {
    StreamDataMap read;
    for (const auto& [name, stream] : streams)
        read.emplace_hint(read.end(), name, stream.GetView().Drop(readOffset).Keep(frames));
    // Advances by what was really returned, which may be less than requested.
    readOffset += GetFrames(read);
    return read;
}

std::uint32_t SmoothDataStreamQueue::Append(const StreamDataMap& views, Range range) {
    const std::uint32_t frames = GetFrames(views);
    // Streams of unequal length would drift apart under the shared offset, so such views are
    // refused as a whole.
    if (views.empty() || std::any_of(views.begin(), views.end(),
                                     [&](const auto& view) { return view.second.GetFrames() != frames; }))
        return 0;
    const auto find = [&](const String& name) { return views.at(name).Drop(range.first).Keep(range.count); };
    for (const auto& stream : streams)
        find(stream.first); // throws while nothing has changed yet

    std::optional<std::uint32_t> dropped; // the first stream decides for all
    for (auto& [name, stream] : streams) {
        const View incoming = find(name);
        if (stream.GetChannelCount() != incoming.GetChannelCount()) {
            stream = Buffer(incoming.GetChannelCount());
            stream.Reserve(capacityFrames);
        }
        if (!dropped) {
            // With a capacity of 1000, 900 waiting and 300 incoming frames make 1200, so 200 are
            // dropped.
            const std::uint32_t total = GetPendingFrames(stream) + incoming.GetFrames();
            dropped = total - std::min(total, capacityFrames);
        }
        AppendTo(stream, incoming, *dropped);
    }
    // Not earlier, because AppendTo still needs the old offset for each stream.
    readOffset = 0;
    return dropped.value_or(0);
}

// Drops the oldest frames first: waiting ones, then incoming ones.
void SmoothDataStreamQueue::AppendTo(Buffer& stream, View incoming, std::uint32_t dropped) {
    // If 100 frames wait and 300 must go, all 100 go and the first 200 incoming ones are skipped.
    const std::uint32_t pending = GetPendingFrames(stream), droppedPending = std::min(pending, dropped);
    const std::uint32_t kept = pending - droppedPending;
    const View added = incoming.Drop(dropped - droppedPending);
    const std::uint32_t start = stream.GetFrames() - kept;
    // The unread frames sit at the end, so they must move before Resize can cut that end off.
    for (std::uint32_t channel = 0; channel < stream.GetChannelCount(); ++channel)
        std::copy_n(stream.GetChannel(channel) + start, kept, stream.GetChannel(channel));
    stream.Resize(stream.GetChannelCount(), kept + added.GetFrames());
    stream.GetView().Drop(kept).CopyFrom(added);
}

void SmoothDataStreamQueue::Push(const StreamDataMap& views, bool flush, std::uint32_t startThreshold,
                                 std::uint32_t framesPerChunk, const Emit& emit) {
    if (views.empty())
        return;
    Range range{0, GetFrames(views)};
    // A chunk of 0 frames would keep Drain looping on a full queue, hence at least 1.
    if (flush || range.count + GetPendingFrames() > capacityFrames)
        Drain(views, range, startThreshold, std::max(framesPerChunk, 1U), emit);
    if (range.count > 0)
        Append(views, range);
}

void SmoothDataStreamQueue::Drain(const StreamDataMap& views, Range& range, std::uint32_t startThreshold,
                                  std::uint32_t framesPerChunk, const Emit& emit) {
    const auto getTotal = [&] { return range.count + GetPendingFrames(); };
    // Once started, this goes on down to the threshold rather than just making room. With a
    // capacity of 14400, 14000 waiting, 1600 incoming, chunks of 1600 and a threshold of 2400,
    // nine chunks leave and 1200 frames remain.
    while (getTotal() > startThreshold && getTotal() > framesPerChunk) {
        const bool emits = GetPendingFrames() > framesPerChunk;
        // The emitted views must be used up inside the call, since the Append below invalidates
        // them.
        if (emits)
            emit(Read(framesPerChunk));
        const std::uint32_t room = capacityFrames - std::min(capacityFrames, GetPendingFrames());
        const std::uint32_t count = std::min(room, range.count);
        if (count > 0) {
            Append(views, {range.first, count});
            range = {range.first + count, range.count - count};
        }
        // Push then appends the rest, and the oldest frames are dropped.
        if (!emits && count == 0) // a chunk is as long as the whole queue
            return;
    }
}

} // namespace UI
