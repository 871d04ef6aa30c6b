/*
 * Drives the whole masking meter as a host would and checks what its listeners receive. The
 * fixture holds a source and a masker spectrum, and Play feeds them to the meter for a number of
 * hops and then lets it handle its returned commands. The tests change spectra or parameters
 * between such runs and look mostly at the last result of a stream. Smoothing carries over from
 * run to run, so a test either plays long enough to settle or resets the meter.
 */
#include "DSP/Meter/MaskingMeter.h"

#include "Listener.h"
#include "support/RealtimeGuard.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>

namespace {

using DSP::ElementThreadID;
using DSP::Meter::CollisionResult;
using DSP::Meter::LoudnessResult;
using DSP::Meter::MaskingMeter;
using DSP::Meter::SingleValueResult;

// Half of the 4096-point transform plus one, at a spacing of about 11.7 Hz.
constexpr std::uint32_t bins = 2049;

class MaskingMeterTest : public testing::Test {
protected:
    MaskingMeterTest() {
        host.processingActive = true;
        // An even source under a masker that is strong around 1 kHz
        for (std::uint32_t k = 0; k < bins; ++k) {
            source[k] = 1e-6f;
            // The masker peaks in bin 85, at about 996 Hz, with 1000 times the power of the source
            // there.
            masker[k] = 1e-3f * std::exp(-std::pow((float(k) - 85) / 10, 2.0f));
        }
    }

    // Each round is one hop of 512 frames: new spectra, an empty block, a block of one sample,
    // then the advance that completes the hop. The guard covers these calls but not the returned
    // commands, which follow outside its scope.
    void Play(int frames) {
        for (int i = 0; i < frames; ++i) {
            {
                TestSupport::RealtimeGuard guard(true);
                meter.SetSpectra(source, masker);
                meter.Process(0, nullptr);
                meter.Process(1, channels);
                meter.Advance(512);
                EXPECT_STREQ(guard.Violation(), nullptr);
            }
            meter.ProcessReturnedCommands();
        }
    }

    void Set(MaskingMeter::Param param, float value) { meter.SetParam(ElementThreadID::UI, param, value); }

    // Where several values are equally high, the first one counts.
    static std::ptrdiff_t FindHighest(const std::vector<float>& values) {
        return std::max_element(values.begin(), values.end()) - values.begin();
    }

