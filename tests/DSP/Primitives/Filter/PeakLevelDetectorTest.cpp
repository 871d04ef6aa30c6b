/*
 * Checks a level that is the greater of the loudest channel's magnitude and the previous level
 * times the decay.
 */
#include "DSP/Primitives/Filter/PeakLevelDetector.h"

#include <gmock/gmock.h>

#include <limits>

namespace {

using testing::ElementsAre;

TEST(PeakLevelDetector, FollowsTheLoudestChannelAndFallsAcrossBlocks) {
    const float left[] = {0.5f, -1, 0, 0}, right[] = {-0.75f, 0.25f, 0, 0.5f};
    const float* const both[] = {left, right};
    float level[4];
    DSP::PeakLevelDetector detector;
    detector.channels = 2;
    detector.decay = 0.5f;
    detector.Process(4, both, level);
    // The silent third frame halves 1 to 0.5; in the fourth, 0.5 beats the decayed 0.25.
    EXPECT_THAT(level, ElementsAre(0.75f, 1, 0.5f, 0.5f));

    // Without channels the level only falls, from the 0.5 of the last call, and frames beyond the
    // two asked for stay untouched.
    detector.channels = 0;
    detector.Process(2, nullptr, level);
    EXPECT_THAT(level, ElementsAre(0.25f, 0.125f, 0.5f, 0.5f));
}

TEST(PeakLevelDetector, RecoversFromBadSamples) {
    const float bad[] = {std::numeric_limits<float>::infinity(), std::numeric_limits<float>::quiet_NaN(), 1,
                         0};
    const float* const input = bad;
    float level[4];
    DSP::PeakLevelDetector detector;
    detector.decay = 0.5f;
    detector.Process(4, &input, level);
    // Infinity and NaN count as 0, so neither sticks in the level that is carried on.
    EXPECT_THAT(level, ElementsAre(0, 0, 1, 0.5f));
}

} // namespace
