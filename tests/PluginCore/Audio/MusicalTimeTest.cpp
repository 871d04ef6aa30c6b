/*
 * Checks what MusicalTime answers from a host's context. A Block makes the context known for the
 * length of a scope, and within it a fact counts only if its flag or its value makes it usable.
 */
#include "PluginCore/Audio/MusicalTime.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

// At 48000 Hz and 120 beats a minute a beat lasts 24000 samples, so position 36000 leaves 12000 to
// the beat at 48000. On a beat the answer is 0, not 24000, and -24007 leaves 7 to the beat at
// -24000. A tempo that is zero, negative or not finite gives no answer.
TEST(MusicalTime, CountsTheSamplesToTheNextBeat) {
    constexpr double nan = std::numeric_limits<double>::quiet_NaN();
    constexpr double infinity = std::numeric_limits<double>::infinity();

    struct Case {
        double tempo, position;
        std::optional<double> samples;
    };

    const Case cases[] = {{120, 36000, 12000},      {120, 48000, 0},          {120, 0, 0},
                          {120, -1000, 1000},       {120, -24000 - 7, 7},     {0, 100, std::nullopt},
                          {-90, 100, std::nullopt}, {nan, 100, std::nullopt}, {infinity, 100, std::nullopt}};
    MusicalTime time;
    for (const auto& each : cases) {
        HookMusicalContext context{};
        context.tempo = each.tempo;
        context.samplePosition = each.position;
        context.samplePositionValid = 1;
        const MusicalTime::Block block(time, &context);
        time.Advance(8192); // the beat is counted from the start of the block
        EXPECT_EQ(time.GetSamplesToNextBeat(48000), each.samples) << each.tempo << ' ' << each.position;
    }
    // The last block ended with its pass of the loop, so nothing is known any more.
    EXPECT_EQ(time.GetSamplesToNextBeat(48000), std::nullopt);
}

TEST(MusicalTime, AnswersOnlyWhatTheHostHasTold) {
    MusicalTime time;
    HookMusicalContext context{};
    // None of these counts yet: the numerator lacks its denominator, code 5 reads as 0, and the
    // value lacks its flag.
    context.signatureNumerator = 4;
    context.transportCode = 5;
    context.value56 = 3;
    {
        const MusicalTime::Block block(time, &context);
        EXPECT_EQ(time.GetTransportCode(), 0u);
        EXPECT_FALSE(time.GetPlaybackInfo().playing);
        EXPECT_FALSE(time.GetTimeSignature());
        EXPECT_FALSE(time.GetValues().value56);
    }
    context.signatureDenominator = 8;
    context.transportCode = 2;
    context.value56Valid = 1;
    const MusicalTime::Block block(time, &context);
    EXPECT_EQ(time.GetPlaybackInfo().playing, true);
    EXPECT_EQ(time.GetTimeSignature()->denominator, 8u);
    EXPECT_EQ(time.GetValues().value56, 3);
    EXPECT_FALSE(time.GetSamplePosition());
}

} // namespace