    TestSupport::RecordingElementHost host;
    MaskingMeter meter{&host, DSP::ChannelConfig::Mono, "Meter", 4096, 512, 48000};
    std::vector<float> source = std::vector<float>(bins);
    std::vector<float> masker = std::vector<float>(bins);
    float sample = 0;
    float* const channels[1] = {&sample};
};

// 1 kHz lies in band 34; masking reaches upwards.
TEST_F(MaskingMeterTest, PublishesWhatTheMaskerHides) {
    EXPECT_FALSE(meter.HasSubscribers());
    Listener<LoudnessResult> loudness(meter, "Source Loudness"), partial(meter, "Source Partial Loudness"),
        masking(meter, "Masking Amount");
    Listener<SingleValueResult> average(meter, "Source Partial Loudness Average");
    EXPECT_TRUE(meter.HasSubscribers());
    // About 5.3 seconds, long enough for the smoothed values to settle; only then does masking
    // match the difference of the two loudness levels.
    Play(500);
    ASSERT_FALSE(masking.results.empty());
    const auto& hidden = masking.results.back().values;
    ASSERT_EQ(hidden.size(), 121u);
    EXPECT_NEAR(double(FindHighest(hidden)), 39, 5);
    EXPECT_NEAR(hidden[34], loudness.results.back().values[34] - partial.results.back().values[34], 0.1);
    EXPECT_LT(hidden[10], 1);

    // The highest partial loudness, and its place between two levels.
    const auto& levels = partial.results.back().values;
    // Copied, because the next Play adds results and may move those that levels refers to.
    const float highest = levels[std::size_t(FindHighest(levels))];
    EXPECT_NEAR(average.results.back().value, highest, 0.1);
    // The highest level lies 1 above the minimum in a range of 4, hence the value near 25 further
    // down.
    Set(MaskingMeter::partialLoudnessMinimum, highest - 1);
    Set(MaskingMeter::partialLoudnessMaximum, highest + 3);
    meter.SetParam(ElementThreadID::UI, MaskingMeter::scalePartialLoudness, true);
    Play(3);
    EXPECT_NEAR(average.results.back().value, 25, 3);
}

TEST_F(MaskingMeterTest, PublishesTheSameWhateverTheBlocksAndWhereverAResetFell) {
    // First leaves an unfinished hop with the two spectra exchanged, then resets. The listener
    // comes after that, so it holds just the results of the five hops that follow. Since one meter
    // serves all the calls, equal results also show that a reset leaves nothing of the previous
    // call.
    const auto measure = [&](std::uint32_t blockSize, std::uint32_t framesBeforeReset) {
        meter.SetSpectra(masker, source);
        meter.Process(1, channels);
        meter.Advance(framesBeforeReset);
        meter.ResetProcessingState();
        Listener<LoudnessResult> masking(meter, "Masking Amount");
        meter.Process(0, nullptr);
        meter.ProcessReturnedCommands();
        for (std::int64_t position = 512; position <= 5 * 512; position += 512) {
            meter.SetSpectra(source, masker);
            host.samplePosition = position;
            meter.Process(1, channels);
            // Blocks needn't divide a hop: with 17 it takes 31 of them, 527 frames, and the next
            // round sets the position anew. The check for zero keeps the loop from running forever
            // when no blocks are wanted.
            for (std::uint32_t done = 0; blockSize > 0 && done < 512; done += blockSize) {
                meter.Advance(blockSize);
                *host.samplePosition += blockSize;
            }
        }
        // Completes the last hop where the blocks haven't done so, as with a block size of 0.
        meter.Advance(512);
        meter.ProcessReturnedCommands();
        meter.Process(0, nullptr);
        meter.ProcessReturnedCommands();
        std::vector<std::pair<std::int64_t, std::vector<float>>> results;
        for (const auto& result : masking.results)
            results.emplace_back(*result.time, result.values);
        return results;
    };
    const auto expected = measure(512, 0);
    ASSERT_EQ(expected.size(), 5u);
    EXPECT_EQ(expected.back().first, 5 * 512);
    // Without any blocks, the next spectra complete the analysis.
    for (const auto& [blockSize, framesBeforeReset] : {std::pair(1u, 0u), {17, 128}, {64, 256}, {0, 383}})
        EXPECT_EQ(measure(blockSize, framesBeforeReset), expected) << blockSize;
}

TEST_F(MaskingMeterTest, AveragesEachSignalByItself) {
    Listener<SingleValueResult> sourceAverage(meter, "Source Specific Loudness Average"),
        maskerAverage(meter, "Masker Specific Loudness Average");
    Play(500);
    const float ofSource = sourceAverage.results.back().value, ofMasker = maskerAverage.results.back().value;
    // Without a clear difference, the exchange below would prove nothing.
    EXPECT_GT(std::abs(ofSource - ofMasker), 1);
    std::swap(source, masker);
    // Twice as long as before, because the averages must also forget the old spectra.
    Play(1000);
    EXPECT_NEAR(sourceAverage.results.back().value, ofMasker, 0.1);
    EXPECT_NEAR(maskerAverage.results.back().value, ofSource, 0.1);
}

TEST_F(MaskingMeterTest, WeighsBandsOnRequest) {
    Listener<SingleValueResult> average(meter, "Source Partial Loudness Average");
    masker.assign(bins, 0);
    constexpr unsigned plain = 1, weighted = 2;
    // Plays a single tone without a masker, so the partial loudness comes from the source alone.
    // Bin 20 is at about 234 Hz, inside the favoured range; bin 900 is at about 10.5 kHz, where
    // both modes must agree exactly.
    const auto measure = [&](std::size_t bin, unsigned mode) {
        source.assign(bins, 0);
        source[bin] = 0.1f;
        meter.SetParam(ElementThreadID::UI, MaskingMeter::partialLoudnessAveragingMode, mode);
        Play(1000);
        return average.results.back().value;
    };
    // The mean of all bands in phon: those between about 200 and 600 Hz count half as much again.
    EXPECT_GT(measure(20, weighted), measure(20, plain) + 2);
    EXPECT_EQ(measure(900, weighted), measure(900, plain));
}

TEST_F(MaskingMeterTest, FollowsTheMaskingAsItsModeSays) {
    Listener<LoudnessResult> masking(meter, "Masking Amount");
    // The reset makes each mode start from rest. After five hops, about 53 ms, the modes still
    // differ in how far they have risen; a longer run would hide that.
    const auto measure = [&](unsigned mode) {
        meter.SetParam(ElementThreadID::UI, MaskingMeter::maskingMode, mode);
        meter.ForceReset();
        Play(5);
        return masking.results.back().values[34];
    };
    constexpr unsigned transient = 0, sustained = 1, hybrid = 2;
    EXPECT_GT(measure(transient), 2 * measure(sustained));
    EXPECT_EQ(measure(hybrid), measure(transient));
    // Once the masker has gone, hybrid falls as slowly as sustained.
    meter.SetParam(ElementThreadID::UI, MaskingMeter::maskingMode, hybrid);
    // The mode is set to hybrid once more above, because C++ leaves open which of the two
    // measurements in the comparison runs last. After 50 hops, about half a second, a fast fall
    // would have ended below the limit.
    masker.assign(bins, 0);
    Play(50);
    EXPECT_GT(masking.results.back().values[34], 10);
}

TEST_F(MaskingMeterTest, CountsCollisions) {
    Listener<CollisionResult> collisions(meter, "Masking Collisions");
    const auto count = [&] {
        const auto& values = collisions.results.back().values;
        return std::accumulate(values.begin(), values.end(), 0.0f);
    };
    Play(100);
    EXPECT_EQ(count(), 0); // below the thresholds

    // At 93.75 hops per second, 400 ms are 37.5 hops, of which 37 count. The 100 hops played are
    // more than that, so the count stops at 37.
    Set(MaskingMeter::collisionSensitivity, 1);
    Set(MaskingMeter::collisionHoldTime, 400); // 37 frames
    Play(100);
    const auto values = collisions.results.back().values;
    const auto band = FindHighest(values);
    EXPECT_EQ(values[std::size_t(band)], 37);
    EXPECT_NEAR(double(band), 39, 5);

    // The fraction is dropped: 39.7 would clear band 39. Three more hops can then add at most 3.
    Set(MaskingMeter::clearCollisionsOfBand, float(band) + 0.7f);
    Play(3);
    EXPECT_LE(collisions.results.back().values[std::size_t(band)], 3);

    // A negative time holds without limit, so the count passes the 37 of before.
    Set(MaskingMeter::collisionHoldTime, -1);
    Play(100);
    EXPECT_GT(collisions.results.back().values[std::size_t(band)], 90);
    masker.assign(bins, 0);
    // Lets the masking fade while the counts are still held. Otherwise new collisions would be
    // counted in the two hops after the clearing, and the sum wouldn't be 0.
    Play(500);
    meter.SetParam(ElementThreadID::UI, MaskingMeter::clearCollisions, true);
    Play(2);
    EXPECT_EQ(count(), 0);
}

} // namespace
