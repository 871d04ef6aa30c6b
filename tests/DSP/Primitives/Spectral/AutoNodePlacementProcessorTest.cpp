/*
 * Plays generated sound into a processor that moves filter nodes to the peaks of the spectrum it
 * hears. The fixture has eight nodes: the first four search for peaks within a range each, and the
 * last four are named in the settings as the outer nodes around the spectrum. What has been heard
 * stays in the processor from block to block until ResetAnalysis, so tests that want a fresh start
 * call it first. The tests cover the peaks found, independence from block size and resets, the
 * outer nodes, and the defaults.
 */
#include "DSP/Primitives/Spectral/AutoNodePlacementProcessor.h"

#include "support/RealtimeGuard.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace {

using Processor = DSP::AutoNodePlacementProcessor;
constexpr float rate = 48000;

class AutoNodePlacementProcessorTest : public testing::Test {
protected:
    // Sines over faint noise, or loud noise alone.
    void Play(std::initializer_list<double> sines) {
        std::mt19937 random(1);
        // Without sines the noise is a thousand times louder, which fills the whole band. The
        // fixed seed above makes each run play the same samples.
        std::normal_distribution<float> noise(0, sines.size() ? 1e-4f : 0.1f);
        std::vector<float> samples(40000);
        for (std::size_t i = 0; i < samples.size(); ++i) {
            samples[i] = noise(random);
            for (const double frequency : sines)
                samples[i] += float(0.1 * std::sin(2 * std::numbers::pi * frequency / rate * double(i)));
        }
        // Made after the samples have been allocated and filled, so that it watches the processing
        // alone.
        const TestSupport::RealtimeGuard guard;
        // The 40000 samples make exactly 80 blocks, so the fixed 500 frames never run past the
        // end.
        for (std::uint32_t start = 0; start < samples.size(); start += 500) {
            const float* const channels[] = {samples.data() + start, samples.data() + start};
            processor.Process(DSP::MultichannelBufferView<const float>(2, 500, channels), nodes);
        }
        EXPECT_EQ(guard.Violation(), nullptr);
    }

    Processor processor{rate,
                        2,
                        {{50, 350, 300, true},
                         {400, 1000, 300, true},
                         {800, 3200, 300, true},
                         {3000, 11000, 300, false},
                         {0, 0, 0, false},
                         {0, 0, 0, false},
                         {0, 0, 0, false},
                         {0, 0, 0, false}},
                        {.highest = 4, .low = 5, .lowest = 6, .high = 7}};
    // The nodes start switched off, with a gain and a frequency that show whether the processor
    // has written to them.
    std::vector<Processor::Node> nodes = std::vector<Processor::Node>(8, {false, -2, 300});
};

TEST_F(AutoNodePlacementProcessorTest, FindsThePeaksInTheRanges) {
    // With nodes already enabled the processor keeps their gain of -2; with none enabled it would
    // bring in its defaults.
    for (std::size_t i = 0; i < 4; ++i)
        nodes[i].enabled = true;
    // Before any sound the range is empty, written with its lowest above its highest.
    EXPECT_GT(processor.GetOccupiedRange().lowest, processor.GetOccupiedRange().highest);
    Play({120, 990, 1200, 5000}); // 1200 Hz is too near to 990 Hz for the third node
    const float expected[] = {120, 990, 0, 5000};
    for (const std::size_t i : {0, 1, 3}) {
        EXPECT_NEAR(nodes[i].frequency, expected[i], 4) << i;
        EXPECT_EQ(nodes[i].gain, -2) << i;
    }
    // Nodes keep half an octave apart: 990 * 1.414 is 1400 Hz, so the third node has to lie above
    // that, less a little tolerance.
    EXPECT_GT(nodes[2].frequency, 1395);
    EXPECT_NEAR(processor.GetOccupiedRange().lowest, 120, 100);
    EXPECT_NEAR(processor.GetOccupiedRange().highest, 5000, 100);

    processor.ResetAnalysis();
    // One frame with NaN on the left and infinity on the right must not stay in the analysis and
    // spoil the peaks found afterwards.
    const float broken[] = {NAN, INFINITY};
    const float* const channels[] = {broken, broken + 1};
    processor.Process(DSP::MultichannelBufferView<const float>(2, 1, channels), nodes);
    Play({200, 500, 2000, 9000});
    const float after[] = {200, 500, 2000, 9000};
    for (std::size_t i = 0; i < 4; ++i)
        EXPECT_NEAR(nodes[i].frequency, after[i], 4) << i;
}

