/*
 * Exercises the delay lines, the diffuser and the echo pattern block by block. Most delay tests
 * write a ramp whose values equal their own time, so a sample read back tells its delay directly.
 * A block is written, read and then left behind with Advance(), while UpdateCrossfade() or
 * Update() moves pending changes on. Others check how changes queue behind a running fade, how
 * settings beyond the limits are handled, and who owns a line's memory.
 */
#include "DSP/Valdor/BlockOps.h"
#include "DSP/Valdor/Diffuser.h"
#include "DSP/Valdor/FrontOps.h"
#include "DSP/Valdor/MultitapDelay.h"
#include "DSP/Valdor/SpreadEnvelope.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>
#include <vector>

namespace DSP::Valdor {
namespace {

constexpr float sampleRate = 48000;

TEST(DelayTest, ReadsAnyDelayInOneRun) {
    for (const std::int64_t delay : {0, 1, 31, 500, 1000}) {
        SimpleDelay line(44100, 1000);
        // True applies the delay at once; with false it goes through the crossfade.
        line.SetDelay(delay, true);
        float block[blockSize], scratch[blockSize];
        for (int start = 1; start < 5000; start += blockSize) {
            std::iota(block, block + blockSize, float(start));
            // Writing comes before reading, so that a delay of 0 finds the block just written.
            WriteBlock(line, block);
            const float* const out = ReadDelay(line, scratch);
            // Frame 40 holds the value 40, so with a delay of 31 it reads 9. Frames from before
            // the start read 0.
            for (int i = 0; i < int(blockSize); ++i)
                ASSERT_EQ(out[i], std::max(0, start + i - int(delay))) << delay << " at " << start + i;
            line.Advance();
        }
    }
}

TEST(DelayTest, CrossfadesToTheLastDelayAskedFor) {
    SimpleDelay line(sampleRate, 1000);
    line.SetDelay(100, true);
    EXPECT_FALSE(line.IsChanging());
    float scratch[blockSize];
    // Advance() is left out because just the course of the change matters here, not the samples.
    const auto runBlocks = [&](unsigned count) {
        for (unsigned i = 0; i < count; ++i) {
            ReadDelay(line, scratch);
            line.UpdateCrossfade();
        }
    };
    line.SetDelay(200, false);
    runBlocks(10);
    line.SetDelay(300, false); // waits for the end of the first change
    // 10 + 142 blocks complete the first change, and the waiting one needs another 152 of its own.
    runBlocks(142);
    EXPECT_EQ(line.GetDelay(), 200);
    runBlocks(152);
    EXPECT_EQ(line.GetDelay(), 300);
    EXPECT_FALSE(line.IsChanging());
}

TEST(DelayTest, LeavesATapThatWouldLieBeyondTheEnd) {
    MultitapDelay line(44100, 100, 2);
    const float delays[] = {10, 60};
    line.SetTapDelays(delays, 1, true);
    // Doubled, the taps would lie at 20 and 120. The second exceeds the maximum of 100 and stays
    // at 60, while the first still moves.
    line.SetTapDelays(delays, 2, true);
    EXPECT_EQ(line.GetTaps()[0], 20);
    EXPECT_EQ(line.GetTaps()[1], 60);

    // Taps count from 0, so a line with two has no tap 2; 101 below fails for its length.
    EXPECT_FALSE(line.SetTapDelay(2, 10, true));
    EXPECT_FALSE(line.SetTapDelay(1, 101, true));
    EXPECT_TRUE(line.SetTapDelay(1, 30, false));
    EXPECT_EQ(line.GetTaps()[1], 60);
    // The change to 30 was accepted but still pending; Reset() completes it without any blocks.
    line.Reset();
    EXPECT_EQ(line.GetTaps()[1], 30);
}

TEST(DelayTest, MovesAtTheNextBlockWithoutACrossfade) {
    SimpleDelay line(44100, 1000);
    line.crossfadeTime = 0;
    line.SetDelay(100, false);
    float block[blockSize], scratch[blockSize];
    for (int start = 1; start < 1000; start += blockSize) {
        std::iota(block, block + blockSize, float(start));
        WriteBlock(line, block);
        const float first = *ReadDelay(line, scratch);
        // The first block is read before UpdateCrossfade() has run, so it still has the old delay
        // of 0.
        const int delay = start == 1 ? 0 : 100;
        ASSERT_FLOAT_EQ(first, float(std::max(0, start - delay)));
        line.UpdateCrossfade();
        line.Advance();
    }
}

TEST(DelayTest, FadesTheDiffusionToTheLastModeAndSizeAskedFor) {
    Diffuser diffuser(0, sampleRate);
    const auto runBlocks = [&](unsigned count) {
        for (unsigned i = 0; i < count; ++i) {
            diffuser.Update();
            if (diffuser.IsFading()) {
                float weights[blockSize];
                // Fills the weights to move the fade on by a block; their values aren't needed.
                FillGliderBlock(diffuser.GetFade(), weights);
            }
        }
    };
    diffuser.SetSize(true, 1);
    diffuser.SetMode(false, 1);
    runBlocks(10);
    // Asked for in the middle of the fade to mode 1, so it has to wait its turn.
    diffuser.SetMode(false, 2);
    runBlocks(66);
    EXPECT_FLOAT_EQ(diffuser.GetStages()[0].gain, 0.45f); // the first fade still ends with mode 1
    EXPECT_EQ(diffuser.GetStages()[0].delay, 21u);
    runBlocks(77);
    const auto& stages = diffuser.GetStages();
    EXPECT_FALSE(diffuser.IsFading());
    EXPECT_FLOAT_EQ(stages[0].gain, 0.4f);
    EXPECT_EQ(stages[0].delay, 51u);
    EXPECT_EQ(stages[1].delay, 97u);
    // A stage without use in this mode has a gain of 0 and a delay of 1, not 0.
    EXPECT_EQ(stages[3].delay, 1u);
    EXPECT_EQ(stages[3].gain, 0);
}

TEST(DelayTest, ReportsItsPatternOfEchoes) {
    SpreadEnvelope envelope(GetTailPattern(), 0, sampleRate);
    std::vector<SpreadEnvelope::Echo> echoes;
    envelope.SetPatternObserver([&](auto pattern) { echoes.assign(pattern.begin(), pattern.end()); });
    // No setting has changed yet, so the observer must have been called as soon as it was set.
    ASSERT_EQ(echoes.size(), GetTailPattern().tapCount);
    const float whole = echoes.back().milliseconds;
    EXPECT_GT(whole, 0);
    EXPECT_LE(whole, 250);
    envelope.SetTime(false, 0.5f);
    // Half the time moves the last echo to half its distance.
    EXPECT_NEAR(echoes.back().milliseconds, whole / 2, 0.05f);
    envelope.SetShape(false, 60);
    EXPECT_EQ(echoes[1].gain, GetTailPattern().shapes[60][1]);
}

TEST(DelayTest, DiffusesWithOtherModes) {
    // One mode with the number 7, given as four delays and four gains.
    Diffuser diffuser({{7, {{10, 0, 0, 5}, {0.3f, 0, 0, 0.2f}}}}, 44100);
    diffuser.SetSize(true, 2);
    EXPECT_EQ(diffuser.GetStages()[0].gain, 0); // there is no mode 0
    diffuser.SetMode(true, 7);
    const auto& stages = diffuser.GetStages();
    // The size of 2 was set before the mode and doubles its delays: 10 becomes 20 and 5 becomes
    // 10. The unused 0 becomes 1.
    EXPECT_EQ(stages[0].delay, 20u);
    EXPECT_EQ(stages[0].gain, 0.3f);
    EXPECT_EQ(stages[1].delay, 1u);
    EXPECT_EQ(stages[3].delay, 10u);
    EXPECT_EQ(stages[3].gain, 0.2f);
}

TEST(DelayTest, DiffusesWithOrWithoutTheLows) {
    InputStage stage(sampleRate);
    stage.diffuser.SetMode(true, 0);
    stage.diffuser.GetRight().hasHighPass = false;
    float left[blockSize], right[blockSize];
    for (int i = 0; i < 2000; ++i) {
        // A constant is the lowest of lows: the left channel's high-pass removes it, while the
        // right channel without one lets it through.
        FillBlock(left, 1);
        FillBlock(right, 1);
        FrontOps<4>::Diffuse(stage, left, right);
    }
    EXPECT_NEAR(left[0], 0, 1e-4);
    EXPECT_NEAR(right[0], 1, 1e-4);
}

TEST(DelayTest, WorksInTheMemoryOfItsOwner) {
    SimpleDelay lines[] = {{sampleRate, 1000}, {sampleRate, 500}};
    // One float more than both lines need; the 7 in it shows whether a line writes past its share.
    std::vector<float> memory(lines[0].GetStorageLength() + lines[1].GetStorageLength() + 1);
    memory.back() = 7;
    float* rest = memory.data();
    for (auto& line : lines) {
        EXPECT_EQ(line.UseMemory(nullptr), nullptr);
        // Returns the place right after what the line took, which is where the next line begins.
        rest = line.UseMemory(rest);
        line.SetDelay(500, true);
    }
    EXPECT_EQ(rest, &memory.back());
    lines[1].SetMaxDelay(100); // in its own memory again
    // The delay of 500 no longer fits and is cut to the new maximum.
    EXPECT_EQ(lines[1].GetDelay(), 100);

    float block[blockSize], scratch[blockSize];
    for (int start = 1; start < 5000; start += blockSize) {
        std::iota(block, block + blockSize, float(start));
        for (auto& line : lines) {
            WriteBlock(line, block);
            // The lines now differ, with delays of 500 and 100, so mixed-up memory would show.
            ASSERT_EQ(*ReadDelay(line, scratch), std::max(0, start - line.GetReadDelay()));
            line.Advance();
        }
    }
    EXPECT_EQ(*rest, 7);
}

TEST(DelayTest, HoldsTheAmountOfDiffusionForABlock) {
    InputStage held(sampleRate), steady(sampleRate);
    held.diffuser.GetLeft().glidesWithinBlocks = false;
    held.diffuser.SetAmount(false, 1);
    // A copy, so that looking ahead at the amounts doesn't move the diffuser's own glide.
    auto glider = held.diffuser.GetAmount();
    float amounts[blockSize];
    FillGliderBlock(glider, amounts);
    // The amount at the start of the glide, fixed for the whole block.
    steady.diffuser.SetAmount(true, amounts[0]);
    float blocks[4][blockSize];
    for (float* const block : blocks)
        std::iota(block, block + blockSize, 1.f);
    FrontOps<4>::Diffuse(held, blocks[0], blocks[1]);
    FrontOps<4>::Diffuse(steady, blocks[2], blocks[3]);
    EXPECT_TRUE(std::ranges::equal(blocks[0], blocks[2]));
    // The right side of held still glides within the block, so it parts from the steady one.
    EXPECT_FALSE(std::ranges::equal(blocks[1], blocks[3]));
}

} // namespace
} // namespace DSP::Valdor
