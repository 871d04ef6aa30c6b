/*
 * Renders elements over regions of stored audio and checks which samples change, how the edges
 * blend and what is reported on the way. Job stands in for the stored audio: RenderOffline asks it
 * for the regions, reads and writes blocks through it, and tells it progress and status. Its first
 * channel shows what happens to separate frequencies and to the alignment in time, while the
 * constant second channel shows the shape of the transitions. Silencer and LateDoubler report a
 * latency that rendering has to make up for.
 */
#include "DSP/Element/Offline/RegionSpan.h"
#include "DSP/Element/Offline/RenderJob.h"
#include "DSP/Primitives/ChannelDelay.h"
#include "DSP/Primitives/Region/Region.h"
#include "support/GainElement.h"
#include "support/RecordingElementHost.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

// Makes 1 ms equal to 48 samples, so a transition of 10 ms takes 480.
constexpr float sampleRate = 48000;
using Outline = DSP::PolygonSet::EdgeLoop;

// Positions are in samples with both ends included, and heights are in Hz. The loop is closed by
// repeating its first point. The default height reaches half the sample rate and so takes in the
// whole band.
Outline rectangle(double first, double last, double low = 0, double high = 24000) {
    return {{first, low}, {last, low}, {last, high}, {first, high}, {first, low}};
}

std::shared_ptr<DSP::Region> makeRegion(const std::vector<Outline>& outlines, float transitionMs) {
    DSP::PolygonSet polygons;
    for (const auto& outline : outlines) {
        // The number of loops is read before the loop is added, which makes it the index of the
        // loop pushed next.
        polygons.polys.push_back({std::uint32_t(polygons.loops.size()), {}});
        polygons.loops.push_back(outline);
        polygons.bounds.Include(outline);
    }
    return std::make_shared<DSP::Region>(polygons, transitionMs);
}

// Stored audio in memory: a low and a high sine on the first channel, only ones on the second.
class Job : public DSP::RenderJob {
public:
    Job(std::uint32_t length, std::shared_ptr<DSP::Region> selected) : regions(std::move(selected)) {
        for (std::uint32_t i = 0; i < length; ++i) {
            // At 48000 Hz this sine has a period of 128 samples, and the one of 6000 Hz has a
            // period of 8. The bands used below contain the second but not the first.
            low.push_back(Sine(i, 375));
            high.push_back(Sine(i, 6000));
            audio[0].push_back(low[i] + high[i]);
            audio[1].push_back(1);
        }
    }

    static float Sine(std::uint32_t i, float frequency) {
        return std::sin(2 * std::numbers::pi_v<float> * frequency * float(i) / sampleRate);
    }

    std::uint64_t GetLength() const override { return low.size(); }

    // One sample long by default, so the selection counts as present even in tests that don't care
    // about it.
    Selection GetSelection() const override { return {0, selectedLength}; }

    std::shared_ptr<const DSP::Region> GetRegions() const override { return regions; }

    void SetSampleFormat(std::uint32_t bits, bool isFloat) override { isPrepared = bits == 32 && isFloat; }

    bool ReadAudio(std::uint64_t start, std::uint32_t frames, float* const* channels) override {
        // The renderer has to ask for 32-bit float samples before it reads.
        EXPECT_TRUE(isPrepared);
        // Reading past the end fails as a whole instead of delivering a part, so the renderer has
        // to stay within the source by itself.
        if (start + frames > low.size())
            return false;
        for (int c = 0; c < 2; ++c)
            std::copy_n(audio[c].begin() + std::ptrdiff_t(start), frames, channels[c]);
        return true;
    }

    bool WriteAudio(std::uint64_t start, std::uint32_t frames, const float* const* channels) override {
        if (start + frames > low.size())
            return false;
        for (int c = 0; c < 2; ++c)
            std::copy_n(channels[c], frames, audio[c].begin() + std::ptrdiff_t(start));
        // Counts frames, not the samples of both channels.
        written += frames;
        return true;
    }

    // Measured by calls of SetProgress, so the job is cancelled once there are more of them than
    // the limit.
    bool IsCancelled() const override { return progress.size() > blocksUntilCancel; }

    void SetProgress(float fraction) override { progress.push_back(fraction); }

    void SetStatus(const String& text) override { status += text.GetBytes() + "|"; }

    std::uint64_t selectedLength = 1;
    std::size_t blocksUntilCancel = 1000000;
    std::shared_ptr<DSP::Region> regions;
    std::vector<float> low, high, audio[2];
    std::uint64_t written = 0;
    std::vector<float> progress;
    std::string status;

private:
    bool isPrepared = false;
};