TEST_F(AutoNodePlacementProcessorTest, PlacesTheSameWhateverTheBlocksAndWhereverAResetFell) {
    std::mt19937 random(1);
    std::normal_distribution<float> noise(0, 0.1f);
    std::vector<float> samples(2 * 8200);
    std::ranges::generate(samples, [&] { return noise(random); });
    const float* const channels[] = {samples.data(), samples.data() + 8200};
    const DSP::MultichannelBufferView<const float> input(2, 8200, channels); // just over four hops

    // Resets, listens to everything but the last block, and places the nodes while processing that
    // one. The loop stops while at least one frame is left, so each block size hears the same 8200
    // frames before the result is read. With a block of 8200 it is a single call.
    const auto place = [&](std::uint32_t blockSize) {
        processor.ResetAnalysis();
        auto rest = input;
        for (; rest.GetFrames() > blockSize; rest = rest.Drop(blockSize))
            processor.Listen(rest.Keep(blockSize));
        processor.Process(rest, nodes);
        std::vector<float> frequencies;
        for (const auto& node : nodes)
            frequencies.push_back(node.frequency);
        return frequencies;
    };
    const auto expected = place(8200);
    for (const std::uint32_t blockSize : {1, 17, 64, 2027})
        EXPECT_EQ(place(blockSize), expected) << blockSize;
    // Between 2048 and 2368 frames from elsewhere in the noise are heard first, in steps of one
    // block, so the reset inside place() falls at a different point after the hop each time. None
    // of that sound may show in the result.
    for (std::uint32_t frames = 2048; frames < 2400; frames += 32) {
        processor.ResetAnalysis();
        for (std::uint32_t done = 0; done < frames; done += 32)
            processor.Listen(input.Drop(1000 + done).Keep(32));
        EXPECT_EQ(place(64), expected) << frames;
    }
}

TEST_F(AutoNodePlacementProcessorTest, EnclosesTheSpectrum) {
    nodes[3].enabled = true;
    Play({});
    EXPECT_NEAR(nodes[6].frequency, 12, 6);
    // The low node sits half an octave below the lowest enabled peak node, but no higher than 2400
    // Hz.
    EXPECT_NEAR(nodes[5].frequency, std::min(2400.0f, nodes[3].frequency / std::numbers::sqrt2_v<float>),
                100);
    // 23760 Hz is 99 percent of half the sample rate, and the highest node goes half an octave
    // beyond it, above the band itself.
    EXPECT_NEAR(nodes[7].frequency, 23760, 50);
    EXPECT_NEAR(nodes[4].frequency, 23760 * std::numbers::sqrt2, 75);
}

TEST_F(AutoNodePlacementProcessorTest, StartsWithTheDefaultNodes) {
    // Silence has no peaks, so with no node enabled the first three are switched on with gain 0,
    // and the fourth is left alone although it has a range too.
    const std::vector<float> silence(5000);
    const float* const channels[] = {silence.data(), silence.data()};
    const DSP::MultichannelBufferView<const float> input(2, 5000, channels);
    processor.Process(input, nodes);

    const struct {
        bool enabled;
        float gain, frequency;
    } expected[] = {{true, 0, 200}, {true, 0, 700}, {true, 0, 2095}, {false, -2, 300}, {false, -2, 300}};

    for (std::size_t i = 0; i < std::size(expected); ++i) {
        EXPECT_EQ(nodes[i].enabled, expected[i].enabled) << i;
        EXPECT_EQ(nodes[i].gain, expected[i].gain) << i;
        EXPECT_NEAR(nodes[i].frequency, expected[i].frequency, 0.1) << i;
    }

    // Now that nodes are enabled the defaults must not come back. Neither a negative frequency
    // elsewhere nor a span shorter than the eight configured nodes may disturb the 77 Hz.
    nodes[4].frequency = -1;
    nodes[0].frequency = 77;
    processor.Process(input, nodes);
    processor.Process(input, std::span(nodes).first(3));
    EXPECT_EQ(nodes[0].frequency, 77);
}

} // namespace
