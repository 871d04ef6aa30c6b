/*
 * Gathers incoming frames in a buffer until it is full, hands out a block and moves the rest
 * forward. Input and output share one position: Process stores new frames there and takes out what
 * an earlier block left at the same place. After a block the position steps back by its size, so
 * the callback writes just the frames that go out next.
 */
#include "DSP/Primitives/FixedBlockAdapter.h"

namespace DSP {

FixedBlockAdapter::FixedBlockAdapter(std::uint32_t channels, std::uint32_t newBlockSize)
    : FixedBlockAdapter(channels, channels, newBlockSize, {}) {}

FixedBlockAdapter::FixedBlockAdapter(std::uint32_t inputChannels, std::uint32_t outputChannels,
                                     std::uint32_t newBlockSize, const Configuration& newConfiguration)
    : input(inputChannels), output(outputChannels) {
    Setup(newBlockSize, newConfiguration);
}

void FixedBlockAdapter::Setup(std::uint32_t newBlockSize, const Configuration& newConfiguration) {
    blockSize = newBlockSize;
    configuration = newConfiguration;
    configuration.windowSize = std::max(configuration.windowSize, blockSize);
    const std::uint32_t length = configuration.windowSize + configuration.history + configuration.extra;
    input.Resize(input.GetChannelCount(), length);
    output.Resize(output.GetChannelCount(), length);
    Reset();
}

void FixedBlockAdapter::Reset() {
    input.Clear();
    output.Clear();
    position = configuration.startEmpty ? 0 : configuration.history;
    valid = {};
}

void FixedBlockAdapter::AddValid(FrameRange range, std::uint32_t done) {
    if (range.IsEmpty())
        return;
    // Turns positions in the caller's input into positions in the buffer, so it must run before
    // Exchange advances the position.
    range = {range.begin - done + position, range.end - done + position};
    valid = valid.IsEmpty() ? range
                            : FrameRange{std::min(valid.begin, range.begin), std::max(valid.end, range.end)};
}

FixedBlockAdapter::FrameRange FixedBlockAdapter::GetValidInBlock() const {
    const std::uint32_t start = configuration.history;
    const FrameRange inBlock = valid.Intersect(start, start + blockSize);
    return inBlock.IsEmpty() ? FrameRange{} : FrameRange{inBlock.begin - start, inBlock.end - start};
}

void FixedBlockAdapter::Exchange(const MultichannelBufferView<const float>& in,
                                 const MultichannelBufferView<float>& out) {
    input.GetView().Drop(position).Keep(in.GetFrames()).CopyFrom(in);
    // Comes after the input has been stored, since out may be the same memory as in.
    out.CopyFrom(output.GetView().Drop(position).Keep(in.GetFrames()));
    position += in.GetFrames();
}

void FixedBlockAdapter::FinishBlock(std::uint32_t nextSize) {
    const std::uint32_t kept = input.GetFrames() - blockSize;
    input.GetView().Keep(kept).CopyFrom(input.GetView().Drop(blockSize));
    valid = valid.Intersect(blockSize, input.GetFrames());
    valid = valid.IsEmpty() ? FrameRange{} : FrameRange{valid.begin - blockSize, valid.end - blockSize};
    // Changed last, because the shifts above need the size of the finished block. The upper limit
    // is what fits behind the history.
    blockSize = std::clamp(nextSize, 1u, input.GetFrames() - configuration.history);
}

} // namespace DSP
