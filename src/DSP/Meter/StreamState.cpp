// Delays, regrouping and hand-over of published audio.
#include "DSP/Meter/StreamState.h"

#include <algorithm>
#include <cassert>

namespace DSP::Meter {

namespace {

std::uint32_t CountChannels(const std::map<std::uint32_t, std::uint32_t>& channelCounts) {
    std::uint32_t total = 0;
    for (const auto& [stream, channels] : channelCounts)
        total += channels;
    return total;
}

} // namespace

// The map is sorted by stream number, so channels are dealt out in that order: streams 0 and 1
// with two channels and one start at channels 0 and 2.
StreamState::StreamState(MeterResultDelegate<DataStreamResult>& resultDelegate,
                         const std::map<std::uint32_t, std::uint32_t>& channelCounts, std::uint32_t blockSize)
    : delegate(resultDelegate), blocks(CountChannels(channelCounts), blockSize) {
    std::uint32_t firstChannel = 0;
    for (const auto& [index, channels] : channelCounts) {
        streams.push_back({index, firstChannel, std::vector<std::vector<float>>(channels)});
        firstChannel += channels;
    }
}

// The stream has to be one given at construction. The old content is dropped for silence, so that
// many silent frames come out first; 0 empties the lines, which turns the delay off. The position
// restarts because the old one may lie beyond the new length.
void StreamState::SetDelay(std::uint32_t stream, std::uint32_t frames) {
    const auto found =
        std::find_if(streams.begin(), streams.end(), [&](const Stream& s) { return s.index == stream; });
    assert(found != streams.end());
    for (auto& line : found->delayLines)
        line.assign(frames, 0);
    found->delayPosition = 0;
}

void StreamState::StreamBlock(const MultichannelBufferView<float>& block,
                              std::optional<std::int64_t> position) {
    Delay(block);
    // The delay has to act first, since blocks are cut from the delayed samples. Every block
    // completed in this call gets the same position, and its count of frames taken tells where it
    // ends.
    blocks.Process(block, {}, [&](const FixedBlockAdapter::Block& complete) { Publish(complete, position); });
}

void StreamState::Delay(const MultichannelBufferView<float>& block) {
    for (auto& stream : streams) {
        // The channels of a stream share one position. Each starts from the same value, and the
        // last one leaves it advanced for the next call.
        const auto start = stream.delayPosition;
        for (std::size_t c = 0; c < stream.delayLines.size(); ++c) {
            auto& line = stream.delayLines[c];
            if (line.empty())
                continue;
            stream.delayPosition = start;
            for (float& sample : block[stream.firstChannel + std::uint32_t(c)]) {
                // The line is a ring exactly as long as the delay, so the sample swapped out went
                // in that many frames ago. With a delay of 3, the input 1, 2, 3, 4 comes out as 0,
                // 0, 0, 1.
                std::swap(sample, line[stream.delayPosition]);
                if (++stream.delayPosition == line.size())
                    stream.delayPosition = 0;
            }
        }
    }
}

void StreamState::Publish(const FixedBlockAdapter::Block& block, std::optional<std::int64_t> position) {
    delegate.Produce(
        [&](DataStreamResult& result) {
            // The time of the block's first frame, which may have come in an earlier call. With
            // position 1000, 100 frames taken, blocks of 256 and no offset, it is 844.
            if (position)
                result.time = *position + block.framesTaken - blocks.GetBlockSize() - alignmentOffset;
            if (resultTag)
                result.tag = resultTag;
            for (const auto& stream : streams) {
                const MultichannelBufferView<const float> samples(
                    static_cast<std::uint32_t>(stream.delayLines.size()), block.input.GetFrames(),
                    block.input.GetChannelPointers() + stream.firstChannel);
                result.GetBufferView(stream.index).CopyFrom(samples);
            }
        },
        block.framesTaken);
}

} // namespace DSP::Meter