// Silences what it gets, 100 samples late.
class Silencer : public TestSupport::GainElement {
public:
    // Reports a latency without really delaying anything, which makes no difference to silence.
    explicit Silencer(DSP::ElementHost* host) : GainElement(host) {
        latency = 100;
        SetParam(DSP::ElementThreadID::Audio, Level, 0.0f);
    }
};

// Doubles what it gets, 100 samples late.
class LateDoubler : public TestSupport::GainElement {
public:
    explicit LateDoubler(DSP::ElementHost* host) : GainElement(host), delays(2, DSP::ChannelDelay(100)) {
        latency = 100;
        for (auto& delay : delays)
            delay.SetDelay(latency);
        SetParam(DSP::ElementThreadID::Audio, Level, 2.0f);
    }

protected:
    // Applies the gain in place and then delays the result by the latency it reports. The copy is
    // needed because channels[c] is both the source and the target of the delay.
    void ProcessImpl(std::uint32_t frames, float* const* channels) override {
        GainElement::ProcessImpl(frames, channels);
        for (std::size_t c = 0; c < 2; ++c) {
            const std::vector<float> input(channels[c], channels[c] + frames);
            delays[c].Process(frames, input.data(), channels[c]);
        }
    }

private:
    std::vector<DSP::ChannelDelay> delays;
};

struct OfflineRendering : testing::Test {
    OfflineRendering() { host.maxBlockSize = 512; }

    TestSupport::RecordingElementHost host;
};

TEST_F(OfflineRendering, ReplacesARegionInPlace) {
    Job job(20000, makeRegion({rectangle(5000, 9999)}, 10));
    LateDoubler element(&host);
    EXPECT_TRUE(element.RenderOffline(job));
    const auto& ones = job.audio[1];
    // The transition of 480 samples is centred on each edge. It spans 4760 to 5239 at the start
    // and 9760 to 10239 at the end, so 4759 and 10240 are untouched, and 5240 and 9759 are fully
    // processed.
    EXPECT_EQ(ones[4759], 1);
    EXPECT_NEAR(ones[5000], 1.5, 0.01) << "half way through the transition";
    EXPECT_EQ(ones[5240], 2);
    EXPECT_EQ(ones[9759], 2);
    EXPECT_NEAR(ones[9999], 1.5, 0.01);
    EXPECT_EQ(ones[10240], 1);
    // If the 100 samples of latency weren't made up for, the sines would be shifted and this would
    // fail.
    for (int i = 5240; i < 9760; ++i)
        ASSERT_FLOAT_EQ(job.audio[0][i], 2 * (job.low[i] + job.high[i])) << "aligned, at " << i;
    // The region itself and 240 samples of transition on either side.
    EXPECT_EQ(job.written, 5000u + 480);
    EXPECT_EQ(job.status, "Running Gain|");
    EXPECT_EQ(job.progress.back(), 1);
}

TEST_F(OfflineRendering, BlendsNothingAtTheEndsOfTheSource) {
    Job job(3000, makeRegion({rectangle(0, 5000)}, 10)); // reaches beyond the source
    LateDoubler element(&host);
    EXPECT_TRUE(element.RenderOffline(job));
    // Both ends of the source are fully doubled, as there is nothing outside to blend with.
    EXPECT_EQ(job.audio[1], std::vector<float>(3000, 2));

    // Starts right behind the last sample, 2999. This counts as success with nothing to do, and
    // progress goes straight to 1.
    Job beyond(3000, makeRegion({rectangle(3000, 5000)}, 10));
    EXPECT_TRUE(element.RenderOffline(beyond));
    EXPECT_EQ(beyond.written, 0u);
    EXPECT_EQ(beyond.progress, std::vector<float>{1});
}

TEST_F(OfflineRendering, TakesOneBandOutOfTheSource) {
    Job job(30000, makeRegion({rectangle(10000, 20000, 3000, 12000)}, 10));
    Silencer element(&host);
    EXPECT_TRUE(element.RenderOffline(job));
    EXPECT_EQ(job.status, "Initializing crossover|Running Gain|");
    for (int i = 0; i < 30000; ++i) {
        // About 300 samples around each edge are left unchecked, since the transition takes up 240
        // of them on either side.
        const bool isInside = i > 10300 && i < 19700;
        if (isInside || i < 9700 || i > 20300) {
            ASSERT_NEAR(job.audio[0][i], job.low[i] + (isInside ? 0 : job.high[i]), 0.01) << "at " << i;
        }
    }
}

