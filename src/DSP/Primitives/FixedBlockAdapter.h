// Regroups audio blocks of any length into blocks of one size.
#pragma once

#include "DSP/Primitives/MultichannelBuffer.h"

#include <algorithm>
#include <cstdint>
#include <optional>

namespace DSP {

// Only the constructor and Setup allocate. [one thread at a time]
class FixedBlockAdapter {
public:
    struct Configuration {
        std::uint32_t windowSize = 0; // frames gathered before a block is handed out, at least its size
        std::uint32_t history = 0;    // frames kept in front of each block
        std::uint32_t extra = 0;      // frames gathered beyond the window
        bool startEmpty = false;      // the first history is taken from the input, else it is silence
    };

    // Frames from begin up to end, which isn't one of them.
    struct FrameRange {
        bool IsEmpty() const { return begin >= end; }

        FrameRange Intersect(std::uint32_t first, std::uint32_t last) const {
            return {std::max(begin, first), std::min(end, last)};
        }

        std::uint32_t begin = 0;
        std::uint32_t end = 0;
    };

    struct Block {
        MultichannelBufferView<const float> input;
        MultichannelBufferView<float> output; // comes out with the frames that go in next
        std::uint32_t framesTaken;            // of the input that is being processed, up to now
        std::uint32_t& nextSize;              // of the blocks from the next one on; may be changed
        FrameRange valid;                     // of the block, around all valid input in it
    };

    // Has as many output as input channels.
    FixedBlockAdapter(std::uint32_t channels, std::uint32_t newBlockSize);
    FixedBlockAdapter(std::uint32_t inputChannels, std::uint32_t outputChannels, std::uint32_t newBlockSize,
                      const Configuration& newConfiguration);

    // Also forgets all frames.
    void Setup(std::uint32_t newBlockSize, const Configuration& newConfiguration);

    // Forgets all frames.
    void Reset();

    std::uint32_t GetBlockSize() const { return blockSize; }

    // Calls onBlock(const Block&) for every block that becomes complete. Gives out what earlier blocks put
    // into their output; out may be the input, or an empty view. All frames are valid unless validInput says
    // otherwise.
    template <typename Function>
    void Process(const MultichannelBufferView<const float>& in, const MultichannelBufferView<float>& out,
                 Function&& onBlock, std::optional<FrameRange> validInput = {}) {
        const std::uint32_t frames = in.GetFrames();
        const FrameRange given = validInput.value_or(FrameRange{0, frames});
        for (std::uint32_t done = 0; done < frames;) {
            const std::uint32_t count = std::min(input.GetFrames() - position, frames - done);
            AddValid(given.Intersect(done, done + count), done);
            Exchange(in.Drop(done).Keep(count), out.Drop(done).Keep(count));
            done += count;
            if (position < input.GetFrames())
                continue;
            std::uint32_t nextSize = blockSize;
            position -= blockSize;
            onBlock(Block{input.GetView().Drop(configuration.history).Keep(blockSize),
                          output.GetView().Drop(position), done, nextSize, GetValidInBlock()});
            FinishBlock(nextSize);
        }
    }

private:
    void Exchange(const MultichannelBufferView<const float>& in, const MultichannelBufferView<float>& out);
    void FinishBlock(std::uint32_t nextSize);
    void AddValid(FrameRange range, std::uint32_t done);
    FrameRange GetValidInBlock() const;

    MultichannelBuffer<float> input;
    MultichannelBuffer<float> output;
    Configuration configuration;
    std::uint32_t blockSize = 0;
    std::uint32_t position = 0; // in both buffers, of the next frame
    FrameRange valid;           // of the input buffer
};

} // namespace DSP
