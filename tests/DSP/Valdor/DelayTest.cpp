#include "DSP/Valdor/BlockOps.h"
#include "DSP/Valdor/Diffuser.h"
#include "DSP/Valdor/MultitapDelay.h"

#include <gtest/gtest.h>

#include <numeric>

namespace DSP::Valdor {
namespace {

constexpr float sampleRate = 48000;

TEST(DelayTest, ReadsAnyDelayInOneRun) {
    for (const std::int64_t delay : {0, 1, 31, 500, 1000}) {
        SimpleDelay line(44100, 1000);
        line.SetDelay(delay, true);
        float block[blockSize], scratch[blockSize];
        for (int start = 1; start < 5000; start += blockSize) {
            std::iota(block, block + blockSize, float(start));
            WriteBlock(line, block);
            const float* const out = ReadDelay(line, scratch);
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
    const auto runBlocks = [&](unsigned count) {
        for (unsigned i = 0; i < count; ++i) {
            ReadDelay(line, scratch);
            line.UpdateCrossfade();
        }
    };
    line.SetDelay(200, false);
    runBlocks(10);
    line.SetDelay(300, false); // waits for the end of the first change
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
    line.SetTapDelays(delays, 2, true);
    EXPECT_EQ(line.GetTaps()[0], 20);
    EXPECT_EQ(line.GetTaps()[1], 60);
}

TEST(DelayTest, FadesTheDiffusionToTheLastModeAndSizeAskedFor) {
    Diffuser diffuser(0, sampleRate);
    const auto runBlocks = [&](unsigned count) {
        for (unsigned i = 0; i < count; ++i) {
            diffuser.Update();
            if (diffuser.IsFading()) {
                float weights[blockSize];
                FillGliderBlock(diffuser.GetFade(), weights);
            }
        }
    };
    diffuser.SetSize(true, 1);
    diffuser.SetMode(false, 1);
    runBlocks(10);
    diffuser.SetMode(false, 2);
    runBlocks(66);
    EXPECT_FLOAT_EQ(diffuser.GetStages()[0].gain, 0.45f); // the first fade ends with what it began with
    EXPECT_EQ(diffuser.GetStages()[0].delay, 21u);
    runBlocks(77);
    const auto& stages = diffuser.GetStages();
    EXPECT_FALSE(diffuser.IsFading());
    EXPECT_FLOAT_EQ(stages[0].gain, 0.4f);
    EXPECT_EQ(stages[0].delay, 51u);
    EXPECT_EQ(stages[1].delay, 97u);
    EXPECT_EQ(stages[3].delay, 1u);
    EXPECT_EQ(stages[3].gain, 0);
}

} // namespace
} // namespace DSP::Valdor