TEST_F(OfflineRendering, TakesAnAreaOfAnyShapeOutOfTheSource) {
    // Wide in time for the high sine, and without the low one.
    Job job(60000,
            makeRegion({{{20000, 4000}, {40000, 4000}, {38000, 9000}, {22000, 9000}, {20000, 4000}}}, 20));
    Silencer element(&host);
    EXPECT_TRUE(element.RenderOffline(job));
    for (int i = 0; i < 60000; ++i) {
        const bool isInside = i > 24000 && i < 36000;
        if (isInside || i < 17000 || i > 43000) {
            ASSERT_NEAR(job.audio[0][i], job.low[i] + (isInside ? 0 : job.high[i]), 0.01) << "at " << i;
        }
    }
    const auto edge = [&](int start) { // energy of what is left of the high sine
        float sum = 0;
        // 80 samples are ten periods of the high sine. At full amplitude its squares sum to 40, so
        // dividing by 40 gives 1, and half the amplitude gives 0.25.
        for (int i = start; i < start + 80; ++i)
            sum += std::pow(job.audio[0][i] - job.low[i], 2.0f) / 40;
        return sum;
    };
    // The slanted side runs from 20000 at 4000 Hz to 22000 at 9000 Hz. It passes 6000 Hz after two
    // fifths of the way, at 20800, and the other side does so at 39200.
    EXPECT_NEAR(edge(20800), 0.25, 0.1) << "half the amplitude where the high sine enters the area";
    EXPECT_NEAR(edge(39200), 0.25, 0.1);
}

TEST_F(OfflineRendering, RendersRegionsOneAfterTheOther) {
    Job job(300000, makeRegion({rectangle(0, 9999), rectangle(200000, 209999)}, 0));
    TestSupport::GainElement element(&host);
    EXPECT_TRUE(element.RenderOffline(job));
    EXPECT_EQ(job.status, "Running Gain (region 1/2)|Running Gain (region 2/2)|");
    // Both regions are 10000 samples long, so the first one ends at one half of the work.
    EXPECT_EQ(std::count(job.progress.begin(), job.progress.end(), 0.5f), 2) << "the end of one is the start";
    EXPECT_EQ(element.resets, 1u) << "in between";
}

TEST_F(OfflineRendering, TellsWhatItWillChange) {
    using Ranges = std::vector<value_range<std::uint64_t>>;
    const TestSupport::GainElement element(&host);
    const auto regions = makeRegion({rectangle(5000, 9999), rectangle(200000, 209999)}, 10);
    // The second range would reach 209999 + 240 = 210239 but is cut off at the last sample of the
    // source, 210099.
    EXPECT_EQ(element.GetRegionCrossovers(regions, 210100), (Ranges{{4760, 10239}, {199760, 210099}}));
    // The second region now starts behind the end. Its empty range, with the minimum above the
    // maximum, keeps the list in step with the regions.
    EXPECT_EQ(element.GetRegionCrossovers(regions, 200000), (Ranges{{4760, 10239}, {1, 0}}));
}

TEST_F(OfflineRendering, OnlyShowsAudioToElementsThatWriteNone) {
    Job job(20000, makeRegion({rectangle(1000, 1999, 100, 200)}, 10));
    Silencer element(&host);
    element.writesOutput = false;
    element.latency = 0;
    EXPECT_TRUE(element.RenderOffline(job));
    EXPECT_EQ(job.written, 0u);
    // 512 + 488 = 1000 is the bare region, without the 240 samples of transition on either side
    // that a writing element would get.
    EXPECT_EQ(element.blocks, (std::vector<std::uint32_t>{512, 488}));
}

TEST_F(OfflineRendering, EndsEarlyWhenItHasTo) {
    TestSupport::GainElement element(&host);
    Job empty(100, nullptr);
    // Missing regions are a failure while something is selected. With an empty selection there is
    // nothing to render, and that succeeds.
    EXPECT_FALSE(element.RenderOffline(empty));
    empty.selectedLength = 0;
    EXPECT_TRUE(element.RenderOffline(empty));

    Job cancelled(20000, makeRegion({rectangle(0, 19999)}, 0));
    cancelled.blocksUntilCancel = 3;
    EXPECT_FALSE(element.RenderOffline(cancelled));
    // After three blocks, progress has been set more than three times, counting the call at the
    // start. What was written until then stays in place.
    EXPECT_EQ(cancelled.written, 3u * 512);
}

TEST(RegionSpan, LimitsTheTransitionToHalfTheRegion) {
    const auto make = [](double last) {
        // Make's result is dereferenced and returned by value, so it doesn't depend on the
        // temporary region.
        return *DSP::RegionSpan::Make(*makeRegion({rectangle(10000, last)}, 10), 100000, sampleRate, true);
    };
    EXPECT_EQ(make(10959).transition, 480u);
    // The region has 600 samples, so the transition shrinks from 480 to 300. Half of that, 150,
    // lies before the start at 10000, which gives 9850, and the whole span is 600 + 300 = 900
    // long.
    EXPECT_EQ(make(10599).transition, 300u);
    EXPECT_EQ(make(10599).first, 9850u);
    EXPECT_EQ(make(10599).length, 900u);
}

} // namespace
