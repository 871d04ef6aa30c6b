/*
 * Cuts host blocks of changing length into chunks of one fixed size and checks what comes back,
 * how late it comes and which chunks were handed out. A full pass calls BeginBlock, then NextChunk
 * until it returns 0, then EndBlock, after which the caller's buffers hold the result. With a
 * block size above 0, samples that don't fill a chunk wait inside the adapter for the next host
 * block, so one adapter has to live across the passes. A null list of outputs makes it work in
 * place.
 */
#include "DSP/Element/ElementBlockAdapter.h"

#include <gtest/gtest.h>

#include <numeric>
#include <vector>

namespace {

// Runs a rising ramp (1, 2, 3, ...) through an adapter whose element adds 1000.
std::vector<float> run(std::uint32_t blockSize, const std::vector<std::uint32_t>& hostBlocks, bool inPlace,
                       std::vector<std::uint32_t>* chunks = nullptr) {
    DSP::ElementBlockAdapter adapter(1, 1);
    adapter.Reserve(128);
    adapter.SetBlockSize(blockSize);
    std::vector<float> output;
    float next = 1;
    for (const std::uint32_t frames : hostBlocks) {
        // The fill of -1 exposes samples that were left unwritten, because neither the silence at
        // the start nor a processed sample has that value.
        std::vector<float> in(frames), out(frames, -1);
        std::iota(in.begin(), in.end(), next);
        next += float(frames);
        float* inputs[] = {in.data()};
        float* outputs[] = {out.data()};
        adapter.BeginBlock(frames, inputs, inPlace ? nullptr : outputs, {});
        float* chunkIn[1];
        float* chunkOut[1];
        DSP::ElementBlockAdapter::Marks marks;
        while (const auto count = adapter.NextChunk(chunkIn, chunkOut, marks)) {
            // In place, a chunk is overwritten where it was read, and chunkOut is not used.
            float* const to = inPlace ? chunkIn[0] : chunkOut[0];
            for (std::uint32_t i = 0; i < count; ++i)
                to[i] = chunkIn[0][i] + 1000;
            if (chunks)
                chunks->push_back(count);
        }
        adapter.EndBlock(true);
        const auto& written = inPlace ? in : out;
        output.insert(output.end(), written.begin(), written.end());
    }
    return output;
}

TEST(ElementBlockAdapter, DelaysByOneLessThanItsBlockSize) {
    const struct {
        std::uint32_t blockSize;
        std::vector<std::uint32_t> hostBlocks;
    } cases[] = {
        {64, {100, 100, 1, 63, 64, 100}},
        {64, {10, 10, 10, 10, 10, 10, 10, 10}}, // nothing to process in the first six
        {7, {100, 3, 1, 1, 1, 1, 50}},
        {1, {5, 1, 20}},
        {0, {5, 1, 20}},
    };

    for (const auto& [blockSize, hostBlocks] : cases) {
        for (const bool inPlace : {true, false}) {
            SCOPED_TRACE(testing::Message() << "block size " << blockSize << ", in place " << inPlace);
            std::vector<std::uint32_t> chunks;
            const auto output = run(blockSize, hostBlocks, inPlace, &chunks);
            const std::uint32_t delay = blockSize ? blockSize - 1 : 0;
            // With a block size of 64, the first chunk is complete once the sample at index 63
            // arrives. So output[63] is the first input, 1 + 1000, and the 63 samples before it
            // are 0.
            for (std::uint32_t i = 0; i < output.size(); ++i)
                ASSERT_EQ(output[i], i < delay ? 0 : 1000 + float(i - delay + 1)) << "at " << i;
            // A size of 0 hands out the host blocks as they come, so there the two lists are
            // equal.
            if (blockSize)
                EXPECT_EQ(chunks, std::vector<std::uint32_t>(output.size() / blockSize, blockSize));
            else
                EXPECT_EQ(chunks, hostBlocks);
        }
    }
}

TEST(ElementBlockAdapter, RebasesMarksToTheirChunk) {
    DSP::ElementBlockAdapter adapter(1, 1);
    adapter.Reserve(100);
    adapter.SetBlockSize(32);
    std::vector<float> samples(100);
    float* channels[] = {samples.data()};
    float* chunk[1];
    DSP::ElementBlockAdapter::Marks marks;
    // The second mark counts from the first: 40 + 24 = 64. The second chunk starts at 32 and sees
    // 8 and 32, the third starts at 64 and sees 0, so an end on a border shows in both chunks.
    adapter.BeginBlock(100, channels, nullptr, {40, 24}); // the second lies on the end of the second chunk
    const std::vector<std::pair<std::optional<std::uint32_t>, std::optional<std::uint32_t>>> expected = {
        {{}, {}}, {8, 32}, {{}, 0}};
    for (const auto& [first, second] : expected) {
        ASSERT_EQ(adapter.NextChunk(chunk, nullptr, marks), 32u);
        EXPECT_EQ(marks.first, first);
        EXPECT_EQ(marks.second, second);
    }
    // The last 4 of the 100 samples don't fill a chunk.
    EXPECT_EQ(adapter.NextChunk(chunk, nullptr, marks), 0u);
}

TEST(ElementBlockAdapter, ForgetsAfterAResetFromWithin) {
    DSP::ElementBlockAdapter adapter(1, 1);
    adapter.Reserve(64);
    adapter.SetBlockSize(16);
    std::vector<float> samples(20, 1);
    // Taken once for all passes: assigning 20 values to a vector that already holds 20 doesn't
    // reallocate, so the pointer stays valid.
    float* const channels[] = {samples.data()};
    float* chunk[1];
    DSP::ElementBlockAdapter::Marks marks;
    const auto process = [&](bool resets) {
        adapter.BeginBlock(20, channels, nullptr, {});
        while (adapter.NextChunk(chunk, nullptr, marks))
            if (resets)
                adapter.Reset();
        adapter.EndBlock(true);
    };
    process(true);
    samples.assign(20, 1);
    process(true);
    // Silence takes the place of what was still due.
    EXPECT_EQ(samples[10], 0);
    // The first pass left 4 samples after its chunk of 16. The next chunk needs 12 more and is
    // therefore complete at index 11.
    EXPECT_EQ(samples[11], 1);
    adapter.Reset();
    samples.assign(20, 2);
    process(false);
    // The second pass left 8 samples over. Had they survived the reset, a chunk would be complete
    // at index 7 instead of 15.
    EXPECT_EQ(std::vector(samples.begin(), samples.begin() + 15), std::vector<float>(15));
    EXPECT_EQ(samples[15], 2);
}

TEST(ElementBlockAdapter, SurvivesAMissingSecondChannel) {
    DSP::ElementBlockAdapter adapter(2, 2);
    adapter.Reserve(64);
    std::vector<float> left(50, 1), right(50, 2);
    float* chunk[2];
    DSP::ElementBlockAdapter::Marks marks;
    const auto process = [&](float* second) {
        float* channels[] = {left.data(), second};
        adapter.BeginBlock(50, channels, nullptr, {});
        while (adapter.NextChunk(chunk, nullptr, marks))
            EXPECT_EQ(chunk[1] != nullptr, second != nullptr);
        adapter.EndBlock(true);
    };
    process(right.data());
    process(nullptr);
    adapter.SetBlockSize(16);
    process(nullptr);
    process(right.data());
    // Output is 15 samples late here, so right[0] belongs to the pass without a second channel and
    // right[49] to sample 34 of this pass.
    EXPECT_EQ(right[0], 0) << "what was missing is silence";
    EXPECT_EQ(right[49], 2);
}

TEST(ElementBlockAdapter, TakesSideChannelsAlong) {
    for (const std::uint32_t blockSize : {0u, 7u, 16u}) {
        DSP::ElementBlockAdapter adapter(1, 1, 2);
        adapter.Reserve(64);
        adapter.SetBlockSize(blockSize);
        float next = 1;
        for (const std::uint32_t frames : {10u, 3u, 64u, 20u}) {
            std::vector<float> samples(frames), side(frames), otherSide(frames);
            std::iota(samples.begin(), samples.end(), next);
            next += float(frames);
            float* channels[] = {samples.data()};
            float* sides[] = {side.data(), otherSide.data()};
            adapter.BeginBlock(frames, channels, nullptr, {}, sides);
            float* chunk[1];
            float* chunkSides[2];
            DSP::ElementBlockAdapter::Marks marks;
            while (const auto count = adapter.NextChunk(chunk, nullptr, marks, chunkSides))
                for (std::uint32_t i = 0; i < count; ++i) {
                    chunkSides[0][i] = chunk[0][i];
                    chunkSides[1][i] = -chunk[0][i];
                }
            adapter.EndBlock(true);
            EXPECT_EQ(side, samples) << blockSize; // as late as the output
            // Until the first chunk is full both sides are silent. -0 equals 0, so this holds
            // there too.
            EXPECT_EQ(otherSide.back(), -samples.back());
        }
    }
}

} // namespace
