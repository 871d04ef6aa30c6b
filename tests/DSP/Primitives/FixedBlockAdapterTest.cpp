/*
 * Pushes ramps that count from 1 through an adapter that turns calls of any length into blocks of
 * a fixed size. As every sample tells its position, the joined blocks show at once whether frames
 * were lost, repeated or reordered. Frames that do not fill a block wait in the adapter for the
 * next call, so the calls within a test build on each other.
 */
#include "DSP/Primitives/FixedBlockAdapter.h"

#include "support/RealtimeGuard.h"

#include <gmock/gmock.h>

#include <numeric>
#include <optional>
#include <utility>
#include <vector>

namespace {

using testing::ElementsAre;
using Adapter = DSP::FixedBlockAdapter;

std::vector<float> ramp(std::size_t count) {
    std::vector<float> samples(count);
    std::iota(samples.begin(), samples.end(), 1.0f);
    return samples;
}

// All the blocks that a ramp of this many frames gives, joined.
std::vector<float> blocksOf(Adapter& adapter, std::uint32_t frames) {
    auto samples = ramp(frames);
    float* const channel = samples.data();
    std::vector<float> blocks;
    // The output view is empty, as these tests only look at what goes in.
    adapter.Process(DSP::MultichannelBufferView<float>(1, frames, &channel), {},
                    [&](const Adapter::Block& block) {
                        blocks.insert(blocks.end(), block.input[0].begin(), block.input[0].end());
                    });
    return blocks;
}

TEST(FixedBlockAdapter, HandsOutWholeBlocks) {
    Adapter adapter(1, 4);
    EXPECT_THAT(blocksOf(adapter, 10), ElementsAre(1, 2, 3, 4, 5, 6, 7, 8));
    // The 9 and 10 left over from the first call come before the new ramp.
    EXPECT_THAT(blocksOf(adapter, 2), ElementsAre(9, 10, 1, 2));
    EXPECT_THAT(blocksOf(adapter, 3), ElementsAre());
    // Drops the three waiting frames; without this the next block would begin with them.
    adapter.Reset();
    EXPECT_THAT(blocksOf(adapter, 4), ElementsAre(1, 2, 3, 4));
}

TEST(FixedBlockAdapter, StartsWithSilentHistoryOrTakesItFromTheInput) {
    Adapter silent(1, 1, 4, {.history = 2});
    // Blocks do not include their history. It starts as silence, so the first block can begin with
    // frame 1, and frame 9 is left waiting.
    EXPECT_THAT(blocksOf(silent, 9), ElementsAre(1, 2, 3, 4, 5, 6, 7, 8));
    Adapter empty(1, 1, 4, {.history = 2, .startEmpty = true});
    // Here the frames 1 and 2 fill the history first, and the blocks begin with 3.
    EXPECT_THAT(blocksOf(empty, 10), ElementsAre(3, 4, 5, 6, 7, 8, 9, 10));
}

TEST(FixedBlockAdapter, LetsABlockChooseTheSizeOfTheNext) {
    for (const std::uint32_t wish : {2u, 0u, 100u}) {
        Adapter adapter(1, 4);
        auto samples = ramp(16);
        float* const channel = samples.data();
        std::vector<std::uint32_t> sizes;
        adapter.Process(DSP::MultichannelBufferView<float>(1, 16, &channel), {},
                        [&](const Adapter::Block& block) {
                            sizes.push_back(block.input.GetFrames());
                            block.nextSize = wish;
                        });
        ASSERT_GE(sizes.size(), 2u);
        EXPECT_EQ(sizes[0], 4u);
        // Wishes are limited to the range from 1 to the block size: 2 stays 2, 0 becomes 1 and 100
        // becomes 4.
        EXPECT_EQ(sizes[1], std::clamp(wish, 1u, 4u));
    }
}

TEST(FixedBlockAdapter, GivesTheOutputBackInPlaceAndWithoutAllocating) {
    for (const std::uint32_t extra : {0u, 3u}) {
        Adapter adapter(1, 1, 8, {.extra = extra});
        auto samples = ramp(100);
        const TestSupport::RealtimeGuard guard;
        for (std::uint32_t start = 0; start < 100; start += 5) {
            float* const channel = samples.data() + start;
            // One view serves as input and output, so the input has to be taken before the output
            // overwrites it.
            const DSP::MultichannelBufferView<float> view(1, 5, &channel);
            adapter.Process(view, view, [&](const Adapter::Block& block) {
                for (std::size_t i = 0; i < 8; ++i)
                    block.output[0][i] = 2 * block.input[0][i];
            });
        }
        EXPECT_EQ(guard.Violation(), nullptr);
        // A block can only be returned once its 8 frames are in, and the extra delay is added to
        // that.
        const std::uint32_t delay = 8 + extra;
        // Silence fills the delay. Without extra, sample 8 is the first with a value, 2 * (8 + 1 -
        // 8) = 2.
        for (std::uint32_t i = 0; i < 100; ++i)
            EXPECT_EQ(samples[i], i < delay ? 0 : 2 * float(i + 1 - delay)) << i;
    }
}

TEST(FixedBlockAdapter, TellsWhichFramesOfABlockAreValid) {
    Adapter adapter(1, 1, 4, {.history = 2});
    auto samples = ramp(10);
    float* const channel = samples.data();
    std::vector<std::pair<std::uint32_t, std::uint32_t>> ranges;
    const auto process = [&](std::optional<Adapter::FrameRange> valid) {
        adapter.Process(
            DSP::MultichannelBufferView<float>(1, 10, &channel), {},
            [&](const Adapter::Block& block) { ranges.emplace_back(block.valid.begin, block.valid.end); },
            valid);
    };
    // The end is exclusive: frame 3 is the last of the first block, giving 3 to 4, and frames 4
    // and 5 open the second, giving 0 to 2.
    process(Adapter::FrameRange{3, 6}); // blocks of the frames 0 to 3 and 4 to 7; 2 are left
    // No range at all means that every frame is valid. The two invalid frames left over still lead
    // the first block, hence 2 to 4; twelve frames then make three blocks with none left.
    process({});
    // An empty range, unlike a missing one, means that no frame is valid.
    process(Adapter::FrameRange{});
    EXPECT_EQ(ranges, (std::vector<std::pair<std::uint32_t, std::uint32_t>>{
                          {3, 4}, {0, 2}, {2, 4}, {0, 4}, {0, 4}, {0, 0}, {0, 0}}));
}

} // namespace
